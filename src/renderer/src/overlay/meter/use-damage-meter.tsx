import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import { fightActive } from '@/shared/fights/meter-hud-status';
import type { CombatAnalysisTab } from '@/shared/overlay/overlay-dialog';
import { oneOf, or } from '@/shared/readers';
import { preferencesStore } from '../../aion2/buff-timers/buff-timer-preferences';
import { TargetName } from '../../aion2/history/fight-labels';
import type { LiveTargetHealth } from '../../aion2/meter/frames/combat-time';
import type { MeterFrames } from '../../aion2/meter/frames/meter-frames';
import { perUpdate } from '../../aion2/meter/frames/per-update';
import { useAion2Meter } from '../../aion2/meter/frames/use-aion2-meter';
import {
  rangeFigures,
  useLiveCombatFigures,
} from '../../aion2/meter/frames/use-live-combat-figures';
import { createKillEstimate } from '../../aion2/meter/header/kill-estimate';
import {
  liveTarget,
  type SeenMeterStatus,
  targetFill,
  updateDetail,
} from '../../aion2/meter/header/live-target';
import type { MeterMeasure, MeterRange } from '../../aion2/meter/header/meter-controls';
import { meterFightDestination } from '../../aion2/meter/meter-fight-destination';
import type { FieldBossOthers } from '../../aion2/meter/party-meter';
import { partyFigures, shownParty } from '../../aion2/meter/party-meter-figures';
import type { LiveHealthSource } from '../../aion2/meter/ranking/bar-writers';
import { createOthersTally } from '../../aion2/meter/ranking/others-tally';
import { useCombatCatalog } from '../../aion2/meter/use-combat-catalog';
import { useMeterDiagnostics } from '../../aion2/meter/use-meter-diagnostics';
import { usePvpSession } from '../../aion2/meter/use-pvp-session';
import { partyRoster } from '../../hud/auto-hide';
import { showOverlayDialog, useGameFeatures, useOverlayStatus } from '../../hud/overlay-state';
import { useMeterAutoHide } from '../../hud/use-auto-hide';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { storedText, storedValue, storeText } from '../../ui/hooks/stored-value';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { useStore } from '../../ui/hooks/use-store';

const MEASURE_KEY = 'bv-overlay:damage-meter-measure';

/** Of which fights all meters show the figures. */
export const meterScopeStore = storedValue<MeterRange>(
  'bv-overlay:damage-meter-scope',
  or(oneOf('segment', 'total'), 'segment'),
);

export function useMeterScope() {
  return [useStore(meterScopeStore), meterScopeStore.set] as const;
}

function savedMeasure(): MeterMeasure {
  return storedText(MEASURE_KEY) === 'healing' ? 'healing' : 'damage';
}

/** Each window ranks by its own measure; the last choice is only where the next one begins. */
function useMeterMeasure() {
  const [measure, setMeasure] = useState(savedMeasure);
  const chooseMeasure = useCallback((next: MeterMeasure) => {
    setMeasure(next);
    storeText(MEASURE_KEY, next);
  }, []);
  return { measure, chooseMeasure };
}

interface DamageMeterOptions {
  /** Speaks for the player's meter: only one window does at a time. */
  reportsReading?: boolean;
}

