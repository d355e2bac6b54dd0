import { CDN_ORIGIN } from '@/shared/build-settings';

/** A folder of the web app; a page that isn't served by it finds nothing there. */
export const GAME_ART_ROOT = '/home/img/game-worlds';

type BySlug = Readonly<Partial<Record<string, string>>>;

export const gameArtFileBySlug: BySlug = {
  kathana: 'kathana.webp',
  'aion-2': 'aion-2.webp',
  'albion-online': 'albion-online.webp',
  'archeage-classic': 'archeage-classic.webp',
  'black-desert-online': 'black-desert-online.webp',
  'blue-protocol': 'blue-protocol.webp',
  'everquest-2': 'everquest-2.webp',
  'lineage-2': 'lineage-2.webp',
  'pax-dei': 'pax-dei.webp',
  'ragnarok-online': 'ragnarok-online.webp',
  'ragnarok-the-new-world': 'ragnarok-online.webp',
  'rob-run': 'rob-run.webp',
  'silkroad-online': 'silkroad-online.webp',
  'star-citizen': 'star-citizen.webp',
  'sword-of-justice': 'sword-of-justice.webp',
  'the-quinfall': 'the-quinfall.webp',
  'throne-and-liberty': 'throne-and-liberty.webp',
  vampir: 'vampir.webp',
  warborne: 'warborne.webp',
  'where-winds-meet': 'where-winds-meet.webp',
  'world-of-warcraft': 'world-of-warcraft.webp',
  'world-of-warcraft-classic': 'wow-classic.webp',
  'wow-classic': 'wow-classic.webp',
};

export const gameIconBySlug: BySlug = {
  'aion-2': `${CDN_ORIGIN}/Brevane/aion-2/brand/official-icon-v1.webp`,
  'throne-and-liberty': `${CDN_ORIGIN}/Brevane/throne-and-liberty/brand/official-icon-v1.webp`,
  'wow-forever': `${CDN_ORIGIN}/Brevane/world-of-warcraft-forever/brand/official-icon-v1.webp`,
  'world-of-warcraft-classic': `${CDN_ORIGIN}/Brevane/world-of-warcraft-classic/brand/official-logo-v1.webp`,
  'wow-classic': `${CDN_ORIGIN}/Brevane/world-of-warcraft-classic/brand/official-logo-v1.webp`,
};

const WOW_FOREVER_ART = `${CDN_ORIGIN}/Brevane/world-of-warcraft-forever/tools/official-masthead-v1.jpg`;

interface PicturedGame {
  slug: string;
  image?: string | null;
}

export function gameArt(slug: string): string | null {
  if (slug === 'wow-forever') return WOW_FOREVER_ART;
  const file = gameArtFileBySlug[slug];
  return file ? `${GAME_ART_ROOT}/${file}` : null;
}

export function gameImage({ slug, image }: PicturedGame): string | null {
  return image || gameArt(slug);
}

export function gameIcon(game: PicturedGame): string | null {
  return gameIconBySlug[game.slug] ?? gameImage(game);
}
