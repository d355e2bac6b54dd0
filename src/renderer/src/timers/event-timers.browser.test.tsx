import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Aion2ScheduleCategoryId } from '@/lib/aion2-schedules/categories';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { chipCountdown, ResetCountdowns } from '../today/reset-countdowns';
import '../ui/ui.css';
import { countdownClock, eventTimerChips } from './event-timer-chip';
import { EventTimerChips } from './event-timer-chips';
import { chooseTimerRegion, toggleTimerCategory } from './event-timer-choices';
import { formatTimerDuration, localDayLabel } from './event-timer-texts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

test.each([
  [-5, '0s', '0:00'],
  [1, '1s', '0:01'],
  [MINUTE, '1m 00s', '1:00'],
  [HOUR + 5 * MINUTE + 9 * SECOND, '1h 05m', '1:05:09'],
  [24 * HOUR - SECOND, '23h 59m', '23:59:59'],
  [24 * HOUR, '1d 0h', '1d 0h'],
])('%i ms read %s and %s', (left, duration, clock) => {
  expect(formatTimerDuration(left)).toBe(duration);
  expect(countdownClock(left)).toBe(clock);
});

const at = (time: string) => Date.parse(`${time}Z`);

test.each<[string, Aion2ScheduleCategoryId, Aion2ScheduleRegion, string, string, string]>([
  ['2027-07-01T10:49:59', 'shugo', 'eu', 'upcoming', '10:01', 'in 10 min'],
  ['2027-07-01T10:50', 'shugo', 'eu', 'soon', '10:00', 'in 10 min'],
  ['2027-07-01T11:02', 'shugo', 'eu', 'live', '8:00', '8:00 left'],
  ['2027-07-01T11:10', 'shugo', 'eu', 'upcoming', '50:00', 'in 50 min'],
  ['2027-07-01T12:00:59', 'rift', 'eu', 'opened', 'opened now', 'Opened now'],
  ['2027-07-01T12:03', 'rift', 'eu', 'opened', 'opened 3m ago', 'Opened 3m ago'],
  ['2027-07-01T12:10', 'rift', 'eu', 'live', '50:00', '50:00 left'],
  ['2027-07-01T19:10', 'bosses', 'eu', 'live', '20:00', '20:00 left'],
  ['2027-07-06T07:00', 'resets', 'eu', 'upcoming', '1d 0h', 'in 1d'],
])('at %s the %s chip of %s is %s: %s', (time, category, region, state, clock, countdown) => {
  const [chip] = eventTimerChips([category], region, at(time));
  expect(chip).toMatchObject({ category, state, clock });
  expect(chipCountdown(chip!, region, at(time))).toBe(countdown);
});

test('a weekly reset is named, not the daily one of the same moment', () => {
  const named = (time: string) => eventTimerChips(['resets'], 'eu', at(time))[0]?.event;
  expect(named('2027-07-06T06:59')).toBe('daily-reset');
  expect(named('2027-07-06T07:00')).toBe('weekly-reset');
});

test('days are told apart by the calendar', () => {
  const now = new Date(2027, 2, 14, 23, 30).getTime();
  expect(localDayLabel(new Date(2027, 2, 14, 0, 10).getTime(), now)).toBe('Today');
  expect(localDayLabel(new Date(2027, 2, 15, 23, 50).getTime(), now)).toBe('Tomorrow');
  expect(localDayLabel(new Date(2027, 2, 13, 23, 50).getTime(), now)).toBe('Sat, Mar 13');
});

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: at('2027-07-01T12:03') });
  return () => void vi.useRealTimers();
});

/** What another window of the app does when the player chooses there. */
function choiceElsewhere(key: string, value: string) {
  localStorage.setItem(key, value);
  window.dispatchEvent(new StorageEvent('storage', { key, newValue: value }));
}

test('the toolbar follows what is chosen, here and in other windows', async () => {
  chooseTimerRegion('eu');
  choiceElsewhere('bv-overlay:timer-categories', '["bosses","rift","unknown","rift"]');
  const onToggle = vi.fn();
  await render(<EventTimerChips expanded="rift" onToggle={onToggle} />);
  const chips = page.getByRole('list', { name: 'Event timers · Europe' }).getByRole('button');
  await expect
    .poll(() => chips.elements().map((chip) => chip.textContent))
    .toEqual(['opened 3m ago', 'Kaira 1:57:00']);
  const rift = page.getByRole('button', {
    name: 'Spacetime Rift opened 3m ago, entry closes in 7m 00s. Rift schedule',
    expanded: true,
  });
  await rift.click();
  expect(onToggle).toHaveBeenCalledWith('rift');

  toggleTimerCategory('bosses');
  await expect.poll(() => chips.elements()).toHaveLength(1);
  expect(localStorage.getItem('bv-overlay:timer-categories')).toBe('["rift"]');
  choiceElsewhere('bv-overlay:timer-categories', '[]');
  await expect.poll(() => chips.elements()).toHaveLength(0);
  choiceElsewhere('bv-overlay:timer-categories', '{');
  await expect.poll(() => chips.elements()).toHaveLength(3);
  choiceElsewhere('bv-overlay:timer-region', 'kr');
  await expect.element(page.getByRole('list', { name: 'Event timers · Korea' })).toBeVisible();
});

test('a chip is as wide as its text', async () => {
  choiceElsewhere('bv-overlay:timer-categories', '["bosses"]');
  await render(<EventTimerChips expanded={null} onToggle={() => {}} />);
  const chip = page.getByRole('button').element() as HTMLElement;
  await expect.poll(() => chip.style.width).toMatch(/px$/);
  const [text] = chip.children;
  expect(chip.getBoundingClientRect().width).toBeCloseTo(text!.getBoundingClientRect().width, 0);
});

test('the resets card shows one region, whatever the toolbar shows', async () => {
  choiceElsewhere('bv-overlay:timer-categories', '[]');
  await render(<ResetCountdowns region="la" />);
  const card = page.getByRole('region', { name: 'Resets' });
  await expect
    .element(card)
    .toHaveTextContent(/South America.*Daily reset18h 57m.*Weekly reset5d 18h/);
  await expect.element(card).toHaveTextContent(/Spacetime Rift/);
});
