/*
 * Checks how sparingly createMeterLog writes and which details it remembers. A sample fight
 * supplies the figures, a fake clock makes the five-second spacing exact, and a shared array
 * collects what would go to the log. The second test passes the remembered state to
 * sessionWorkload, to see that a light view doesn't wipe out full details and that forgetting
 * does.
 */
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { createMeterLog } from './meter-log';
import { sessionWorkload } from './session-workload';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const logged: [string, Record<string, unknown>][] = [];
/**
 * Empties the shared array, so each test counts only its own lines.
 */
function meterLog() {
  logged.length = 0;
  return createMeterLog((event, fields) => void logged.push([event, { ...fields }]));
}

const fight = sampleFight({ durationMs: 20_000 });
const [own, party] = [fight.own(), fight.party()];
/**
 * Only an active encounter is noted again while nothing changes, so the sample is put back into
 * that state.
 */
const running = { ...own, state: 'active' as const, reason: null };
const status = (changes: Partial<MeterStatus> = {}): MeterStatus => ({
  totals: { revision: 1, own: null, party: null },
  party,
  resources: null,
  ping: null,
  automatic: true,
  enabled: true,
  available: true,
  encounter: running,
  ...changes,
});

test('a meter that goes on as before is noted every five seconds', () => {
  const log = meterLog();
  // The 120 steps run from 0 to 11,900 ms. Readings and encounters are noted at 0, 5000 and
  // 10,000, hence three each; the party has no timed repeat and is noted once.
  for (let at = 0; at < 12_000; at += 100) {
    log.recordMeterReading(status());
    log.logEncounter(running);
    log.logParty(party);
    vi.advanceTimersByTime(100);
  }
  const count = (event: string) => logged.filter(([name]) => name === event).length;
  expect([count('meter-reading'), count('encounter'), count('party')]).toEqual([3, 3, 1]);
  expect(logged[0]?.[1]).toMatchObject({
    ownState: 'active',
    ownDamage: own.damage,
    partyDamage: party.damage,
    partyMembers: party.members.length,
    totalOwnDamage: null,
  });

  // The last reading was noted two seconds ago, so this one gets through only because it is
  // forced. The next does because enabled differs. No time passes between the paired calls after
  // it, so the second of each pair adds nothing.
  log.recordMeterReading(status(), true);
  log.recordMeterReading(status({ enabled: false }));
  log.logEncounter(own);
  log.logEncounter(own);
  log.logParty(null);
  log.logParty(null);
  expect(logged.slice(-4).map(([event]) => event)).toEqual([
    'meter-reading',
    'meter-reading',
    'encounter',
    'party',
  ]);
  expect(logged.at(-1)?.[1]).toEqual({ state: null });
});

test('the workload counts the last full details, and nothing of another account', () => {
  const log = meterLog();
  const figures = () => sessionWorkload({ ...log.latest(), history: null, capture: null });
  log.recordMeterReading(status());
  const full = figures();
  expect(full.ownTimelineBuckets).toBeGreaterThan(0);
  expect(full).toMatchObject({ ownEvents: own.events, partyMembers: party.members.length });

  const { detail, ...light } = running;
  // The inspection marks this as a light view without detail, so the buckets must come from the
  // earlier full status.
  log.recordMeterReading(status({ encounter: { ...light, inspection: { actors: [] } as never } }));
  expect(figures().ownTimelineBuckets).toBe(full.ownTimelineBuckets);
  log.forgetReadings();
  expect(figures()).toMatchObject({ ownEvents: 0, ownTimelineBuckets: 0, meterPayloadBytes: null });
});