/** Everything that a window knows of the damage meter; figures only when it is the one to show it. */
export function useDamageMeter(
  hosted: boolean,
  { reportsReading = true }: DamageMeterOptions = {},
) {
  const { meter, frames, inCombat, error } = useAion2Meter(window.bvOverlay, hosted);
  const { settings } = useOverlayStatus();
  const { damageMeter } = useGameFeatures();
  const shown = meter.enabled && settings.mode !== 'off' && damageMeter;

  const [scope, chooseScope] = useMeterScope();
  const { measure, chooseMeasure } = useMeterMeasure();
  const live = useLiveCombatFigures(meter, scope === 'total', shown && hosted);
  const { preferences } = useMeterPreferences();
  // The first look at this choice opens the timers' windows, also while the toolbar is hidden.
  useMountEffect(() => void preferencesStore());
  const reporting = hosted && reportsReading;
  const { status: pvp } = usePvpSession(reporting);

  const autoHide = useMeterAutoHide(
    {
      hosted,
      active: fightActive(meter) || pvpWorld(pvp?.context?.mapId) !== null,
      enabled: meter.enabled,
      shown,
      delaySeconds: preferences.autoHideSeconds,
      fadedOpacity: preferences.afterCombat === 'fade' ? preferences.fadedOpacity : null,
      hoverToShow: preferences.hoverToShow,
      roster: partyRoster(meter.party),
    },
    { restoring: reportsReading },
  );

  const party = live.party && partyFigures(live.party);
  useMeterDiagnostics(reporting, {
    meterScope: scope,
    shown: shown && !autoHide.hidden,
    ownDamage: live.figures?.damage ?? null,
    ownDps: live.figures?.dps ?? null,
    ownElapsedMs: live.ownCombatMs,
    partyDamage: party?.damage ?? null,
    partyDps: party?.dps ?? null,
    partyElapsedMs: live.partyCombatMs,
  });

  return {
    meter,
    inCombat,
    frames,
    error,
    shown,
    autoHide,
    scope,
    chooseScope,
    measure,
    chooseMeasure,
    live,
  };
}

export type DamageMeterState = ReturnType<typeof useDamageMeter>;

/** Moves the target's health bar with every status. */
export function useLiveHealth(frames: MeterFrames): LiveHealthSource {
  const catalog = useCombatCatalog();
  return useMemo(
    () => ({ frames, read: (status) => targetFill(status, catalog) }),
    [frames, catalog],
  );
}

export function useTargetFigures(meter: SeenMeterStatus): {
  target: ReactNode;
  health: LiveTargetHealth | null;
} {
  const catalog = useCombatCatalog();
  const [estimate] = useState(createKillEstimate);
  return useMemo(() => {
    const live = liveTarget(meter, catalog, estimate);
    if (!live) return { target: null, health: null };
    return {
      target: (
        <TargetName
          catalog={catalog}
          target={live.target}
          className="max-w-full align-top"
          iconSize="size-3.5"
        />
      ),
      health: live.health,
    };
  }, [meter, catalog, estimate]);
}

/** What players outside of the meter deal to a field boss. */
export function useFieldBossOthers(meter: SeenMeterStatus): FieldBossOthers | null {
  const [{ take, peek }] = useState(() => {
    const tally = createOthersTally();
    // A status must not be counted in twice, however often it is drawn.
    return { take: perUpdate(tally.take), peek: tally.peek };
  });
  const split = take(meter);
  return split && { ...split, peek };
}

/** The fight behind the rows that a meter shows. */
export function inspectedSegment(meter: SeenMeterStatus, total: boolean) {
  const party = shownParty(rangeFigures(meter, total).party, meter.party);
  const captured = party?.source === 'capture';
  const segment = captured ? meter.party : meter.encounter;
  const seen = meter.inspection;
  const detail = seen ? seen[captured ? 'party' : 'own'] : updateDetail(segment);
  return { party, captured, segment, detail };
}

export function useSegmentInspection(meter: SeenMeterStatus, frames: MeterFrames, total: boolean) {
  const { captured, detail } = inspectedSegment(meter, total);
  const { localTest = false } = meter;

  const { openFight, inspect } = useMemo(() => {
    function openFight(rowKey: string, tab: CombatAnalysisTab) {
      // The fight may have changed since the row was drawn.
      const { party: ranking, segment, detail } = inspectedSegment(frames.latest(), total);
      showOverlayDialog(meterFightDestination({ rowKey, tab, total, ranking, segment, detail }));
    }
    // The dialog and its fights need an account.
    if (localTest) return {};
    return { openFight, inspect: (rowKey: string) => openFight(rowKey, 'timeline') };
  }, [frames, total, localTest]);

  const deaths = useMemo(() => {
    if (total || !detail) return undefined;
    const counts = new Map(detail.actors.map(({ key, deaths }) => [key, deaths?.length ?? 0]));
    return { count: (key: string) => counts.get(key) ?? 0, inspect };
  }, [total, detail, inspect]);
  return { captured, detail, openFight, deaths };
}
