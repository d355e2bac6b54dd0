import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { meterFightDestination } from './meter-fight-destination';

const fight = sampleFight();
const segment = fight.party(30_000, { whole: true });
const [first, second] = segment.members;
const selected = {
  rowKey: first!.key,
  tab: 'skills' as const,
  total: false,
  ranking: segment,
  segment,
  detail: segment.detail!,
};
const live = { sourceKey: 'live', startedAt: segment.firstHitAt, scope: 'party' };

test.each([
  ['a row of the fight', {}, { ...live, actorKey: first!.key, tab: 'skills' }],
  ['a row that the fight’s detail lacks', { rowKey: 'x' }, live],
  [
    'a row of the totals, by name and class',
    {
      total: true,
      rowKey: 'other-key',
      ranking: { ...segment, members: [{ ...second!, key: 'other-key' }] },
    },
    { ...live, actorKey: second!.key, tab: 'skills' },
  ],
  [
    'a row of the totals that is not in the fight',
    {
      total: true,
      rowKey: 'other-key',
      ranking: { ...segment, members: [{ ...second!, key: 'other-key', name: 'Somebody' }] },
    },
    live,
  ],
  ['a row before the first hit', { segment: fight.party(-1000) }, undefined],
  ['a row without any fight', { segment: null }, undefined],
])('%s', (_, change, combat) => {
  expect(meterFightDestination({ ...selected, ...change })).toEqual({
    tab: 'fights',
    ...(combat && { combat }),
  });
});

test('the own row of a lone character', () => {
  const own = fight.own(30_000, { whole: true });
  const alone = { ...selected, rowKey: 'own', ranking: null, segment: own, detail: own.detail! };
  expect(meterFightDestination(alone).combat).toMatchObject({ scope: 'own', actorKey: 'own' });
});
