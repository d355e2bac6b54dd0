export const CHARACTER_PAGES = ['attendance', 'rewards', 'history', 'wishlist'] as const;
export type CharacterPage = (typeof CHARACTER_PAGES)[number];
