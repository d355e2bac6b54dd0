/** A place in the main window that something outside it leads to. */
export type AppDestination =
  | { kind: 'character' | 'notifications' | 'overlay-settings' | 'addons' | 'account' }
  | { kind: 'crafting-requests'; guildId: string }
  | { kind: 'activity'; activityId: string }
  | { kind: 'loot'; lootKind: 'auction' | 'roll'; id: string };
