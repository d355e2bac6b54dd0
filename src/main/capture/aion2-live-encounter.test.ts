import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, onTestFinished, test } from 'vitest';
import { capturePartyEncounter, type PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { createLiveEncounter } from './aion2-live-encounter';

/** The party without its last member. */
function afterLeaving({ members, inspection, ...figures }: PartyEncounter): PartyEncounter {
  const staying = members.slice(0, -1);
  const sum = (amount: 'damage' | 'healing') =>
    staying.reduce((total, member) => total + (member[amount] ?? 0), 0);
  const perSecond = (amount: number) => (amount * 1000) / figures.elapsedMs;
  const damage = sum('damage');
  const healing = sum('healing');
  const actors = inspection!.actors.filter(({ key }) => staying.some((one) => one.key === key));
  return {
    ...figures,
    members: staying,
    inspection: { ...inspection!, actors },
    damage,
    dps: perSecond(damage),
    healing,
    hps: perSecond(healing),
  };
}

test('a fight that breaks off after somebody left can be saved and read again', () => {
  const ignore = () => {};
  const parties: (PartyEncounter | null)[] = [];
  const encounter = createLiveEncounter({
    isReady: () => true,
    isSampling: () => false,
    send: ignore,
    retire: ignore,
    note: ignore,
    forgetFigures: ignore,
    identity: () => null,
    ownConnections: () => null,
    recorder: () => null,
    started: ignore,
    captureEnded: ignore,
    brokenOff: ignore,
    onEncounter: ignore,
    onParty: (party) => void parties.push(party),
  });
  onTestFinished(() => encounter.end('stopped'));
  encounter.start({ gamePids: [1], tcpFlows: [], udpPorts: [] });
  const fight = sampleFight({ durationMs: 60_000 });
  const smaller = afterLeaving(fight.party(31_000, { whole: false }));
  for (const snapshot of [fight.party(30_000, { whole: true }), smaller]) {
    encounter.take({ protocol: 1, kind: 'party', snapshot });
  }
  encounter.end('process-exit');
  const last = parties.at(-1);
  expect(last).toMatchObject({ state: 'finalized', damage: smaller.damage });
  expect(capturePartyEncounter(last)).toEqual(last);
});
