import { byKind, maybe, named, oneOf, type Read, record, text, undefinedOr } from './readers';

const place = record({});

/** A place in the main window that the overlay leads to. */
export const appDestination = byKind({
  character: place,
  notifications: place,
  'overlay-settings': place,
  addons: place,
  account: place,
  'crafting-requests': record({ guildId: text }),
  activity: record({ activityId: text }),
  loot: record({ lootKind: oneOf('auction', 'roll'), id: text, guildId: undefinedOr(text) }),
});
export type AppDestination = Read<typeof appDestination>;
export const validDestination = maybe(named('destination', appDestination));

/** Where the main process can ask the main window to go. */
export type Destination = AppDestination | { kind: 'trade-board'; code: string };
