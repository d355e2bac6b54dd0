import { useMemo, useState } from 'react';
import { FIGHT_SCENES, type FightName } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import type { LiveTargetHealth, MeterClock } from '@/renderer/src/aion2/meter/frames/combat-time';
import { perUpdate } from '@/renderer/src/aion2/meter/frames/per-update';
import { type MeterBridge, useAion2Meter } from '@/renderer/src/aion2/meter/frames/use-aion2-meter';
import { useLiveCombatFigures } from '@/renderer/src/aion2/meter/frames/use-live-combat-figures';
import {
  FightsControl,
  MeterActions,
  MeterMeasureControl,
  MeterRangeControl,
  MeterReconnectControl,
  MeterResetControl,
} from '@/renderer/src/aion2/meter/header/meter-controls';
import { MeterHeader } from '@/renderer/src/aion2/meter/header/meter-header';
import { MeterSession } from '@/renderer/src/aion2/meter/meter-session';
import type { LiveFillSource } from '@/renderer/src/aion2/meter/ranking/bar-writers';
import {
  DamageRanking,
  type DamageRankingProps,
} from '@/renderer/src/aion2/meter/ranking/damage-ranking';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { partyDamage } from '@/shared/fights/aion2-party-meter';

interface Recording {
  fight?: FightName;
  /** The part of the fight, in milliseconds. */
  from?: number;
  until?: number;
  everyMs?: number;
  startedAt?: number;
}

/** The statuses that the main process pushes while a sample fight runs. */
export function recordStatuses({
  fight = 'boss',
  from = 0,
  until = 30_000,
  everyMs = 100,
  startedAt = Date.now() - from,
}: Recording = {}): MeterStatus[] {
  const played = sampleFight({
    scene: FIGHT_SCENES[fight],
    durationMs: FIGHT_SCENES[fight].durationMs,
    startedAt,
  });
  const statuses: MeterStatus[] = [];
  for (let at = from; at < until; at += everyMs) {
    statuses.push({
      totals: { revision: 1, own: null, party: null },
      party: played.party(at),
      resources: null,
      ping: null,
      automatic: true,
      enabled: true,
      available: true,
      encounter: played.own(at),
    });
  }
  return statuses;
}

/** A bridge whose pushes a test or a demo sends. */
export function playedBridge(first: MeterStatus) {
  const listeners = new Set<(status: MeterStatus) => void>();
  const bridge: MeterBridge = {
    getAion2Meter: async () => first,
    onAion2Meter(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    startAion2Encounter: async () => first.encounter!,
    stopAion2Encounter: async () => null,
  };
  return {
    bridge,
    push(status: MeterStatus) {
      for (const listener of listeners) listener(status);
    },
  };
}

const ranked = perUpdate((status: MeterStatus) =>
  status.party ? partyDamage(status.party) : null,
);

function fills(status: MeterStatus) {
  return new Map(ranked(status)?.members.map(({ key, bar }) => [key, bar]));
}

function targetOf({ party }: MeterStatus) {
  const seen = party?.inspection ?? party?.detail;
  return seen?.targets.find(({ key }) => key === seen.currentTargetKey);
}

const readHealth = perUpdate((status: MeterStatus): (LiveTargetHealth & { key: string }) | null => {
  const target = targetOf(status);
  if (!target?.hpMax || target.hpLast === null) return null;
  const { key, hpLast: last, hpMax: max } = target;
  const atMs = status.party?.elapsedMs ?? 0;
  const lost = max - last;
  return {
    key,
    last,
    max,
    percent: Math.round((last * 100) / max),
    atMs,
    bossOrNamed: true,
    timeToKillMs: lost > 0 ? (last * atMs) / lost : null,
  };
});

const later = () => new Promise((resolve) => setTimeout(resolve, 400));
const nothing = () => {};

const CHROME = (
  <MeterActions
    fights={<FightsControl onOpen={nothing} />}
    dialogOpen={false}
    hotkey="Alt+D"
    hiding={false}
    onSettings={nothing}
    onHide={nothing}
  />
);

/** A party's live meter as the windows put it together. */
export function LiveMeter({
  bridge,
  ...display
}: { bridge: MeterBridge } & Partial<DamageRankingProps>) {
  const { meter, frames } = useAion2Meter(bridge);
  const [scope, setScope] = useState<'segment' | 'total'>('segment');
  const [measure, setMeasure] = useState<'damage' | 'healing'>('damage');
  const [detached, setDetached] = useState(false);
  const { party, partyCombatMs, partyTime } = useLiveCombatFigures(meter, scope === 'total');
  const [live] = useState<LiveFillSource>({ frames, fills });
  const [liveHealth] = useState({ frames, read: readHealth });
  // Drawn again only when they change, not with every figure.
  const controls = useMemo(
    () => (
      <>
        <MeterRangeControl scope={scope} onScope={setScope} />
        <MeterMeasureControl
          measure={measure}
          onMeasure={setMeasure}
          detached={detached}
          onDetach={setDetached}
        />
        <MeterResetControl onPress={later} />
        <MeterReconnectControl onPress={later} />
      </>
    ),
    [scope, measure, detached],
  );
  const deaths = new Map(
    meter.party?.inspection?.actors.map((actor) => [actor.key, actor.deaths?.length ?? 0]),
  );
  const clock: MeterClock = party
    ? {
        phase: party.state === 'active' ? 'active' : 'ended',
        elapsedMs: partyCombatMs,
        recordedMs: party.elapsedMs,
        live: partyTime,
      }
    : { phase: 'idle', hint: 'Waiting for combat' };
  const ownKey = meter.party?.ownKey;
  return (
    <section
      aria-label="Party meter"
      className="bv-meter-shell flex flex-col gap-1 rounded-lg border border-white/10 bg-deep p-1.5"
    >
      <MeterHeader controls={controls} chrome={CHROME} />
      <MeterSession
        clock={clock}
        target="Ludra"
        health={readHealth(meter)}
        liveHealth={liveHealth}
        total={scope === 'total'}
      />
      <DamageRanking
        members={(ranked(meter)?.members ?? []).map((member) => ({
          ...member,
          own: member.key === ownKey,
        }))}
        scope="party"
        measure={measure}
        live={live}
        onSelect={nothing}
        onScoreChange={nothing}
        deaths={{ count: (key) => deaths.get(key) ?? 0, inspect: nothing }}
        {...display}
      />
    </section>
  );
}
