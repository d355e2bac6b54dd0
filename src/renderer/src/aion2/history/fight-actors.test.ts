import { expect, test } from 'vitest';
import { partyFight } from '../../../../../tests/support/party-fight';
import { windowRanking } from '../fight/window-ranking';
import { fightActors, topHealer } from './fight-actors';

const fight = partyFight({ durationMs: 60_000 });
const { detail, members } = fight;

test('players are named by their row, their label or as the own character', () => {
  const actors = ['a', 'b', 'own', 'c'].map((key) => ({ ...detail.actors[0]!, key }));
  const row = { ...members[0]!, classId: 'cleric' };
  const named = fightActors(
    {
      members: [
        { ...row, key: 'a', name: 'Row', own: false },
        { ...row, key: 'x', name: 'Self', own: true },
      ],
      actorLabels: [{ key: 'b', name: 'Label', classId: null, own: false }],
    },
    { actors },
  );
  expect(named.map(({ name, classId }) => [name, classId])).toEqual([
    ['Row', 'cleric'],
    ['Label', null],
    ['Self', 'cleric'],
    ['Unknown player', null],
  ]);
});

test('healing opens on the strongest healer that has skills', () => {
  const healed = members.map((member, place) => ({ ...member, healing: place * 100 }));
  const heals = { skillCode: 1, dot: false, events: 1, amount: 1, min: 1, max: 1 };
  const actors = detail.actors.map((actor) => ({
    ...actor,
    healingSkills: actor.key === healed.at(-1)!.key ? [] : [heals],
  }));
  expect(topHealer({ members: healed }, { actors })).toBe(healed.at(-2)!.key);
  expect(topHealer({ members: healed }, { actors: [] })).toBeNull();
  const uncounted = members.map((member) => ({ ...member, healing: null }));
  expect(topHealer({ members: uncounted }, { actors })).toBeNull();
});

test('a part of a fight has a ranking of its own', () => {
  const [first, second, third] = members;
  const timelines: Record<string, number[]> = {
    [first!.key]: [900, 0, 100],
    [second!.key]: [0, 300, 0],
  };
  const actors = detail.actors
    .filter(({ key }) => timelines[key])
    .map((actor) => ({ ...actor, timeline: timelines[actor.key]! }));
  const part = { ...detail, actors, experimental: undefined };
  const ranked = windowRanking({ members: [first!, second!, third!] }, part, { start: 1, end: 3 });
  expect(ranked.map(({ key, damage, dps, share }) => [key, damage, dps, share])).toEqual([
    [second!.key, 300, 150, 75],
    [first!.key, 100, 50, 25],
    [third!.key, null, null, null],
  ]);
  expect(windowRanking(fight, part, { start: 0, end: 3 })).toBe(members);
});
