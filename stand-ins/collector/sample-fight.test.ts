import { expect, test, vi } from 'vitest';
import { experimentalObservations } from '@/lib/aion2-combat/observations';
import { createOwnReadings } from '@/main/capture/own-readings';
import { encounterSnapshot } from '@/shared/fights/aion2-encounter';
import { capturePartyEncounter } from '@/shared/fights/aion2-party-meter';
import { FIGHT_SCENES, type FightName } from './fight-scenes';
import { sampleFight } from './sample-fight';
import {
  enterAbyss,
  entryReadings,
  OWN_IDENTITY,
  runningReadings,
  skirmishSince,
  spoils,
} from './sample-readings';

test.each(Object.keys(FIGHT_SCENES) as FightName[])(
  'the app accepts every reading of %s',
  (name) => {
    const scene = FIGHT_SCENES[name];
    const { durationMs } = scene;
    const fight = sampleFight({ scene, durationMs, seed: 3 });
    const moments = [-1, 0, 90, 1300, durationMs / 2, durationMs];
    const forms = [{}, { whole: true }, { brokenOff: 'stopped' } as const];
    for (const atMs of moments) {
      for (const form of forms) {
        const own = fight.own(atMs, form);
        expect(encounterSnapshot(own)).toEqual(own);
        const party = fight.party(atMs, form);
        if (scene.players > 1) expect(capturePartyEncounter(party)).toEqual(party);
      }
    }
    expect(fight.own()).toMatchObject({ state: 'finalized', reason: scene.ending });
  },
);

test.each(['defense', 'healing', 'support'])('%s has something to show', (tab) => {
  const { detail } = sampleFight({ durationMs: 60_000 }).party();
  expect(experimentalObservations(detail!.experimental!, tab)).not.toEqual([]);
});

test('the app accepts every other reading of the collector', () => {
  const onIdentity = vi.fn();
  const { take, operations } = createOwnReadings({ onIdentity, onResources: () => {} });
  const heard = Object.entries(operations)
    .filter(([name]) => name.startsWith('follow'))
    .map(([name, follow]) => {
      const listener = vi.fn();
      (follow as (listener: () => void) => void)(listener);
      return { name, listener };
    });
  const now = Date.now();
  const fight = sampleFight({ scene: FIGHT_SCENES.pvp });
  const records = [
    ...entryReadings(now),
    ...runningReadings(now),
    enterAbyss(now),
    skirmishSince(fight.party(-1), fight.party(2000), now),
    spoils(now),
  ];
  for (const record of records) take({ protocol: 1, ...record });

  expect(onIdentity).toHaveBeenCalledWith(OWN_IDENTITY, 'entry');
  const unheard = heard.filter(({ listener }) => listener.mock.calls.length === 0);
  expect(unheard.map(({ name }) => name)).toEqual([]);
  const { ownResources, ping, ownPets, ownDaevanion, nearbyMonsters, pvpContext } = operations;
  expect([ownResources(), ping(), ownPets(), ownDaevanion()]).not.toContain(null);
  expect(nearbyMonsters().length).toBeGreaterThan(0);
  expect(pvpContext()?.mapId).toBe(20);
});
