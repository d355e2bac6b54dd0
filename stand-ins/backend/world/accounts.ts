import { AION_PLAYERS } from './players';
import { defineTable, type Entry } from './store';

export interface Account extends Entry {
  name: string;
  email: string;
  image: string | null;
  role: 'user' | 'admin';
  /** The character that the app acts for. */
  followedCharacterId: string | null;
}

/**
 * Who may be chosen on the sign-in page: an officer, a member and someone without a character, and
 * again an officer and a member, who play VUD ODO.
 */
export const SIGN_IN_ACCOUNTS = ['mira', 'tamsin', 'newcomer', 'vesna', 'orrin'] as const;

/** The account of the player at a place in the lists of players. */
export function playerAccount(place: number): string {
  if (place === 0) return 'mira';
  return AION_PLAYERS[place] === 'Tamsin' ? 'tamsin' : `player${place}`;
}

export const accounts = defineTable<Account>('accounts', () => [
  ...AION_PLAYERS.map((name, place): Account => {
    const id = playerAccount(place);
    return {
      id,
      name: id === 'mira' ? 'Mira' : name,
      email: `${id}@example.com`,
      image: null,
      role: 'user',
      followedCharacterId: `aion${place}`,
    };
  }),
  {
    id: 'newcomer',
    name: 'Robin',
    email: 'newcomer@example.com',
    image: null,
    role: 'user',
    followedCharacterId: null,
  },
  ...['Vesna', 'Orrin'].map((name): Account => {
    const id = name.toLowerCase();
    return {
      id,
      name,
      email: `${id}@example.com`,
      image: null,
      role: 'user',
      followedCharacterId: `rob-${id}`,
    };
  }),
]);

export interface Preferences extends Entry {
  publishBossFights: boolean;
}

/** Preferences by account id. An account that never chose has no row. */
export const preferences = defineTable<Preferences>('preferences', () => [
  { id: 'mira', publishBossFights: true },
]);
