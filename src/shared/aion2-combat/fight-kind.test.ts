import { expect, test } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { TargetDetail } from '@/shared/fights/aion2-combat-detail';
import {
  aion2FieldBossCodesByWorldMapId,
  aion2FieldBosses,
  aion2FieldBossKills,
  aion2FieldBossRespawnAt,
  aion2FieldBossSameKillMs,
} from './field-bosses';
import { fightKind } from './fight-kind';

const npc = { icon: null, level: null, subType: null, named: false, boss: false };

const catalog: CombatCatalog = {
  skills: {},
  effects: {},
  npcs: {
    1: { ...npc, name: 'Ludra', boss: true },
    2: { ...npc, name: 'Giant Training Scarecrow', boss: true },
    3: { ...npc, name: 'training scarecrow' },
    4: { ...npc, name: 'Ghost', boss: true, subType: 'normalsummon' },
  },
};

function fight(...templateCodes: (number | null)[]) {
  const targets = templateCodes.map((templateCode, i) => ({
    key: `t${i + 1}`,
    templateCode,
    damage: 1,
    hpMax: null,
    hpLast: null,
  }));
  return { targets, primaryTargetKey: 't1' };
}

test.each([
  ['boss', fight(1)],
  ['training', fight(2, 1)],
  ['trash', fight(3)],
  ['trash', fight(4, 1)],
  ['boss', fight(null, 3, 1)],
  ['unknown', fight(null, 2)],
  ['unknown', fight(99)],
  ['unknown', fight()],
  ['unknown', undefined],
])('a %s fight is told by its targets', (kind, detail) => {
  expect(fightKind(detail, catalog)).toBe(kind);
  expect(fightKind(detail, null)).toBe('unknown');
});

test('the field bosses are complete and lead back from their world maps', () => {
  expect(aion2FieldBosses.size).toBe(48);
  expect(aion2FieldBossCodesByWorldMapId.size).toBe(48);
  expect(aion2FieldBossCodesByWorldMapId.get(111021)).toBe(2400800);
  expect(aion2FieldBossCodesByWorldMapId.get(101021)).toBe(2101074);
  const kernon = aion2FieldBosses.get(2100050)!;
  expect(aion2FieldBossSameKillMs(kernon)).toBe(600_000);
  expect(aion2FieldBossRespawnAt(kernon, 1000)).toBe(1_801_000);
});

test('a fight reports each dead field boss once, with its time of death if it was seen', () => {
  const rest = { key: 't1', damage: 5, hpMax: 100, effects: [] };
  const targets: TargetDetail[] = [
    {
      ...rest,
      templateCode: 2100050,
      hpLast: 0,
      hp: [
        [5, 40],
        [9, 0],
        [12, 0],
      ],
    },
    { ...rest, templateCode: 2100050, hpLast: 0, hp: [[1, 0]] },
    { ...rest, templateCode: 2100003, hpLast: 0, hp: [[5, 40]] },
    { ...rest, templateCode: 2100040, hpLast: 1, hp: [] },
    { ...rest, templateCode: 12345, hpLast: 0, hp: [] },
  ];
  expect(aion2FieldBossKills({ targets })).toEqual([
    { bossCode: 2100050, diedAtOffsetMs: 9 },
    { bossCode: 2100003, diedAtOffsetMs: null },
  ]);
  expect(aion2FieldBossKills(undefined)).toEqual([]);
});
