import type { DesktopScreen } from '@/shared/feature-use';
import type { GameFeatures } from '@/shared/overlay/overlay';
import type { CharacterPage } from '../player/character-pages';

/**
 * The words for where the workspace can stand: places are the entries of the rail, sections the
 * tabs of a place, and pages open over a place.
 */

export const PLACE_TITLES = {
  home: 'Home',
  today: 'Today',
  activities: 'Activities',
  loot: 'Loot',
  guild: 'Guild',
  combat: 'Combat',
  market: 'Trade board',
  character: 'Character',
  notifications: 'Notifications',
  overlay: 'In-game overlay',
  account: 'Settings',
} as const;

export type Place = keyof typeof PLACE_TITLES;

export const PLACE_SECTIONS = {
  activities: [
    { value: 'upcoming', label: 'Upcoming' },
    { value: 'quests', label: 'Quests' },
    { value: 'history', label: 'History' },
    { value: 'time-off', label: 'Time off' },
  ],
  loot: [
    { value: 'current', label: 'Open' },
    { value: 'history', label: 'History' },
  ],
  guild: [
    { value: 'roster', label: 'Roster' },
    { value: 'rankings', label: 'Rankings' },
    { value: 'crafting', label: 'Crafting' },
    { value: 'groups', label: 'Groups' },
    { value: 'map', label: 'Map' },
    { value: 'applications', label: 'Applications' },
    { value: 'reports', label: 'Reports' },
  ],
  character: [
    { value: 'overview', label: 'Overview' },
    { value: 'details', label: 'Details' },
  ],
  account: [
    { value: 'app', label: 'App' },
    { value: 'addon', label: 'Addon' },
  ],
} as const;

export type SectionedPlace = keyof typeof PLACE_SECTIONS;
export type Sections = {
  [Name in SectionedPlace]: (typeof PLACE_SECTIONS)[Name][number]['value'];
};
export type SectionChoice = Partial<Sections>;

export const FIRST_SECTIONS: Readonly<Sections> = {
  activities: 'upcoming',
  loot: 'current',
  guild: 'roster',
  character: 'overview',
  account: 'app',
};

export type WorkspacePage =
  | { kind: 'armory'; character?: { name: string; serverId: number | null } }
  | { kind: 'leave-request' }
  | { kind: 'raid-report'; reportId: string }
  | { kind: 'character'; page: CharacterPage; metricId?: string };

export interface WorkspaceLocation {
  place: Place;
  /** Only the sections that the location itself names. */
  sections: SectionChoice;
  page: WorkspacePage | null;
}

export function isSectioned(place: Place): place is SectionedPlace {
  return Object.hasOwn(PLACE_SECTIONS, place);
}

/** Offered to every account, whatever its character plays. */
export const FOOT_PLACES: readonly Place[] = ['notifications', 'overlay', 'account'];

interface GamePlacesInput {
  features: Pick<GameFeatures, 'allowances' | 'damageMeter'>;
  guild: boolean;
  tradeBoard: boolean;
}

/** The places that a character is offered, in the order of the rail. */
export function gamePlaces({ features, guild, tradeBoard }: GamePlacesInput): Place[] {
  const offered: [Place, boolean][] = [
    ['home', true],
    ['today', features.allowances],
    ['activities', true],
    ['loot', true],
    ['guild', guild],
    ['combat', features.damageMeter],
    ['market', tradeBoard],
    ['character', true],
  ];
  return offered.filter(([, shown]) => shown).map(([place]) => place);
}

/** The names that visits are counted by, but for what is no page of the workspace. */
export type WorkspaceScreen = Exclude<DesktopScreen, 'new-character' | 'guides'>;

const ACTIVITY_SCREENS = {
  upcoming: 'activities',
  quests: 'quests',
  history: 'activity-history',
  'time-off': 'leave-of-absence',
} as const satisfies Record<Sections['activities'], WorkspaceScreen>;

/** The screen of a place: the name that its visits are counted under. */
export function placeScreen(place: Place, choice: SectionChoice): WorkspaceScreen {
  const sections = { ...FIRST_SECTIONS, ...choice };
  switch (place) {
    case 'activities':
      return ACTIVITY_SCREENS[sections.activities];
    case 'loot':
      return sections.loot === 'history' ? 'loot-history' : 'loot';
    case 'character':
      return sections.character === 'details' ? 'character:details' : 'character';
    case 'guild':
      return `guild:${sections.guild}`;
    case 'account':
      return sections.account === 'addon' ? 'addons' : 'account';
    default:
      return place;
  }
}

export function pageScreen(page: WorkspacePage): WorkspaceScreen {
  return page.kind === 'character' ? `character:${page.page}` : page.kind;
}

const CHARACTER_PAGE_TITLES: Record<CharacterPage, string> = {
  attendance: 'Attendance',
  rewards: 'Rewards',
  history: 'History',
  wishlist: 'Wishlist',
};

export function pageTitle(page: WorkspacePage): string {
  switch (page.kind) {
    case 'armory':
      return 'Link character';
    case 'leave-request':
      return 'Add time off';
    case 'raid-report':
      return 'Raid report';
    case 'character':
      return CHARACTER_PAGE_TITLES[page.page];
  }
}

/** What tells one open page from another. */
export function pageKey(page: WorkspacePage): string {
  return page.kind === 'raid-report' ? `raid-report:${page.reportId}` : pageScreen(page);
}
