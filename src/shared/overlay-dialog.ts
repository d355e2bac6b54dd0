export const OVERLAY_DIALOG_TABS = [
  'fights',
  'guides',
  'pets',
  'account',
  'pvp',
  'debug',
  'settings',
  'start',
] as const;

export const OVERLAY_SETTINGS_CATEGORIES = [
  'meter',
  'buffs',
  'timers',
  'farming',
  'toolbar',
  'appearance',
  'shortcuts',
  'setup',
  'how-it-works',
  'changelog',
] as const;

export const COMBAT_ANALYSIS_TABS = [
  'overview',
  'skills',
  'hits',
  'timeline',
  'buffs',
  'healing',
  'taken',
  'deaths',
  'replay',
  'defense',
  'support',
  'pvp',
  'targets',
  'compare',
] as const;

export type OverlayDialogTab = (typeof OVERLAY_DIALOG_TABS)[number];
export type OverlaySettingsCategory = (typeof OVERLAY_SETTINGS_CATEGORIES)[number];
export type CombatAnalysisTab = (typeof COMBAT_ANALYSIS_TABS)[number];

/** The fight, and the part of it, that the dialog opens on. */
export interface CombatFocus {
  scope: 'own' | 'party';
  /** The key of a stored fight, or `live`. */
  sourceKey: string;
  startedAt: number;
  actorKey?: string;
  tab?: CombatAnalysisTab;
}

/** A place in the overlay's dialog. */
export interface OverlayDialogDestination {
  tab: OverlayDialogTab;
  combat?: CombatFocus;
  category?: OverlaySettingsCategory;
}

/** Every request has a number of its own, so that the page notices one for the same place. */
export type DialogRequest = OverlayDialogDestination & { sequence: number };

export const FIGHTS_DESTINATION: OverlayDialogDestination = { tab: 'fights' };
export const NO_DIALOG_REQUEST: DialogRequest = { ...FIGHTS_DESTINATION, sequence: 0 };
