import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test, vi } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { TargetDetail } from '@/shared/fights/aion2-combat-detail';
import {
  currentTarget,
  deathDescription,
  healingRows,
  targetHealth,
  truncationNotice,
} from './detail-readings';

vi.stubGlobal('navigator', { language: 'en' });

const detail = sampleFight({ durationMs: 30_000 }).party().detail!;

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
  const last = { atMs: 41_000, reviveAtMs: null, downMs: 5000 };
  expect(deathDescription(last, null)).toBe('died at 0:41, not revived before the fight ended');
  expect(deathDescription(last, null, true)).toBe('died at 0:41, down for 5 s');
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
