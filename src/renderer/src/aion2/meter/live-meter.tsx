import { Swords } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import type { CombatCatalog } from '@/shared/aion2-combat-catalog';
import type { MeterStatus } from '@/shared/aion2-meter-status';
import { captureAccess, meterLineNotice } from '@/shared/meter-setup';
import { useAion2Meter } from '../../hooks/use-aion2-meter';
import { useCombatCatalog } from '../../hooks/use-combat-catalog';
import { rangeFigures, useLiveCombatFigures } from '../../hooks/use-live-combat-figures';
import { useMeterPreferences } from '../../hooks/use-meter-preferences';
import { Button } from '../../ui/button';
import { meterReadiness } from '../setup/meter-readiness';
import { targetLabel } from './combat-labels';
import type { LiveTargetHealth, MeterClock } from './combat-time';
import { DamageRanking } from './damage-ranking';
import { meterRows } from './live-meter-rows';
import { MEASURES, type MeterMeasure, MeterRail, type MeterRange, RANGES } from './meter-controls';
import { MeterSession } from './meter-session';

function currentTarget({ party, encounter }: MeterStatus) {
  const seen = party?.inspection ?? party?.detail ?? encounter?.inspection ?? encounter?.detail;
  const key = seen?.currentTargetKey ?? seen?.primaryTargetKey;
  return seen?.targets.find((target) => target.key === key);
}

function targetHealth(status: MeterStatus): (LiveTargetHealth & { key: string }) | null {
  const target = currentTarget(status);
  if (!target?.hpMax || target.hpLast === null) return null;
  const { key, hpMax: max, hpLast: last } = target;
  const atMs = (status.party ?? status.encounter)?.elapsedMs ?? 0;
  const percent = Math.round((last * 100) / max);
  return { key, last, max, percent, atMs, bossOrNamed: false, timeToKillMs: null };
}

function targetName(status: MeterStatus, catalog: CombatCatalog | null) {
  const target = currentTarget(status);
  return target && targetLabel(catalog, target).name;
}

type LiveMeterProps = { bridge: VantorBridge; onOpenSetup: () => void };

/** The fight of this moment, or the last one. */
export function LiveMeter({ bridge, onOpenSetup }: LiveMeterProps) {
  const { meter, frames } = useAion2Meter(bridge);
  const catalog = useCombatCatalog(bridge);
  const { preferences } = useMeterPreferences();
  const { rateBasis } = preferences;
  const [range, setRange] = useState<MeterRange>('segment');
  const [measure, setMeasure] = useState<MeterMeasure>('damage');
  const total = range === 'total';

  const { figures, party, ownCombatMs, partyCombatMs, ownTime, partyTime } = useLiveCombatFigures(
    meter,
    total,
  );
  const live = useMemo(() => {
    function fills(status: MeterStatus) {
      const rows = meterRows({ ...rangeFigures(status, total), measure, rateBasis });
      return new Map(rows.map(({ key, bar }) => [key, bar]));
    }
    return { frames, fills };
  }, [frames, total, measure, rateBasis]);
  const [liveHealth] = useState({ frames, read: targetHealth });

  const fight = party ?? figures;
  if (fight?.state !== 'active' && fight?.state !== 'finalized') {
    return <NoFight meter={meter} platform={bridge.platform} onOpenSetup={onOpenSetup} />;
  }

  const clock: MeterClock = {
    phase: fight.state === 'active' ? 'active' : 'ended',
    elapsedMs: party ? partyCombatMs : ownCombatMs,
    live: party ? partyTime : ownTime,
  };
  const rows = meterRows({ figures, party, measure, rateBasis, ownKey: meter.party?.ownKey });
  return (
    <section aria-label="Live meter" className="mx-auto flex w-full max-w-4xl flex-col gap-1.5">
      <MeterSession
        clock={clock}
        controls={
          <>
            <MeterRail label="Combat range" options={RANGES} value={range} onChange={setRange} />
            <MeterRail
              label="Damage or healing"
              options={MEASURES}
              value={measure}
              onChange={setMeasure}
            />
          </>
        }
        target={targetName(meter, catalog)}
        health={targetHealth(meter)}
        liveHealth={liveHealth}
        showHealth={!total}
        total={total}
        incomplete={fight.quality === 'incomplete'}
      />
      <DamageRanking
        members={rows}
        scope={party ? 'party' : 'own'}
        measure={measure}
        basis={`${range} ${measure}`}
        live={live}
        barColor={preferences.barColor}
        barLength={preferences.barLength}
        numbers={preferences.numbers}
        rowDensity={preferences.rowDensity}
        score={preferences.score}
        showClassIcons={preferences.showClassIcons}
        showShare={preferences.showShare}
        showTotal={preferences.showTotal}
        hideOtherNames={preferences.hideOtherNames}
      />
    </section>
  );
}

type NoFightProps = { meter: MeterStatus; platform: string; onOpenSetup: () => void };

function NoFight({ meter, platform, onOpenSetup }: NoFightProps) {
  const access = captureAccess(platform);
  const notice = meterLineNotice(meter.encounter?.reason, access ?? undefined);
  const off = access !== null && !meter.available;
  const { title, detail } = meterReadiness(meter, platform);
  const action = off ? 'Overlay settings' : notice?.action;
  return (
    <div
      role="status"
      className="flex min-h-0 flex-1 flex-col items-center justify-center gap-1 p-8 text-center"
    >
      <Swords aria-hidden className="mb-3 size-7 text-faint" />
      <p className="font-semibold">{off ? 'Damage tracking is off' : title}</p>
      {action ? (
        <Button variant="primary" size="sm" className="mt-3" onClick={onOpenSetup}>
          {action}
        </Button>
      ) : (
        <p className="max-w-sm text-balance text-muted text-xs">{detail}</p>
      )}
    </div>
  );
}
