import { hudStepsAside } from '@/main/overlay/input/overlay-topmost';
import { OVERLAY_WINDOWS, type OverlayWindow } from '@/shared/channels/channel';
import { gameFeatures, type OverlayWidget } from '@/shared/overlay/overlay';
import { toolGameNamed } from '@/shared/overlay/overlay-tools';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import type { Facts } from './facts';

export interface Plan {
  /** The windows that may show. */
  allowed: readonly OverlayWindow[];
  /** Those of them that have something to show. */
  shown: readonly OverlayWindow[];
  /** Who gets the keyboard now. Whoever has it already keeps it. */
  keyboard: OverlayWidget | null;
}

export function meterWanted({ meterEnabled, game }: Facts): boolean {
  return meterEnabled && gameFeatures(game?.id ?? null).damageMeter;
}

/** A toolbar inside the game shows with its panel alone, so it can't hold the meter otherwise. */
export function meterDetached({ toolbarInGame, panelAsked, panelOpen }: Facts): boolean {
  return toolbarInGame && !panelAsked && !panelOpen;
}

export const meterInToolbar = (facts: Facts) => facts.meterDocked && !meterDetached(facts);

/** Who always wants the overlay has it over any program while there is no game to keep to. */
const stepsAside = ({ front, settings, game }: Facts) =>
  (game !== null || settings.mode !== 'always') &&
  hudStepsAside(front.kind, settings.onlyAboveGame);

export function overlayVisible(facts: Facts): boolean {
  if (facts.panelAsked) return true;
  // Alerts are moved from the main window, which is in front then.
  if (!facts.alertsArranging && (facts.startingUp || stepsAside(facts))) return false;
  const wanted = facts.game !== null || facts.settings.mode === 'always';
  return meterWanted(facts) || (wanted && facts.user !== null);
}

function toolbarAllowed(facts: Facts) {
  if (!facts.toolbarInGame) return overlayVisible(facts);
  if (facts.settings.mode === 'off' || !facts.inGamePanel?.focused) return false;
  return facts.panelAsked || facts.panelOpen;
}

/** Whether the tool belongs to the game that is played, or that was chosen while none is. */
export function toolFits({ game, toolsGame, toolPath }: Facts): boolean {
  const slug = game ? toolGameNamed(game.label)?.slug : toolsGame;
  return toolPath !== null && toolPath.split('/')[2] === slug;
}

function toolAllowed(facts: Facts) {
  if (facts.settings.mode === 'off' || facts.user === null) return false;
  return facts.toolOpen && toolFits(facts) && !stepsAside(facts);
}

/** The guide that its author looks at over the desktop; a game has the stage for itself. */
export const shownPreview = ({ guidePreview, game }: Facts) => (game ? null : guidePreview);

/** What belongs on screen, and who gets the keyboard. Nothing else decides about either. */
export function screenPlan(facts: Facts): Plan {
  const overGame = !facts.startingUp && !stepsAside(facts);
  const meter = overGame && meterWanted(facts);
  const stack = (group: TimerGroup) => meter && facts.timerWindows.includes(group);
  const preview = shownPreview(facts)?.visible === true;
  const may: Record<OverlayWindow, boolean> = {
    stage: preview || overlayVisible(facts),
    toolbar: toolbarAllowed(facts),
    meter: meter && !meterInToolbar(facts),
    hps: meter && facts.healingWindow,
    buffs: stack('buffs'),
    debuffs: stack('debuffs'),
    cooldowns: stack('cooldowns'),
    farming: overGame && facts.farmingOpen,
    fights: facts.dialogOpen,
    tools: toolAllowed(facts),
  };
  const allowed = OVERLAY_WINDOWS.filter((name) => may[name]);
  const shown = allowed.filter((name) =>
    name === 'stage' ? preview || facts.stageContent : facts.drawn.includes(name),
  );
  const { asked } = facts;
  return { allowed, shown, keyboard: asked && shown.includes(asked) ? asked : null };
}
