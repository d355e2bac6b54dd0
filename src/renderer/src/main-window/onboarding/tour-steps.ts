interface TourHotkey {
  label: string;
  keys: readonly string[];
}

export interface TourStep {
  id: string;
  /** The `data-tour` value of the element that the step points at. */
  anchor: string | null;
  title: string;
  body: string;
  hotkeys?: TourHotkey[];
}

interface TourOptions {
  /** The damage meter works here, for this character's game. */
  damageHud: boolean;
  /** The names on each shortcut's keys; none where there is no such shortcut. */
  appHotkey: readonly string[];
  panelHotkey: readonly string[];
  meterHotkey: readonly string[];
}

const RAIL_STEPS: TourStep[] = [
  {
    id: 'home',
    anchor: 'home',
    title: 'Home',
    body: "What needs your answer, what's next, and how you're doing.",
  },
  {
    id: 'activities',
    anchor: 'activities',
    title: 'Activities',
    body: "Sign up, go tentative, or decline, and see the party you're in.",
  },
  {
    id: 'loot',
    anchor: 'loot',
    title: 'Loot',
    body: 'Open auctions and rolls. Bid or roll right from here.',
  },
  {
    id: 'character',
    anchor: 'character',
    title: 'Character',
    body: 'Your attendance, rewards, wishlist, and loot history.',
  },
  {
    id: 'notifications',
    anchor: 'notifications',
    title: 'Notifications',
    body: 'Alerts land here, and as desktop notifications when the app is in the background.',
  },
  {
    id: 'character-switcher',
    anchor: 'character-switcher',
    title: 'Your characters',
    body: "Switch character here. The rail under it changes to what that character's game offers.",
  },
  {
    id: 'settings',
    anchor: 'account',
    title: 'Settings',
    body: 'Your account, app updates, and this tour whenever you want it again.',
  },
];

const OVERLAY = {
  title: 'Your in-game overlay',
  body: 'Alerts show over the game while you play, so you can answer without leaving it. Set it up from In-game overlay at the foot of the rail.',
};

const OVERLAY_WITH_METER = {
  title: 'Your in-game overlay and damage HUD',
  body: 'The damage HUD and your alerts are not in this window. They appear over AION 2 on their own once the game is running, and a Getting started page opens there the first time. Their settings are under In-game overlay at the foot of the rail.',
};

export function tourSteps({
  damageHud,
  appHotkey,
  panelHotkey,
  meterHotkey,
}: TourOptions): TourStep[] {
  const hotkeys = [
    { label: 'Overlay panel', keys: panelHotkey },
    { label: 'Damage HUD', keys: damageHud ? meterHotkey : [] },
    { label: 'Show or hide Brevane', keys: appHotkey },
  ];
  return [
    ...RAIL_STEPS,
    {
      id: 'overlay',
      anchor: null,
      ...(damageHud ? OVERLAY_WITH_METER : OVERLAY),
      hotkeys: hotkeys.filter(({ keys }) => keys.length > 0),
    },
  ];
}
