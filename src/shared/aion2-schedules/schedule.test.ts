import { expect, test } from 'vitest';
import { AION2_SCHEDULE_REGIONS, type Aion2ScheduleRegion } from './regions';
import {
  AION2_EVENT_IDS,
  type Aion2EventId,
  type Aion2EventWindow,
  aion2EventPhase,
  aion2EventSchedule,
  aion2EventWindows,
  aion2ServerClocks,
  aion2SuggestedRegion,
} from './schedule';

const MINUTE = 60_000;
const HOUR = 3_600_000;
const YEAR_START = Date.UTC(2027, 0, 1);
const YEAR_END = Date.UTC(2028, 0, 1);

/** Every hour of the year and some days around it, by what a clock on the wall shows. */
function wallClock(timeZone: string) {
  const clock = new Intl.DateTimeFormat('sv-SE', {
    timeZone,
    dateStyle: 'short',
    timeStyle: 'short',
  });
  const hours = new Map<string, number[]>();
  for (let hour = YEAR_START - 72 * HOUR; hour < YEAR_END + 72 * 24 * HOUR; hour += HOUR) {
    const shown = clock.format(hour).slice(0, 13);
    hours.set(shown, [...(hours.get(shown) ?? []), hour]);
  }
  return hours;
}

const clocks = new Map<string, ReturnType<typeof wallClock>>();

/** All starts of an event, found by looking for its times on the wall. */
function startsOf(region: Aion2ScheduleRegion, event: Aion2EventId): number[] {
  const { minutes, weekdays, timeZone } = aion2EventSchedule(region, event);
  const zone = timeZone ?? aion2ServerClocks[region].timeZone;
  const clock = clocks.get(zone) ?? wallClock(zone);
  clocks.set(zone, clock);
  const european = zone === 'Europe/Berlin';
  const starts = new Set<number>();
  for (let date = YEAR_START - 48 * HOUR; date < YEAR_END + 70 * 24 * HOUR; date += 24 * HOUR) {
    if (weekdays && !weekdays.includes(new Date(date).getUTCDay())) continue;
    for (const minute of minutes) {
      const shown = new Date(date + minute * MINUTE).toISOString().replace('T', ' ');
      const hours = clock.get(shown.slice(0, 13));
      // Where the clocks skip an hour, its events fall on the next one in Europe and on the one
      // before in America; where they repeat one, Europe takes the second and America the first.
      const skipped = () => clock.get(`${shown.slice(0, 11)}${european ? '03' : '01'}`)!;
      const found = (hours ?? skipped()).at(european ? -1 : 0)!;
      starts.add(found + (minute % 60) * MINUTE);
    }
  }
  return [...starts].sort((one, other) => one - other);
}

/** The windows of a whole year, each answer going on where the one before ended. */
function windowsOfYear(region: Aion2ScheduleRegion, event: Aion2EventId) {
  const windows: Aion2EventWindow[] = [];
  for (let now = YEAR_START; now < YEAR_END; ) {
    const next = aion2EventWindows(region, event, now, 30);
    if (next.length === 0) break;
    windows.push(...next);
    const { start, end = start } = next.at(-1)!;
    now = end;
  }
  return windows;
}

test.each(AION2_SCHEDULE_REGIONS)('%s has its events at their local times all year', (region) => {
  for (const event of AION2_EVENT_IDS) {
    const length = (aion2EventSchedule(region, event).durationMinutes ?? 0) * MINUTE;
    const windows = windowsOfYear(region, event);
    const last = windows.at(-1)?.start ?? 0;
    const expected = startsOf(region, event).filter(
      (start) => start + length > YEAR_START && start <= last,
    );
    expect(windows.map(({ start }) => start)).toEqual(expected);
    expect(windows.every(({ start, end }) => (end ?? start) === start + length)).toBe(true);
  }
});

const at = (time: string) => Date.parse(`${time}Z`);

test.each<[Aion2ScheduleRegion, Aion2EventId, now: string, start: string | undefined]>([
  ['kr', 'argo-spirit-king', '2027-03-01T00:00', undefined],
  ['tw', 'argo-spirit-king', '2027-03-01T00:00', undefined],
  ['eu', 'daily-reset', '2027-07-01T06:59', '2027-07-01T07:00'],
  ['eu', 'daily-reset', '2027-07-01T07:00', '2027-07-02T07:00'],
  ['kr', 'daily-reset', '2027-07-01T07:00', '2027-07-01T20:00'],
  ['tw', 'daily-reset', '2027-07-01T07:00', '2027-07-01T21:00'],
  ['nae', 'weekly-reset', '2027-07-01T07:00', '2027-07-07T07:00'],
  ['eu', 'artifact-siege', '2027-07-01T19:10', '2027-07-01T19:00'],
  ['kr', 'artifact-siege', '2027-07-03T12:51', '2027-07-03T12:50'],
  ['tw', 'siege-bosses', '2027-07-03T12:51', '2027-07-03T13:45'],
  ['eu', 'shugo-festival', '2027-03-28T01:05', '2027-03-28T01:00'],
  ['nae', 'spacetime-rift', '2027-03-14T06:30', '2027-03-14T06:00'],
])('%s %s after %s', (region, event, now, start) => {
  const [next] = aion2EventWindows(region, event, at(now), 1);
  expect(next?.start).toBe(start === undefined ? undefined : at(start));
});

test('the portal of a rift closes after ten minutes', () => {
  const rift = { start: 0, end: 60 * MINUTE };
  const phases = [-1, 0, 10 * MINUTE - 1, 10 * MINUTE, 60 * MINUTE].map((now) =>
    aion2EventPhase('spacetime-rift', rift, now),
  );
  expect(phases).toEqual(['upcoming', 'portal-open', 'portal-open', 'portal-closed', 'upcoming']);
  expect(aion2EventPhase('siege-bosses', rift, MINUTE)).toBe('active');
  expect(aion2EventPhase('daily-reset', { start: 0 }, 0)).toBe('upcoming');
});

test.each([
  ['Asia/Seoul', undefined, 'kr'],
  ['Asia/Seoul', 'global', 'as'],
  ['Asia/Taipei', undefined, 'tw'],
  ['Pacific/Honolulu', undefined, 'naw'],
  ['America/Denver', undefined, 'naw'],
  ['America/Chicago', undefined, 'nae'],
  ['America/Argentina/Buenos_Aires', undefined, 'la'],
  ['Australia/Perth', undefined, 'as'],
  ['Africa/Cairo', undefined, 'eu'],
  ['', undefined, 'eu'],
])('a computer in %s (%s) suggests %s', (zone, client, region) => {
  expect(aion2SuggestedRegion(zone, client)).toBe(region);
});
