import { DAY_MS, MINUTE_MS } from '../clock';
import type { Aion2ScheduleRegion } from './regions';

export const AION2_EVENT_IDS = [
  'shugo-festival',
  'spacetime-rift',
  'watcher-kaira',
  'argo-spirit-king',
  'artifact-siege',
  'siege-bosses',
  'guardian-lord-nahma',
  'daily-reset',
  'weekly-reset',
] as const;

export type Aion2EventId = (typeof AION2_EVENT_IDS)[number];

interface Aion2EventSchedule {
  /** Starts in minutes after the server's midnight, ascending. */
  minutes: readonly number[];
  /** Sunday is 0. Every day when missing. */
  weekdays?: readonly number[];
  /** Missing for an event that only has a start. */
  durationMinutes?: number;
  /** In place of the region's own zone. */
  timeZone?: string;
}

export interface Aion2EventWindow {
  start: number;
  end?: number;
}

type Aion2EventPhase = 'upcoming' | 'active' | 'portal-open' | 'portal-closed';

interface Aion2ServerClock {
  timeZone: string;
  /** The game's client, which the servers' timetable goes with. */
  client: 'global' | 'kr' | 'tw';
}

export const aion2ServerClocks: Readonly<Record<Aion2ScheduleRegion, Aion2ServerClock>> = {
  nae: { timeZone: 'America/New_York', client: 'global' },
  naw: { timeZone: 'America/Los_Angeles', client: 'global' },
  eu: { timeZone: 'Europe/Berlin', client: 'global' },
  la: { timeZone: 'America/Sao_Paulo', client: 'global' },
  as: { timeZone: 'Asia/Tokyo', client: 'global' },
  kr: { timeZone: 'Asia/Seoul', client: 'kr' },
  tw: { timeZone: 'Asia/Taipei', client: 'tw' },
};

/** How long the portal of a rift lets players in. */
export const RIFT_ENTRY_MS = 10 * MINUTE_MS;
const [SUNDAY, WEDNESDAY, THURSDAY, FRIDAY, SATURDAY] = [0, 3, 4, 5, 6];

function at(...times: string[]) {
  return times.map((time) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3)));
}

type Timetable = Readonly<Record<Aion2EventId, Aion2EventSchedule>>;

const GLOBAL: Timetable = {
  'shugo-festival': {
    minutes: Array.from({ length: 24 }, (_, hour) => hour * 60),
    durationMinutes: 10,
  },
  'spacetime-rift': {
    minutes: at('02:00', '05:00', '08:00', '11:00', '14:00', '17:00', '20:00', '23:00'),
    durationMinutes: 60,
  },
  'watcher-kaira': {
    minutes: at('01:00', '04:00', '07:00', '10:00', '13:00', '16:00', '19:00', '22:00'),
  },
  'argo-spirit-king': { minutes: at('10:30', '22:30') },
  'artifact-siege': {
    minutes: at('21:00'),
    weekdays: [THURSDAY, SATURDAY],
    durationMinutes: 30,
  },
  'siege-bosses': { minutes: at('21:30'), weekdays: [THURSDAY, SATURDAY], durationMinutes: 30 },
  'guardian-lord-nahma': {
    minutes: at('21:00'),
    weekdays: [SUNDAY, FRIDAY],
    durationMinutes: 30,
  },
  'daily-reset': { minutes: at('16:00'), timeZone: 'Asia/Seoul' },
  'weekly-reset': { minutes: at('16:00'), weekdays: [WEDNESDAY], timeZone: 'Asia/Seoul' },
};

const KOREA: Timetable = {
  ...GLOBAL,
  'watcher-kaira': { minutes: at('01:00', '05:00', '09:00', '13:00', '17:00', '21:00') },
  'argo-spirit-king': { minutes: [] },
  'artifact-siege': {
    minutes: at('21:20', '21:50', '22:20'),
    weekdays: [WEDNESDAY, SATURDAY],
    durationMinutes: 30,
  },
  'siege-bosses': {
    minutes: at('21:45', '22:15', '22:45'),
    weekdays: [WEDNESDAY, SATURDAY],
    durationMinutes: 30,
  },
  'guardian-lord-nahma': {
    minutes: at('22:00', '22:30', '23:00'),
    weekdays: [SUNDAY, FRIDAY],
    durationMinutes: 30,
  },
  'daily-reset': { minutes: at('05:00') },
  'weekly-reset': { minutes: at('05:00'), weekdays: [WEDNESDAY] },
};

const TAIWAN: Timetable = {
  ...KOREA,
  'artifact-siege': {
    minutes: at('21:30'),
    weekdays: [WEDNESDAY, SATURDAY],
    durationMinutes: 30,
  },
  'siege-bosses': { minutes: at('21:45'), weekdays: [WEDNESDAY, SATURDAY], durationMinutes: 30 },
  'guardian-lord-nahma': {
    minutes: at('22:00'),
    weekdays: [SUNDAY, FRIDAY],
    durationMinutes: 30,
  },
};

