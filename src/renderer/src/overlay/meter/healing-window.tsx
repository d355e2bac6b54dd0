import { X } from 'lucide-react';
import { useMemo, useState } from 'react';
import { fightActive } from '@/shared/fights/meter-hud-status';
import { MeterHeader } from '../../aion2/meter/header/meter-header';
import { PartyMeter } from '../../aion2/meter/party-meter';
import { shownParty } from '../../aion2/meter/party-meter-figures';
import { ChromeButton } from '../../hud/chrome-button';
import type { Size } from '../../hud/hud-geometry';
import { HUD_WIDTH, METER_APPEARANCE_KEY, useHudAppearance } from '../../hud/use-hud-appearance';
import { useHudPlacement } from '../../hud/use-hud-placement';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import { windowPlacement } from '../../hud/window-placement';
import { useMeterDisplay } from './meter-section';
import { MeterShell } from './meter-shell';
import {
  type DamageMeterState,
  useDamageMeter,
  useSegmentInspection,
  useTargetFigures,
} from './use-damage-meter';
import { useDrawnDock } from './use-drawn-dock';

export const HEALING_APPEARANCE_KEY = 'bv-overlay:healing-window-appearance';

const healingPlacement = windowPlacement(
  'bv-overlay:healing-window-placement',
  { width: HUD_WIDTH.default, height: 200 },
  { width: HUD_WIDTH.min, height: 60 },
);

const RIGHT_INSET = 16;
const GAP = 8;

/** Left of a damage meter of that width, which begins at the display's right edge. */
const besideMeter = (meterWidth: number) => (display: Size, own: Size) => ({
  x: Math.max(display.width - RIGHT_INSET - meterWidth - GAP - own.width, 0),
  y: 40,
});

/** The party's healing beside the damage meter, for as long as the player wants it there. */
export function HealingWindow() {
  const open = useMeterPreferences().preferences.healingWindow;
  const damageMeter = useDamageMeter(open, { reportsReading: false });
  if (!open || !damageMeter.shown || damageMeter.autoHide.hidden) return null;
  return <FloatingHealing damageMeter={damageMeter} />;
}

export function FloatingHealing({ damageMeter }: { damageMeter: DamageMeterState }) {
  const { meter, frames, scope, live, autoHide } = damageMeter;
  const { preferences, change } = useMeterPreferences();
  const { appearance } = useHudAppearance(METER_APPEARANCE_KEY);
  const { appearance: own, changeAppearance } = useHudAppearance(HEALING_APPEARANCE_KEY);
  const display = useMeterDisplay();
  const floating = useDrawnDock() === 'floating';
  const positionLocked = preferences.positionLocked && floating;
  const scale = useOverlayScale('meter');
  // It stays there when the meter is sized beside it. A narrower one still begins where it did.
  const meterWidth = Math.max(appearance.width, HUD_WIDTH.default);
  const [defaultPoint] = useState(() => besideMeter(meterWidth * scale));
  const placement = useHudPlacement({
    widget: 'hps',
    position: healingPlacement.position,
    visible: true,
    defaultPoint,
    positionLocked,
    surface: 'meter',
  });

  const total = scope === 'total';
  const { target } = useTargetFigures(meter);
  const party = shownParty(live.party, meter.party);
  const { captured, openFight, deaths } = useSegmentInspection(meter, frames, total);
  const onSelectActor = useMemo(
    () => openFight && ((key: string) => openFight(key, captured ? 'healing' : 'skills')),
    [openFight, captured],
  );
  const title = useMemo(
    () => (
      <>
        <span className="flex h-5 shrink-0 items-center rounded-md bg-white/15 px-1.5 font-semibold text-2xs">
          HPS
        </span>
        <span className="truncate px-0.5 text-2xs text-muted">
          follows {total ? 'Total' : 'Segment'}
        </span>
      </>
    ),
    [total],
  );
  const close = useMemo(
    () => (
      <ChromeButton
        label="Close HPS window. The meter stays open."
        tip="Close HPS window · the meter stays open"
        side="bottom"
        onClick={() => change({ healingWindow: false })}
      >
        <X aria-hidden />
      </ChromeButton>
    ),
    [change],
  );

  return (
    <MeterShell
      label="AION 2 healing meter"
      resizeLabel="Resize HPS window width"
      placement={placement}
      width={own.width}
      onResize={(width) => changeAppearance({ width })}
      positionLocked={positionLocked}
      autoHide={autoHide}
    >
      <div
        data-dense-type=""
        className="min-h-0 overflow-y-auto overflow-x-hidden px-1 pt-0.5 pb-1 [scrollbar-width:thin]"
      >
        <div className="flex flex-col gap-1">
          <MeterHeader controls={title} chrome={close} />
          {party ? (
            <PartyMeter
              encounter={party}
              total={total}
              measure="healing"
              showHealth={false}
              barOpacity={appearance.barOpacity}
              display={display}
              onSelectActor={onSelectActor}
              deaths={deaths}
              lobbyScore={preferences.score === 'itemLevel' ? 'itemLevel' : 'combatPower'}
              ownName={meter.encounter?.ownName ?? null}
              ownFigures={live.figures}
              combatMs={live.partyCombatMs}
              combatTime={live.partyTime}
              frames={frames}
              target={target}
            />
          ) : (
            <p
              role="status"
              data-combat={fightActive(meter) ? 'active' : undefined}
              className="bv-plate flex h-5 items-center px-1.5 text-muted text-xs"
            >
              Waiting for party members
            </p>
          )}
        </div>
      </div>
    </MeterShell>
  );
}
