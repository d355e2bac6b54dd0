import { matching, record, where, whole } from '../readers';

const LAST_EVENT_ID = 2n ** 64n - 1n;
const MAX_OFFSET_SECONDS = 14 * 3600;
const QUARTER_HOUR_SECONDS = 900;

/** The id of an event in the game's calendar: a whole number too large for a double. */
export const calendarEventId = where(
  matching(/^[1-9]\d{0,19}$/),
  (id) => BigInt(id) <= LAST_EVENT_ID,
);

/** A moment as the realm's clock shows it. */
export const realmClock = where(
  record({
    year: whole(2020, 2100),
    month: whole(1, 12),
    day: whole(1, 31),
    hour: whole(0, 23),
    minute: whole(0, 59),
  }),
  ({ year, month, day }) => day <= new Date(Date.UTC(year, month, 0)).getUTCDate(),
);

/** How many seconds the realm's clock is ahead of UTC. */
export const utcOffset = where(
  whole(-MAX_OFFSET_SECONDS, MAX_OFFSET_SECONDS),
  (offset) => offset % QUARTER_HOUR_SECONDS === 0,
);
