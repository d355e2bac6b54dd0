import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { liveFight, rateSpan } from '@/shared/fights/aion2-fight-entries';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { withHeldDetail } from './held-detail';

const fight = sampleFight({ durationMs: 5000 });

function status(atMs: number, whole: boolean, fields = {}): MeterStatus {
  return {
    totals: { revision: 1, own: null, party: null },
    party: fight.party(atMs, { whole }),
    resources: null,
    ping: null,
    automatic: true,
    enabled: true,
    available: true,
    encounter: { ...fight.own(atMs, { whole }), ...fields },
  };
}

test('a running fight keeps its last detail until the next one', () => {
  const whole = status(1000, true);
  const light = status(2000, false);
  const held = withHeldDetail(whole, light);
  expect(held.encounter).toMatchObject({ ...light.encounter, detail: whole.encounter?.detail });
  expect(held.party?.detail).toBe(whole.party?.detail);

  const next = status(3000, true);
  expect(withHeldDetail(held, next)).toBe(next);
  const otherFight = status(2000, false, { firstHitAt: 5 });
  expect(withHeldDetail(whole, otherFight).encounter).toBe(otherFight.encounter);
});

test('what a held detail counts is rated over the time that it counted', () => {
  const whole = status(1000, true);
  let held = whole;
  for (const atMs of [2000, 3000]) held = withHeldDetail(held, status(atMs, false));
  const party = liveFight(held)!;
  const own = liveFight({ ...held, party: null })!;
  const { elapsedMs, active } = whole.encounter!;
  expect(rateSpan(own, 'own', 'edps', 'damage').ms).toBe(elapsedMs);
  expect(rateSpan(own, 'own', 'adps', 'damage').ms).toBe(active!.lastHitAt! - active!.firstHitAt!);
  expect(rateSpan(party, 'member-1', 'edps', 'damage').ms).toBe(whole.party!.elapsedMs);
  expect(party.durationMs).toBe(held.party!.elapsedMs);
});
