import {
  boolean,
  byKind,
  maybe,
  named,
  nullOr,
  number,
  oneOf,
  type Read,
  record,
  textUpTo,
  where,
} from '../readers';

const MAX_CUBE_KEY_LENGTH = 64;

const timestamp = where(number, (time) => time > 0);
const cube = {
  cubeKey: where(textUpTo(MAX_CUBE_KEY_LENGTH), (key) => key !== ''),
  seenAt: timestamp,
};

/** A hidden cube that the game shows near the player, or that somebody opened. */
const sighting = byKind({
  nearby: record({ ...cube, createdAt: nullOr(timestamp), fresh: boolean }),
  opened: record({ ...cube, opener: nullOr(oneOf('self', 'other')) }),
});
export type HiddenCubeSighting = Read<typeof sighting>;
export const hiddenCubeSighting = maybe(named('hidden cube', sighting));
