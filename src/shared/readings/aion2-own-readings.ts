import type { GamePing } from '../fights/aion2-meter-status';
import { ifGiven, maybe, named, oneOf, record, where, whole } from '../readers';

const PING_MAX_MS = 3000;
export const PING_FRESH_MS = 15_000;
const ODYLE_POOL_MAX = 10_000;
const SHUGO_KEYS_MAX = 999;

const readTime = whole(1, Number.MAX_SAFE_INTEGER);

const ping = record({
  pingMs: whole(1, PING_MAX_MS),
  measuredAt: readTime,
  source: oneOf('game'),
});
export const aion2Ping = maybe(named('ping', ping));

/** The ping while it still says something about the connection. */
export function freshPing(ping: GamePing | null, now: number): GamePing | null {
  return ping && Math.abs(now - ping.measuredAt) <= PING_FRESH_MS ? ping : null;
}

const odyle = whole(0, ODYLE_POOL_MAX);
const keys = whole(0, SHUGO_KEYS_MAX);

const resources = where(
  record({
    odyle: ifGiven(record({ base: odyle, charged: odyle })),
    shugoKeys: ifGiven(record({ count: keys, bonus: keys })),
    readAt: readTime,
  }),
  ({ odyle, shugoKeys }) => odyle !== null || shugoKeys !== null,
);
export const ownResources = maybe(named('own resources', resources));
