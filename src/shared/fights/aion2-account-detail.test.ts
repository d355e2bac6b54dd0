import { expect, test } from 'vitest';
import { sampleFight } from '../../../stand-ins/collector/sample-fight';
import { accountFightDetail, fightDetailSize } from './aion2-account-detail';
import { type CombatDetail, combatDetail } from './aion2-combat-detail';

const recorded = (durationMs: number) => sampleFight({ durationMs }).party().detail!;

test('measures text and numbers, those inside texts too', () => {
  const detail = { a: 1.5e-7, b: 'x12', c: [-3] } as unknown as CombatDetail;
  const json = JSON.stringify(detail).length;
  expect(fightDetailSize(detail)).toEqual({ json, stored: json + 24, fits: true });
});

test('a short fight loses no more than its replay', () => {
  const detail = recorded(30_000);
  const kept = accountFightDetail({ ...detail, truncated: ['replay', 'hp'] });
  expect(kept.replay).toBeUndefined();
  expect(kept.truncated).toEqual(['hp']);
  const deaths = kept.actors.flatMap((actor) => actor.deaths ?? []);
  expect(deaths.length).toBeGreaterThan(0);
  expect(deaths.filter((death) => death.lastHit)).toEqual([]);
  expect(kept.actors.map((actor) => actor.skillActions)).toEqual(
    detail.actors.map((actor) => actor.skillActions),
  );
});

test('a long fight keeps as many casts as fit, the same number for everyone', () => {
  const detail = recorded(900_000);
  const kept = accountFightDetail(detail);
  expect(fightDetailSize(kept).fits).toBe(true);
  expect(combatDetail(kept)).toEqual(kept);
  expect(kept.truncated).toEqual([...detail.truncated, 'skillActions']);
  const counts = kept.actors.map((actor) => actor.skillActions!.length);
  const most = Math.max(...counts);
  for (const [i, actor] of kept.actors.entries()) {
    const all = detail.actors[i]!.skillActions!;
    expect(actor.skillActions).toEqual(all.slice(0, most));
    expect(actor.skillTimingIncomplete ?? false).toBe(all.length > most);
  }

  const oneMore = {
    ...kept,
    actors: kept.actors.map((actor, i) => ({
      ...actor,
      skillActions: detail.actors[i]!.skillActions!.slice(0, most + 1),
    })),
  };
  expect(fightDetailSize(oneMore).fits).toBe(false);
});
