import type { GameFeatures } from '@/shared/overlay/overlay';
import { wowForeverAddon } from '../player/addon/game-addons';
import type { useGuildPermissions } from '../player/use-guild-permissions';
import {
  FOOT_PLACES,
  gamePlaces,
  PLACE_SECTIONS,
  type Place,
  placeScreen,
  type SectionedPlace,
  type Sections,
  type WorkspaceScreen,
} from './places';

/** Whom the workspace has something to offer. */
export interface Viewer {
  /** False for an account without a character. */
  hasCharacter: boolean;
  /** Null while the character's game isn't known. */
  gameSlug: string | null;
  inGuild: boolean;
  /** Of the character's game and of the one that runs. */
  features: GameFeatures;
  /** Of the character's game alone. */
  characterFeatures: GameFeatures;
  /** On this computer, whatever the character plays. */
  addonInstalled: boolean;
  can: ReturnType<typeof useGuildPermissions>['can'];
}

export interface SectionOption {
  value: Sections[SectionedPlace];
  label: string;
}

const playsWowForever = ({ gameSlug }: Viewer) => gameSlug === wowForeverAddon.id;
const hasSheet = (viewer: Viewer) => playsWowForever(viewer) && viewer.inGuild;

/** Who gets to see a section; one that isn't listed is for everybody. */
const SECTION_RULES: Partial<Record<WorkspaceScreen, (viewer: Viewer) => boolean>> = {
  'guild:rankings': playsWowForever,
  'guild:crafting': playsWowForever,
  'guild:groups': playsWowForever,
  'guild:map': playsWowForever,
  'guild:applications': ({ can }) =>
    can('view_applications', 'manage_applications', 'review_applications'),
  'guild:reports': ({ gameSlug, can }) =>
    gameSlug === 'rob-run' && can('view_activities', 'manage_activities'),
  'character:details': (viewer) => hasSheet(viewer) || viewer.characterFeatures.guides,
  addons: (viewer) => playsWowForever(viewer) || !viewer.hasCharacter || viewer.addonInstalled,
};

function sectionLabel(screen: WorkspaceScreen, label: string, viewer: Viewer) {
  if (screen === 'character:details') return hasSheet(viewer) ? 'Character sheet' : 'Armory';
  return screen === 'addons' ? `${wowForeverAddon.title} addon` : label;
}

/** The sections of a place that there are for this viewer. */
export function offeredSections(place: SectionedPlace, viewer: Viewer): SectionOption[] {
  const options: readonly SectionOption[] = PLACE_SECTIONS[place];
  return options.flatMap(({ value, label }) => {
    const screen = placeScreen(place, { [place]: value });
    const offered = SECTION_RULES[screen]?.(viewer) ?? true;
    return offered ? [{ value, label: sectionLabel(screen, label, viewer) }] : [];
  });
}

/** The places that there are for this viewer: those of the game, and those of every account. */
export function offeredPlaces({ hasCharacter, inGuild: guild, features, ...viewer }: Viewer) {
  const tradeBoard = viewer.gameSlug === wowForeverAddon.id;
  const game: Place[] = hasCharacter ? gamePlaces({ features, guild, tradeBoard }) : ['home'];
  return { game, foot: FOOT_PLACES };
}
