import { expect, test, vi } from 'vitest';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { partyFight } from '../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../tests/support/saved-fights';
import { playerMetrics } from './player-hero';
import { deathSummary, hitFlags, hitMetrics, NOT_CAPTURED } from './skills/hit-statistics';

vi.stubGlobal('navigator', { language: 'en' });

const fight = partyFight({ durationMs: 30_000 });
const [whole] = fight.detail.actors;
const [skill] = whole!.skills;

/** One skill with plain figures. */
const actor: ActorDetail = {
  ...whole!,
  skills: [{ ...skill!, events: 40, hits: 50, damage: 60_000, critEvents: 10, backEvents: 30 }],
  timeline: [...Array(75).fill(800), 0, 0],
};

const compact = { rateBasis: 'edps', numbers: 'compact' } as const;

function hero(
  fields: Partial<typeof fight>,
  preferences: Parameters<typeof playerMetrics>[1] = compact,
) {
  const shown = { ...fight, durationMs: 30_000, ...fields };
  const metrics = playerMetrics({ fight: shown, detail: fight.detail, actor }, preferences);
  return metrics.map(({ label, value, unit = '' }) => `${value}${unit} ${label}`);
}

const [own, ...others] = fight.members;
const untimed = { ...own!, fightMs: 30_000, active: undefined, share: 24.56 };

test('a player is summed up in three figures, and in a party by a fourth', () => {
  const members = [untimed, ...others];
  const alone = ['60k damage', '2k/s eDPS', '1:15 seconds with damage'];
  expect(hero({ scope: 'own', members })).toEqual(alone);
  expect(hero({ members })).toEqual([...alone, '24.6% of party']);
  expect(hero({ members: [{ ...untimed, share: null }] }).at(-1)).toBe('— of party');
  expect(hero({ members: [{ ...untimed, fightMs: 0 }] })[1]).toBe('— eDPS');
  expect(hero({ members }, { rateBasis: 'adps', numbers: 'full' })[1]).toBe('2,000/s eDPS');
});

function statistics(fields: Partial<ActorDetail>, reading: 'plotter' | 'legacy' = 'plotter') {
  const metrics = hitMetrics({
    actor: { ...actor, ...fields },
    catalog: CATALOG,
    elapsedMs: 3000,
    reading,
  });
  return Object.fromEntries(metrics.map(({ label, value, hint }) => [label, [value, hint]]));
}

test.each<[string, string, Partial<ActorDetail>]>([
  ['Hits', '50', {}],
  ['Peak DPS', '300', { timeline: [300, 600, 0] }],
  ['Peak DPS', '0', { timeline: [] }],
  ['Average hit', '1.2k', {}],
  ['Average hit', '0', { skills: [] }],
  ['Critical', '25.0%', {}],
  ['Back attacks', '75.0%', {}],
  ['Damage taken', '—', { damageTaken: undefined }],
  ['Deaths', '0', { deaths: [] }],
  ['Deaths', '—', { deaths: undefined }],
])('%s reads %s', (label, value, fields) => {
  expect(statistics(fields)[label]?.[0]).toBe(value);
});

test('what an older fight did not tell is left open', () => {
  expect(statistics({}, 'legacy')['Back attacks']).toEqual(['—', NOT_CAPTURED]);
  const flags = (fields: Partial<ActorDetail>, reading: 'plotter' | 'legacy') =>
    hitFlags({ actor: { ...actor, ...fields }, elapsedMs: 3000, reading }).map(({ flag }) => flag);
  expect(flags({}, 'legacy')).toEqual(['Critical', 'Perfect', 'Double']);
  const blind = { ...actor.skills[0]!, frontEvents: undefined };
  expect(flags({ skills: [blind] }, 'plotter')).toEqual([
    'Critical',
    'Back',
    'Perfect',
    'Double',
    'Blocked',
  ]);
});

test('deaths are told one on each line', () => {
  const death = { atMs: 12_000, reviveAtMs: null, downMs: 18_000 };
  expect(deathSummary([], null)).toBe('Health was read and never reached zero.');
  expect(
    deathSummary([death, { ...death, atMs: 20_000, reviveAtMs: 25_000, downMs: 5000 }], null),
  ).toBe('Died at 0:12, not revived before the fight ended\nDied at 0:20, down for 5 s');
});
