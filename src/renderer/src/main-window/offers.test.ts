import { expect, test } from 'vitest';
import type { GuildPermissionKey } from '@/lib/permissions';
import { appGameFeatures, characterGameFeatures } from '@/shared/game-features';
import { offeredPlaces, offeredSections, type Viewer } from './offers';

interface Player {
  slug?: string | null;
  guild?: boolean;
  runs?: string;
  rights?: GuildPermissionKey[];
}

function viewer({ slug = null, guild = true, runs, rights = [] }: Player): Viewer {
  return {
    hasCharacter: true,
    gameSlug: slug,
    inGuild: guild,
    features: appGameFeatures(slug, runs ?? null),
    characterFeatures: characterGameFeatures(slug),
    addonInstalled: false,
    can: (...keys) => keys.some((key) => rights.includes(key)),
  };
}

const labels = (place: Parameters<typeof offeredSections>[0], player: Player) =>
  offeredSections(place, viewer(player))
    .map(({ label }) => label)
    .join(', ');

test.each<[string, Player, string]>([
  ['an unknown game', {}, 'home today activities loot guild combat character'],
  ['Aion 2', { slug: 'aion-2', guild: false }, 'home today activities loot combat character'],
  ['WoW Forever', { slug: 'wow-forever' }, 'home activities loot guild market character'],
  [
    'WoW Forever while Aion 2 runs',
    { slug: 'wow-forever', runs: 'aion2' },
    'home today activities loot guild combat market character',
  ],
])('places of %s', (_name, player, places) => {
  expect(offeredPlaces(viewer(player)).game.join(' ')).toBe(places);
});

test('without a character there is only the home and what every account has', () => {
  const newcomer = { ...viewer({}), hasCharacter: false };
  expect(offeredPlaces(newcomer)).toEqual({
    game: ['home'],
    foot: ['notifications', 'overlay', 'account'],
  });
});

test.each<[Parameters<typeof offeredSections>[0], Player, string]>([
  ['guild', { slug: 'rob-run' }, 'Roster'],
  ['guild', { slug: 'rob-run', rights: ['view_activities'] }, 'Roster, Reports'],
  ['guild', { slug: 'aion-2', rights: ['review_applications'] }, 'Roster, Applications'],
  ['guild', { slug: 'wow-forever' }, 'Roster, Rankings, Crafting, Groups, Map'],
  ['character', { slug: 'aion-2' }, 'Overview, Armory'],
  ['character', { slug: 'wow-forever' }, 'Overview, Character sheet'],
  ['character', { slug: 'wow-forever', guild: false }, 'Overview'],
  ['account', { slug: 'aion-2' }, 'App'],
  ['account', { slug: 'wow-forever' }, 'App, WoW Forever addon'],
])('sections of %s for %j', (place, player, sections) => {
  expect(labels(place, player)).toBe(sections);
});
