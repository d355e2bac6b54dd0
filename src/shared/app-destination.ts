import { isRecord } from './value-rules';

/** A place in the main window that the overlay leads to. */
export type AppDestination =
  | { kind: 'character' | 'notifications' | 'overlay-settings' | 'addons' | 'account' }
  | { kind: 'crafting-requests'; guildId: string }
  | { kind: 'activity'; activityId: string }
  | { kind: 'loot'; lootKind: 'auction' | 'roll'; id: string };

/** Where the main process can ask the main window to go. */
export type Destination = AppDestination | { kind: 'trade-board'; code: string };

export function validDestination(input: unknown): AppDestination | null {
  if (!isRecord(input)) return null;
  const { kind, guildId, activityId, lootKind, id } = input;
  switch (kind) {
    case 'character':
    case 'notifications':
    case 'overlay-settings':
    case 'addons':
    case 'account':
      return { kind };
    case 'crafting-requests':
      return typeof guildId === 'string' ? { kind, guildId } : null;
    case 'activity':
      return typeof activityId === 'string' ? { kind, activityId } : null;
    case 'loot':
      if (lootKind !== 'auction' && lootKind !== 'roll') return null;
      return typeof id === 'string' ? { kind, lootKind, id } : null;
    default:
      return null;
  }
}
