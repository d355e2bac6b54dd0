import { expect, test } from 'vitest';
import { type EncounterSnapshot, unavailableEncounter } from '@/shared/fights/aion2-encounter';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { followStatus } from './use-aion2-meter';

const running = (figures: object): MeterStatus => ({
  ...EMPTY_METER_STATUS,
  encounter: {
    ...unavailableEncounter('busy'),
    state: 'active',
    firstHitAt: 1000,
    inspection: {},
    ...figures,
  } as EncounterSnapshot,
});

test('a push that overtakes the answer is given the detail that only the answer has', async () => {
  const answer = Promise.resolve(running({ damage: 10, detail: { actors: [] } }));
  const told: (EncounterSnapshot | null)[] = [];
  const stops = ['a follower', 'one who stops'].map(() => {
    let push = (_status: MeterStatus) => {};
    const onAion2Meter = (listener: typeof push) => {
      push = listener;
      return () => {};
    };
    const bridge = { getAion2Meter: () => answer, onAion2Meter };
    const stop = followStatus(bridge, ({ encounter }) => told.push(encounter));
    push(running({ damage: 20 }));
    return stop;
  });
  stops[1]!();
  await answer;
  expect(told).toMatchObject([
    { damage: 20 },
    { damage: 20 },
    { detail: { actors: [] }, damage: 20 },
  ]);
});
