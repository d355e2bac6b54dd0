import { type KeyboardEvent, type ReactNode, useMemo } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import { captureAccess } from '@/shared/capture/meter-setup';
import { fightActive } from '@/shared/fights/meter-hud-status';
import { shortcutLabels } from '@/shared/overlay/overlay-hotkey';
import type { MeterDisplay } from '../../aion2/meter/combat-meter';
import {
  MeterActions,
  MeterMeasureControl,
  MeterRangeControl,
  MeterReconnectControl,
  MeterResetControl,
} from '../../aion2/meter/header/meter-controls';
import { MeterHeader } from '../../aion2/meter/header/meter-header';
import { resourcesAwaited } from '../../aion2/meter/header/resource-strip';
import { OwnMeter } from '../../aion2/meter/own-meter';
import { PartyMeter } from '../../aion2/meter/party-meter';
import { shownParty } from '../../aion2/meter/party-meter-figures';
import { usePvpSession } from '../../aion2/meter/use-pvp-session';
import { FightsButton, PvpSessionsButton } from '../../aion2/pvp/history-buttons';
import { PvpCombatMeter, PvpMeasureChoice } from '../../aion2/pvp/pvp-combat-meter';
import { autoHideFade } from '../../hud/auto-hide';
import { movedByKeys } from '../../hud/hud-placement';
import { shellAlpha } from '../../hud/meter-shell-style';
import { showOverlayDialog, useOverlayDialogOpen, useOverlayStatus } from '../../hud/overlay-state';
import {
  type HudAppearance,
  METER_APPEARANCE_KEY,
  TOOLBAR_APPEARANCE_KEY,
  useHudAppearance,
} from '../../hud/use-hud-appearance';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import { HOVER_GROUP } from '../../hud/widget-options';
import { cn } from '../../ui/cn';
import { UpdateChip } from '../dialog/update-chip';
import { footerShows, MeterFooter } from './meter-footer';
import { rowHints } from './row-hint';
import {
  type DamageMeterState,
  useFieldBossOthers,
  useLiveHealth,
  useSegmentInspection,
  useTargetFigures,
} from './use-damage-meter';
import { useMeterToggle } from './use-meter-toggle';
import { WidthHandle } from './width-handle';

/** Something to tell above the meter; told whether there is a fight. */
export type LinkingNotice = (inCombat: boolean) => ReactNode;

interface MeterSectionProps {
  damageMeter: DamageMeterState;
  dock: HudAppearance['meterDock'];
  /** Says whether the key moved the meter. */
  onMoveKey?: (key: string, large: boolean) => boolean;
  /** Called before the player's new width for a docked meter. */
  onResize?: () => void;
  linkingNotice?: LinkingNotice;
}

const openSettings = () => showOverlayDialog({ tab: 'settings', category: 'meter' });
const openSetup = () => showOverlayDialog({ tab: 'settings', category: 'setup' });
const reset = () => window.bvOverlay.resetAion2Meter();
const reconnect = () => window.bvOverlay.restartAion2Meter();

/** The player's preferences for a meter's rows, and how its rows change them. */
export function useMeterDisplay() {
  const { preferences, change } = useMeterPreferences();
  return useMemo<MeterDisplay>(
    () => ({ ...preferences, onScoreChange: (score) => change({ score }) }),
    [preferences, change],
  );
}