const TIMETABLES = { global: GLOBAL, kr: KOREA, tw: TAIWAN };

export function aion2EventSchedule(
  region: Aion2ScheduleRegion,
  event: Aion2EventId,
): Aion2EventSchedule {
  return TIMETABLES[aion2ServerClocks[region].client][event];
}

const zones = new Map<string, Intl.DateTimeFormat>();
/** A timetable asks hundreds of times. Clocks change on the quarter hour. */
const offsets = new Map<string, number>();

/** How far a zone's clocks are ahead of UTC, which the system tells as "GMT-04:30". */
function askedOffset(timeZone: string, instant: number) {
  const zone =
    zones.get(timeZone) ??
    new Intl.DateTimeFormat('en-US', { timeZone, timeZoneName: 'longOffset' });
  zones.set(timeZone, zone);
  const [, sign, hours, minutes] = /GMT([+-])(\d+):(\d+)/.exec(zone.format(instant)) ?? [];
  const ahead = Number(hours ?? 0) * 60 + Number(minutes ?? 0);
  return (sign === '-' ? -ahead : ahead) * MINUTE_MS;
}

function offsetAt(timeZone: string, instant: number) {
  const key = `${timeZone} ${Math.floor(instant / (15 * MINUTE_MS))}`;
  let known = offsets.get(key);
  if (known === undefined) {
    if (offsets.size > 5000) offsets.clear();
    known = askedOffset(timeZone, instant);
    offsets.set(key, known);
  }
  return known;
}

/**
 * The next times of an event, a running one included. Days are counted on the server's calendar: a
 * wall time that the clocks skip or repeat has one start, and two that fall together are one.
 */
export function aion2EventWindows(
  region: Aion2ScheduleRegion,
  event: Aion2EventId,
  now: number,
  count = 8,
): Aion2EventWindow[] {
  const { minutes, weekdays, durationMinutes, timeZone } = aion2EventSchedule(region, event);
  if (minutes.length === 0) return [];
  const zone = timeZone ?? aion2ServerClocks[region].timeZone;
  const offset = (instant: number) => offsetAt(zone, instant);
  const today = Math.floor((now + offset(now)) / DAY_MS);
  const windows: Aion2EventWindow[] = [];
  // A window of the day before may still be running.
  for (let day = today - 1; day <= today + count * 7; day++) {
    // Day 0 was a Thursday.
    if (weekdays && !weekdays.includes((day + THURSDAY) % 7)) continue;
    for (const minute of minutes) {
      if (windows.length >= count) return windows;
      const wallTime = day * DAY_MS + minute * MINUTE_MS;
      const start = wallTime - offset(wallTime - offset(wallTime));
      const end = durationMinutes === undefined ? undefined : start + durationMinutes * MINUTE_MS;
      if ((end ?? start) <= now || windows.at(-1)?.start === start) continue;
      windows.push(end === undefined ? { start } : { start, end });
    }
  }
  return windows;
}

/** A rift's portal closes ten minutes in; whoever is inside may stay until the end. */
export function aion2EventPhase(
  event: Aion2EventId,
  { start, end }: Aion2EventWindow,
  now: number,
): Aion2EventPhase {
  if (start > now || end === undefined || end <= now) return 'upcoming';
  if (event !== 'spacetime-rift') return 'active';
  return now < start + RIFT_ENTRY_MS ? 'portal-open' : 'portal-closed';
}

const WESTERN_CITIES =
  /Los_Angeles|Vancouver|Tijuana|Denver|Phoenix|Boise|Edmonton|Anchorage|Juneau|Honolulu/;
const LATIN_PLACES =
  /Sao_Paulo|Argentina|Santiago|Bogota|Lima|Caracas|Montevideo|Asuncion|La_Paz|Guayaquil|Fortaleza|Recife|Bahia|Belem|Manaus/;

/** The region that a computer's time zone suggests; the global client rules out Korea and Taiwan. */
export function aion2SuggestedRegion(
  timezone: string | null | undefined,
  client?: string,
): Aion2ScheduleRegion {
  if (client !== 'global') {
    if (timezone === 'Asia/Seoul') return 'kr';
    if (timezone === 'Asia/Taipei') return 'tw';
  }
  if (!timezone) return 'eu';
  if (WESTERN_CITIES.test(timezone)) return 'naw';
  if (LATIN_PLACES.test(timezone)) return 'la';
  if (timezone.startsWith('America/')) return 'nae';
  return /^(Asia|Australia|Pacific)\//.test(timezone) ? 'as' : 'eu';
}
