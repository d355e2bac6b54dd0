import { expect, test, vi } from 'vitest';
import { observedSeconds } from '@/lib/aion2-combat/intervals';
import type { DeathRecord } from '@/shared/aion2-combat/survival';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { partyFight } from '../../../../../tests/support/party-fight';
import { fightFigures } from './fight-figures';

vi.stubGlobal('navigator', { language: 'en' });

const fight = partyFight({ durationMs: 60_000 });
const [first, second] = fight.members.map(({ name }) => name);

function figures(shown: MeterFight, interval?: { start: number; end: number }) {
  const found = fightFigures(shown, null, interval, 'Selected range');
  return Object.fromEntries(found.map(({ label, ...figure }) => [label, figure]));
}

/** The fight with these deaths, by the places of its members; without any, health wasn't read. */
function withDeaths(...deaths: (DeathRecord[] | undefined)[]) {
  const actors = fight.members.map(({ key }, i) => {
    const { deaths: _, ...actor } = fight.detail.actors.find((found) => found.key === key)!;
    return deaths[i] ? { ...actor, deaths: deaths[i] } : actor;
  });
  return { ...fight, detail: { ...fight.detail, actors } };
}

const diedAt = (seconds: number) => ({ atMs: seconds * 1000, reviveAtMs: seconds * 1000 + 500 });

test('a window over the whole fight is none', () => {
  const all = { start: 0, end: observedSeconds(fight.detail) };
  expect(figures(fight, all)).toEqual(figures(fight));
  expect(figures(fight).Duration?.note).toBe('Full fight');
  expect(figures({ ...fight, live: true }).Duration?.note).toBe('In progress');
});

test('a window has its own figures', () => {
  const steady = {
    ...fight,
    detail: {
      ...fight.detail,
      actors: [{ ...fight.detail.actors[0]!, timeline: [100, 0, 300, 500, 100, 100, 100, 100] }],
    },
  };
  const shown = figures(steady, { start: 1, end: 4 });
  expect(shown).toMatchObject({
    Duration: { value: '0:03', note: 'Selected range' },
    Damage: { value: '800', note: 'Verified party', title: '800 observed damage' },
    'Active time': { value: '0:02' },
    'Active DPS': { value: '400' },
  });
  expect(shown['Peak DPS']?.note).toBe('Best 5 s · lowest active 300');
  expect(figures(steady, { start: 0, end: 0 })).toMatchObject({
    Duration: { value: '0:00' },
    Damage: { value: '0' },
    'Party DPS': { value: '—' },
    'Peak DPS': { value: '—' },
    'Active time': { value: '0:00' },
  });
});

test('deaths are told by name, as far as health was read', () => {
  const shown = withDeaths([diedAt(10), diedAt(30)], [diedAt(20)], []);
  expect(figures(shown).Deaths).toMatchObject({
    value: '3',
    note: `${first}, ${second} · 3 of 4 players read`,
  });
  expect(figures(shown).Deaths?.title.split('\n')).toEqual([
    `${first} died at 0:10, down for 1 s`,
    `${second} died at 0:20, down for 1 s`,
    `${first} died at 0:30, down for 1 s`,
    'Health was read for 3 of 4 players.',
  ]);
  expect(figures(shown, { start: 20, end: 30 }).Deaths?.value).toBe('1');
  expect(figures(withDeaths([], [], [], []), { start: 20, end: 30 }).Deaths).toMatchObject({
    value: '0',
    note: 'Selected range',
    title: 'No health that was read reached zero.',
  });
  expect(figures(withDeaths()).Deaths).toMatchObject({ value: '—', note: 'Not recorded' });
});

test('a fight without a detail has its own figures alone', () => {
  const shown = figures({ ...fight, scope: 'own', detail: null, damage: null });
  expect(shown.Damage).toMatchObject({ note: 'Your damage', title: 'Unavailable observed damage' });
  const unknown = ['Peak DPS', 'Active DPS', 'Active time', 'Damage taken', 'Deaths'];
  expect(unknown.map((label) => shown[label]?.value)).toEqual(unknown.map(() => '—'));
});
