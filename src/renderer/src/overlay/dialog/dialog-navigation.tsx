import {
  BarChart3,
  Bell,
  BookOpen,
  Bug,
  Cloud,
  Coins,
  History,
  Hourglass,
  Info,
  Keyboard,
  type LucideIcon,
  Newspaper,
  Palette,
  PanelLeft,
  PawPrint,
  Route,
  Swords,
  Wrench,
} from 'lucide-react';
import type {
  OverlayDialogDestination,
  OverlayDialogTab,
  OverlaySettingsCategory,
} from '@/shared/overlay/overlay-dialog';

/** Names one place of the dialog: a tab, or a category of the settings. */
export type DialogNavigationId = Exclude<OverlayDialogTab, 'settings'> | OverlaySettingsCategory;

interface DialogNavigationItem {
  label: string;
  description: string;
  icon: LucideIcon;
}

export interface DialogNavigationGroup {
  label: string;
  destinations: OverlayDialogDestination[];
}

export const DIALOG_NAVIGATION_ITEMS: Readonly<Record<DialogNavigationId, DialogNavigationItem>> = {
  pvp: {
    label: 'PvP sessions',
    description: 'Your live PvP session, saved sessions and guild sharing',
    icon: Swords,
  },
  pets: {
    label: 'Pet hunting',
    description: 'Live soul collection and farming locations',
    icon: PawPrint,
  },
  start: {
    label: 'Getting started',
    description: 'What the toolbar, the meter and each setting do',
    icon: Route,
  },
  guides: {
    label: 'Daevanion',
    description: 'Build paths, progress and guidance settings',
    icon: BookOpen,
  },
  fights: {
    label: 'Fight history',
    description: 'Live combat and fights saved on this PC',
    icon: History,
  },
  account: {
    label: 'Account backups',
    description: 'Fights backed up privately to your account',
    icon: Cloud,
  },
  meter: {
    label: 'Damage meter',
    description: 'Meter display, appearance and behavior',
    icon: BarChart3,
  },
  buffs: {
    label: 'Buffs & cooldowns',
    description: 'Your buffs, debuffs and skill cooldowns over the game',
    icon: Hourglass,
  },
  timers: {
    label: 'Timers',
    description: 'AION 2 event timers and alerts on the toolbar',
    icon: Bell,
  },
  farming: {
    label: 'Farming',
    description: "The Farming window's look and when it hides",
    icon: Coins,
  },
  toolbar: {
    label: 'Toolbar',
    description: 'Toolbar appearance and docked widgets',
    icon: PanelLeft,
  },
  appearance: {
    label: 'Appearance',
    description: 'Sizes, text, colors and motion',
    icon: Palette,
  },
  shortcuts: {
    label: 'Shortcuts',
    description: 'Overlay keyboard shortcuts',
    icon: Keyboard,
  },
  setup: {
    label: 'Setup',
    description: 'Tracking requirements and capture setup',
    icon: Wrench,
  },
  'how-it-works': {
    label: 'How it works',
    description: 'What the meter reads, what it sends and who it builds on',
    icon: Info,
  },
  debug: {
    label: 'Debug',
    description: 'Report a bug, save game evidence and inspect diagnostics',
    icon: Bug,
  },
  changelog: {
    label: 'Changelog',
    description: 'What changed in each version',
    icon: Newspaper,
  },
};

export function dialogNavigationId({
  tab,
  category,
}: OverlayDialogDestination): DialogNavigationId {
  return tab === 'settings' ? (category ?? 'appearance') : tab;
}

interface NavigationInputs {
  tabs: readonly OverlayDialogTab[];
  categories: readonly OverlaySettingsCategory[];
  /** The set-up then comes first, and only there. */
  setupAttention: boolean;
}

/** The dialog's places as the sidebar lists them. */
export function dialogNavigation({
  tabs,
  categories,
  setupAttention,
}: NavigationInputs): DialogNavigationGroup[] {
  const tabsOf = (...wanted: OverlayDialogTab[]): OverlayDialogDestination[] =>
    wanted.filter((tab) => tabs.includes(tab)).map((tab) => ({ tab }));
  const settingsOf = (...wanted: OverlaySettingsCategory[]): OverlayDialogDestination[] =>
    tabs.includes('settings')
      ? wanted
          .filter((category) => categories.includes(category))
          .map((category) => ({ tab: 'settings', category }))
      : [];

  const overlays = settingsOf('meter', 'buffs', 'timers', 'farming', 'toolbar');
  overlays.splice(1, 0, ...tabsOf('guides'));
  const groups: DialogNavigationGroup[] = [
    { label: 'Needs attention', destinations: setupAttention ? settingsOf('setup') : [] },
    { label: 'Start here', destinations: tabsOf('start') },
    { label: 'Combat', destinations: tabsOf('fights', 'account', 'pvp') },
    { label: 'Collection', destinations: tabsOf('pets') },
    { label: 'Overlays', destinations: overlays },
    { label: 'Preferences', destinations: settingsOf('appearance', 'shortcuts') },
    {
      label: 'Support',
      destinations: [
        ...(setupAttention ? [] : settingsOf('setup')),
        ...settingsOf('how-it-works'),
        ...tabsOf('debug'),
        ...settingsOf('changelog'),
      ],
    },
  ];
  return groups.filter(({ destinations }) => destinations.length > 0);
}
