import {
  made,
  matching,
  maybe,
  named,
  oneOf,
  only,
  type Read,
  type Reader,
  record,
  undefinedOr,
} from '../readers';
import { isRecord, isTime } from '../value-rules';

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

/** The input's own fields: what its prototype says was never sent. */
const ownFields = made(only(isRecord), (input) => ({ __proto__: null, ...input }));

/** The fight, and the part of it, that the dialog opens on. */
const focus = made(
  ownFields,
  record({
    scope: oneOf('own', 'party'),
    /** The key of a stored fight, or `live`. */
    sourceKey: matching(/^(?:live|[\da-f]{64})$/),
    startedAt: only(isTime),
    actorKey: undefinedOr(matching(/^[\w-]{1,80}$/)),
    tab: undefinedOr(oneOf(...COMBAT_ANALYSIS_TABS)),
  }),
);
export type CombatFocus = Read<typeof focus>;
export const combatFocus = maybe(named('combat focus', focus));

/** A place in the overlay's dialog. */
export interface OverlayDialogDestination {
  tab: OverlayDialogTab;
  combat?: CombatFocus;
  category?: OverlaySettingsCategory;
}

/** Every request has a number of its own, so that the page notices one for the same place. */
export type DialogRequest = OverlayDialogDestination & { sequence: number };

export const FIGHTS_DESTINATION: OverlayDialogDestination = { tab: 'fights' };
export const GETTING_STARTED_DESTINATION: OverlayDialogDestination = { tab: 'start' };
export const NO_DIALOG_REQUEST: DialogRequest = { ...FIGHTS_DESTINATION, sequence: 0 };

/** Whether a place is of no use before somebody has signed in. */
export function dialogNeedsAccount({ tab }: OverlayDialogDestination): boolean {
  return tab !== 'settings';
}

interface TabInputs {
  signedIn: boolean;
  /** The account is connected to the backend, which keeps fights and guides. */
  backups: boolean;
  pvp?: boolean;
  /** What there is for the game at hand. */
  games?: { combat?: boolean; pets?: boolean; guides?: boolean };
}

/** The tabs that the dialog may show. */
export function dialogTabs({ signedIn, backups, pvp = false, games = {} }: TabInputs) {
  const { combat = true, pets = true, guides = true } = games;
  const shown: Record<OverlayDialogTab, boolean> = {
    fights: signedIn && combat,
    guides: signedIn && backups && guides,
    pets: signedIn && pets,
    account: signedIn && backups && combat,
    pvp: signedIn && pvp && combat,
    debug: signedIn,
    settings: true,
    start: signedIn,
  };
  return OVERLAY_DIALOG_TABS.filter((tab) => shown[tab]);
}

/** Whether the capture of fights has to be set up on this PC, and still needs the player for it. */
export type CaptureSetup = 'absent' | 'listed' | 'attention';

interface CategoryInputs {
  meter: boolean;
  toolbar: boolean;
  timers?: boolean;
  farming?: boolean;
  setup?: CaptureSetup;
}

export function settingsCategories({
  meter,
  toolbar,
  timers = true,
  farming = false,
  setup = 'absent',
}: CategoryInputs): OverlaySettingsCategory[] {
  const listed: Record<OverlaySettingsCategory, boolean> = {
    meter,
    buffs: meter,
    timers: toolbar && timers,
    farming: toolbar && farming,
    toolbar,
    appearance: true,
    shortcuts: true,
    setup: setup !== 'absent',
    'how-it-works': meter || setup !== 'absent',
    changelog: true,
  };
  const categories = OVERLAY_SETTINGS_CATEGORIES.filter((category) => listed[category]);
  if (setup !== 'attention') return categories;
  return ['setup', ...categories.filter((category) => category !== 'setup')];
}

/** The tab itself while it may be shown, or else the first one that may. */
export function shownDialogTab(
  chosen: OverlayDialogTab,
  tabs: readonly OverlayDialogTab[],
): OverlayDialogTab {
  return tabs.includes(chosen) ? chosen : (tabs[0] ?? 'settings');
}

export function shownSettingsCategory(
  chosen: OverlaySettingsCategory | undefined,
  categories: readonly OverlaySettingsCategory[],
): OverlaySettingsCategory {
  if (chosen && categories.includes(chosen)) return chosen;
  return categories[0] ?? 'appearance';
}

const tabOf = record({ tab: oneOf(...OVERLAY_DIALOG_TABS) });
const combatOf = record({ combat: undefinedOr(focus) });
const categoryOf = record({ category: undefinedOr(oneOf(...OVERLAY_SETTINGS_CATEGORIES)) });

export const dialogDestination: Reader<OverlayDialogDestination> = made(ownFields, (input, at) => {
  const { tab } = tabOf(input, at);
  if (tab === 'fights' || tab === 'account') return { tab, ...combatOf(input, at) };
  return tab === 'settings' ? { tab, ...categoryOf(input, at) } : { tab };
});
export const validDialogDestination = maybe(named('dialog destination', dialogDestination));