function ChromeRow({ onMoveKey, children }: Pick<MeterSectionProps, 'onMoveKey'> & Children) {
  if (!onMoveKey) return <div className="flex items-center">{children}</div>;
  function onKeyDown(event: KeyboardEvent) {
    // The buttons have keys of their own.
    if (event.target !== event.currentTarget) return;
    if (onMoveKey?.(event.key, event.shiftKey)) event.preventDefault();
  }
  return (
    <div
      role="toolbar"
      aria-label={movedByKeys('Damage meter')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its own keys move the meter
      tabIndex={0}
      className="flex items-center rounded-sm focus-visible:-outline-offset-2"
      onKeyDown={onKeyDown}
    >
      {children}
    </div>
  );
}

type Children = { children: ReactNode };

/** The damage meter as it is drawn over the game, in the toolbar or in a window of its own. */
export function MeterSection({
  damageMeter,
  dock,
  onMoveKey,
  onResize,
  linkingNotice,
}: MeterSectionProps) {
  const { meter, frames, live, scope, chooseScope, measure, chooseMeasure } = damageMeter;
  const floating = dock === 'floating';
  const total = scope === 'total';
  const inCombat = fightActive(meter);

  const { status: pvp } = usePvpSession();
  const onPvpMap = pvpWorld(pvp?.context?.mapId) !== null;
  const figures = useTargetFigures(meter);
  const others = useFieldBossOthers(meter);
  const liveHealth = useLiveHealth(frames);
  const status = useOverlayStatus();
  const { appearance, changeAppearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const { appearance: toolbar } = useHudAppearance(TOOLBAR_APPEARANCE_KEY);
  const { preferences, change } = useMeterPreferences();
  const display = useMeterDisplay();
  const scale = useOverlayScale('toolbar');
  const dialogOpen = useOverlayDialogOpen();
  const { pending: hiding, failed, toggle: hide } = useMeterToggle(true);

  const party = shownParty(live.party, meter.party);
  const detached = preferences.healingWindow;
  const shownMeasure = detached ? 'damage' : measure;
  const { captured, detail, openFight, deaths } = useSegmentInspection(meter, frames, total);
  const rowHint = useMemo(() => rowHints(captured ? 'party' : 'own'), [captured]);
  const rowTab = captured && shownMeasure === 'healing' ? 'healing' : 'skills';
  const onSelectActor = useMemo(
    () => openFight && ((key: string) => openFight(key, rowTab)),
    [openFight, rowTab],
  );

  // The header and the footer are drawn again when they change, not with every figure.
  const hasParty = party !== null && !onPvpMap;
  const controls = useMemo(
    () => (
      <>
        {onPvpMap && <PvpMeasureChoice />}
        {!onPvpMap && (
          <>
            <MeterRangeControl scope={scope} onScope={chooseScope} />
            <MeterResetControl onPress={reset} />
          </>
        )}
        <MeterReconnectControl onPress={reconnect} />
        {hasParty && (
          <MeterMeasureControl
            measure={measure}
            onMeasure={chooseMeasure}
            detached={detached}
            onDetach={(healingWindow) => change({ healingWindow })}
          />
        )}
        {floating && <UpdateChip inCombat={inCombat} />}
      </>
    ),
    [
      onPvpMap,
      scope,
      chooseScope,
      hasParty,
      measure,
      chooseMeasure,
      detached,
      change,
      floating,
      inCombat,
    ],
  );

  const { localTest = false } = meter;
  const hotkey = shortcutLabels('meterHotkey', status, window.bvOverlay.platform).join(' + ');
  const chrome = useMemo(() => {
    const history = onPvpMap ? <PvpSessionsButton /> : <FightsButton />;
    return (
      <ChromeRow onMoveKey={onMoveKey}>
        <MeterActions
          fights={localTest ? null : history}
          dialogOpen={dialogOpen}
          hotkey={hotkey}
          hiding={hiding}
          onSettings={openSettings}
          onHide={hide}
        />
      </ChromeRow>
    );
  }, [onMoveKey, localTest, onPvpMap, dialogOpen, hotkey, hiding, hide]);

  const { showResources } = preferences;
  const awaited = showResources && resourcesAwaited(meter.encounter);
  const resources = showResources ? meter.resources : null;
  const { ping } = meter;
  const footer = useMemo(() => {
    const shown = { resources, awaited, ping, dock };
    return footerShows(shown) ? <MeterFooter {...shown} /> : null;
  }, [resources, awaited, ping, dock]);

  const frame = {
    footer,
    display,
    barOpacity: appearance.barOpacity,
  };
  const fight = {
    ...frame,
    ...figures,
    total,
    liveHealth,
    others,
    deaths,
    onSelectActor,
    rowHint: detail ? rowHint : undefined,
    timedParseMs: total ? undefined : meter.encounter?.timedParseMs,
  };

  function body() {
    if (onPvpMap && pvp) return <PvpCombatMeter {...frame} status={pvp} />;
    if (party) {
      return (
        <PartyMeter
          {...fight}
          encounter={party}
          measure={shownMeasure}
          lobbyScore={preferences.score === 'itemLevel' ? 'itemLevel' : 'combatPower'}
          ownName={meter.encounter?.ownName ?? null}
          ownFigures={live.figures}
          combatMs={live.partyCombatMs}
          combatTime={live.partyTime}
          frames={frames}
        />
      );
    }
    return (
      <OwnMeter
        {...fight}
        encounter={live.figures}
        captureAccess={captureAccess(window.bvOverlay.platform) ?? 'npcap'}
        combatMs={live.ownCombatMs}
        combatTime={live.ownTime}
        onOpenSetup={openSetup}
      />
    );
  }

  const content = (
    <>
      {floating && linkingNotice?.(inCombat)}
      <div
        data-dense-type=""
        className={cn(
          'min-h-0 overflow-y-auto overflow-x-hidden px-1 pt-0.5 [scrollbar-width:thin]',
          !footer && 'pb-1',
        )}
      >
        <div className="group/meter flex flex-col gap-1">
          <MeterHeader controls={controls} chrome={chrome} />
          {body()}
        </div>
        {(damageMeter.error || failed) && (
          <p role="status" className="px-1 py-1 text-warning text-xs">
            Could not update the meter. Open Vantor to reconnect.
          </p>
        )}
      </div>
    </>
  );

  if (floating) return content;
  const fade = autoHideFade(damageMeter.autoHide);
  return (
    <section
      {...{ [HOVER_GROUP]: 'meter' }}
      ref={damageMeter.autoHide.hoverGroup}
      aria-label="AION 2 damage meter"
      className={cn(
        'relative flex min-h-0 min-w-full flex-col border-white/10 border-t',
        fade.className,
      )}
      style={{ width: appearance.width, ...shellAlpha(toolbar.opacity), ...fade.style }}
    >
      {content}
      <WidthHandle
        label="Resize meter width"
        width={appearance.width}
        scale={scale}
        onResize={(width) => {
          onResize?.();
          changeAppearance({ width });
        }}
      />
    </section>
  );
}
