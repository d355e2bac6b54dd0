import { activities } from './activities';
import { lootSessions } from './loot';
import { defineTable, type Entry } from './store';
import { HOUR } from './time';

export interface Notification extends Entry {
  accountId: string;
  category: string;
  kind: string;
  title: string;
  body: string;
  createdAt: number;
  readAt: number | null;
  destination: {
    kind: string;
    activityId?: string;
    auctionId?: string;
    lootRollId?: string;
    guildId?: string;
    page?: string;
  };
  scope: { characterId?: string; characterName?: string; guildName?: string };
}

const SCOPES: Record<string, Notification['scope']> = {
  lanterns: { characterId: 'aion0', characterName: 'Miravel', guildName: 'Ashen Lanterns' },
  longway: { characterId: 'wow0', characterName: 'Mirawen', guildName: 'The Long Way Home' },
};

export const notifications = defineTable<Notification>('notifications', ({ now, rows }) => {
  const drafts: Omit<Notification, 'id' | 'accountId' | 'createdAt' | 'readAt'>[] = [];
  for (const { id, guildId, name } of rows(activities)
    .filter(({ scheduledAt }) => scheduledAt > now)
    .slice(0, 14)) {
    drafts.push({
      category: 'activities',
      kind: 'activity_created',
      title: 'New activity',
      body: name,
      destination: { kind: 'activity', activityId: id, guildId },
      scope: SCOPES[guildId]!,
    });
  }
  for (const { id, guildId, kind, itemName, closesAt } of rows(lootSessions)) {
    if (closesAt < now) continue;
    const roll = kind === 'roll';
    drafts.push({
      category: 'loot',
      kind: roll ? 'loot_roll_opened' : 'auction_opened',
      title: roll ? 'A loot roll is open' : 'An auction is open',
      body: itemName,
      destination: {
        kind: roll ? 'loot_roll' : 'auction',
        [roll ? 'lootRollId' : 'auctionId']: id,
        guildId,
      },
      scope: SCOPES[guildId]!,
    });
  }
  for (const guildId of ['lanterns', 'longway']) {
    drafts.push({
      category: 'guild',
      kind: 'crafting_request_created',
      title: 'A guild member asks for a craft',
      body: 'Open the crafting page to help.',
      destination: { kind: 'guild_page', guildId, page: 'crafting' },
      scope: SCOPES[guildId]!,
    });
  }
  return drafts.map((draft, index) => ({
    ...draft,
    id: `notice${index}`,
    accountId: 'mira',
    createdAt: now - (index * 5 + 1) * HOUR,
    readAt: index < 4 ? null : now - index * HOUR,
  }));
});
