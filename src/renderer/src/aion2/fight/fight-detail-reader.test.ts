import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test, vi } from 'vitest';
import type { CombatCatalog } from '@/shared/aion2-combat-catalog';
import type { CombatDetail, TargetDetail } from '@/shared/aion2-combat-detail';
import {
  combatDetail,
  currentTarget,
  deathDescription,
  healingRows,
  targetHealth,
  truncationNotice,
} from './fight-detail-reader';

vi.stubGlobal('navigator', { language: 'en' });

const detail = sampleFight({ durationMs: 30_000 }).party().detail!;

/** The detail with some fields in its place, or in that of its first player. */
function changed(fields: object, actor: object = {}) {
  const [first, ...others] = detail.actors;
  return { detail: { ...detail, actors: [{ ...first, ...actor }, ...others], ...fields } };
}

test('a detail comes through whole, without what nobody knows', () => {
  expect(combatDetail({ detail })).toEqual(detail);
  expect(combatDetail(changed({ more: 1 }, { more: 1 }))).toEqual(detail);
});

test.each<[string, object, object?]>([
  ['another version', { version: 2 }],
  ['unknown hit flags', { hitFlags: 'legacy' }],
  ['no word on the main target', { primaryTargetKey: undefined }],
  ['an unknown cut', { truncated: ['positions'] }],
  ['a broken experimental record', { experimental: {} }],
  ['one broken player', {}, { timeline: [-1] }],
  ['healing that is null', {}, { healingSkills: null }],
  [
    'an effect that ends before it starts',
    {},
    {
      effects: [{ code: 1, startMs: 5, endMs: 4, self: true }],
    },
  ],
])('a detail with %s is refused', (_name, fields, actor) => {
  expect(combatDetail(changed(fields, actor))).toBeNull();
});

test.each<[string, object, object | undefined, Partial<CombatDetail>]>([
  [
    'no targets',
    { targets: undefined, primaryTargetKey: null, replay: undefined },
    {},
    {
      targets: [],
    },
  ],
  ['a cut replay', { truncated: ['replay'] }, {}, { truncated: ['replay'] }],
  ['figures that disagree', {}, { skills: [{ ...detail.actors[0]!.skills[0]!, events: 0 }] }, {}],
])('a detail with %s is read', (_name, fields, actor, read) => {
  expect(combatDetail(changed(fields, actor))).toMatchObject(read);
});

test('a replay of somebody else is dropped alone', () => {
  const positions = [{ key: 'nobody', samples: [] }];
  const read = combatDetail(changed({ replay: { ...detail.replay, positions } }));
  expect(read?.actors).toHaveLength(detail.actors.length);
  expect(read).not.toHaveProperty('replay');
});

test('a fight is on its current target, else on the one that names it', () => {
  const catalog = { npcs: { 2: {}, 3: { boss: true } } } as unknown as CombatCatalog;
  const target = (key: string, templateCode: number | null) =>
    ({ key, templateCode }) as TargetDetail;
  const fight = (currentTargetKey: string | null, first: number | null) => ({
    primaryTargetKey: 't1',
    currentTargetKey,
    targets: [target('t1', first), target('t2', 2), target('t3', 3)],
  });
  expect(currentTarget(fight('t2', 1), catalog)?.key).toBe('t2');
  expect(currentTarget(fight(null, 1), catalog)?.key).toBe('t1');
  expect(currentTarget(fight(null, null), catalog)?.key).toBe('t3');
  expect(currentTarget(fight(null, null))?.key).toBe('t2');
});

test('health needs a maximum', () => {
  expect(targetHealth({ hpMax: 200, hpLast: 25 })).toEqual({ last: 25, max: 200, percent: 13 });
  expect(targetHealth({ hpMax: 0, hpLast: 0 })).toBeNull();
  expect(targetHealth({ hpMax: 200, hpLast: null })).toBeNull();
});

test('a death is told in one line', () => {
  const lastHit = { atMs: 83_000, amount: 840, skillCode: 17 };
  const source = { key: 'e12', kind: 'npc', templateCode: null } as const;
  const death = { atMs: 83_400, reviveAtMs: 90_900, downMs: 7500 };
  expect(deathDescription({ ...death, lastHit: { ...lastHit, source } }, null)).toBe(
    'died at 1:23 · Last hit: Skill #17 from NPC · e12, 840, down for 8 s',
  );
  expect(deathDescription({ atMs: 41_000, reviveAtMs: null, downMs: 5000 }, null)).toBe(
    'died at 0:41, not revived before the fight ended',
  );
});

test('healing is rated over a span, if there is one', () => {
  const skill = { skillCode: 1, dot: false, events: 1, amount: 300, min: 1, max: 300 };
  const actor = { ...detail.actors[0]!, healingSkills: [skill, { ...skill, amount: 100 }] };
  expect(healingRows(actor, 2000)).toMatchObject({
    total: 400,
    hps: 200,
    rows: [{ hps: 150 }, {}],
  });
  const { hps, rows } = healingRows(actor, 0);
  expect([hps, ...rows.map((row) => row.hps)]).toEqual([null, null, null]);
  expect(rows.map(({ share }) => share)).toEqual([75, 25]);
});

test('what was cut is named once', () => {
  expect(truncationNotice({ truncated: [] })).toBeNull();
  expect(truncationNotice({ truncated: ['hp', 'buffs', 'hp'] })).toBe(
    'Cut to stay small: HP samples, effects.',
  );
});
