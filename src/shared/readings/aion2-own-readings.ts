import type { GamePing, OwnResources } from '../fights/aion2-meter-status';
import { isCount, isRecord, isWholeBetween } from '../value-rules';

export type { GamePing, OwnResources } from '../fights/aion2-meter-status';

const PING_MAX_MS = 3000;
export const PING_FRESH_MS = 15_000;
const ODYLE_POOL_MAX = 10_000;
const SHUGO_KEYS_MAX = 999;

function isReadTime(value: unknown): value is number {
  return isCount(value) && value > 0;
}

export function aion2Ping(input: unknown): GamePing | null {
  if (!isRecord(input) || input.source !== 'game') return null;
  const { pingMs, measuredAt, source } = input;
  if (!isWholeBetween(pingMs, 1, PING_MAX_MS) || !isReadTime(measuredAt)) return null;
  return { pingMs, measuredAt, source };
}

/** The ping while it still says something about the connection. */
export function freshPing(ping: GamePing | null, now: number): GamePing | null {
  return ping && Math.abs(now - ping.measuredAt) <= PING_FRESH_MS ? ping : null;
}

export function ownResources(input: unknown): OwnResources | null {
  if (!isRecord(input)) return null;
  const { odyle = null, shugoKeys = null, readAt } = input;
  if (!isReadTime(readAt) || (odyle === null && shugoKeys === null)) return null;
  const resources: OwnResources = { odyle: null, shugoKeys: null, readAt };
  if (odyle !== null) {
    if (!isRecord(odyle)) return null;
    const { base, charged } = odyle;
    if (!isWholeBetween(base, 0, ODYLE_POOL_MAX)) return null;
    if (!isWholeBetween(charged, 0, ODYLE_POOL_MAX)) return null;
    resources.odyle = { base, charged };
  }
  if (shugoKeys !== null) {
    if (!isRecord(shugoKeys)) return null;
    const { count, bonus } = shugoKeys;
    if (!isWholeBetween(count, 0, SHUGO_KEYS_MAX)) return null;
    if (!isWholeBetween(bonus, 0, SHUGO_KEYS_MAX)) return null;
    resources.shugoKeys = { count, bonus };
  }
  return resources;
}
