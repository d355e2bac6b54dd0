import { defineTable, type Entry } from './store';

/**
 * Guilds of the game's realm that nobody of this world is in. Their names are in the game, so a
 * player can be seen in them: each takes newcomers in a way of its own.
 */
export interface Neighbour extends Entry {
  name: string;
  admission: 'apply' | 'closed' | 'full';
}

export const neighbours = defineTable<Neighbour>('neighbours', () => [
  { id: 'copperkettle', name: 'Copper Kettle Society', admission: 'apply' },
  { id: 'ninthbell', name: 'The Ninth Bell', admission: 'closed' },
  { id: 'halfwaylamp', name: 'Halfway Lamp', admission: 'full' },
]);

/** An account's application to a neighbour, written on the web app's page. */
export interface NeighbourApplication extends Entry {
  accountId: string;
  guildId: string;
}

export const neighbourApplications = defineTable<NeighbourApplication>('neighbourApplications');
