/*
 * Fills the inbox of one account with sample notifications. Activities ahead, open loot sessions
 * and fixed guild news are each turned into drafts without id or times. The drafts are then
 * shuffled, and only their new position decides the id, the age and whether they were read, so
 * kinds and guilds appear mixed while the times still run in order.
 */
import type { InboxNotification } from '@/shared/overlay/overlay-alerts';
import { type Activity, activities } from './activities';
import { type LootSession, lootSessions } from './loot';
import { defineTable } from './store';
import { HOUR, MINUTE } from './time';

interface Notification extends InboxNotification {
  accountId: string;
}

/**
 * Also decides whose activities are announced. Loot isn't filtered by it, so every guild with open
 * sessions needs an entry here.
 */
const SCOPES: Record<string, Notification['scope']> = {
  lanterns: { characterId: 'aion0', characterName: 'Miravel', guildName: 'Ashen Lanterns' },
  longway: { characterId: 'wow0', characterName: 'Mirawen', guildName: 'The Long Way Home' },
};

type Draft = Omit<Notification, 'id' | 'accountId' | 'createdAt' | 'readAt'>;

/**
 * The position after shuffling counts, and lower is newer, so the newest five are unread.
 */
const UNREAD = 5;

/** What a guild sends besides news of its activities and loot. */
function guildNews(guildId: string): Draft[] {
  const news = (category: string, kind: string, title: string, body: string, page: string) => ({
    category,
    kind,
    title,
    body,
    destination: { kind: 'guild_page', guildId, page },
    scope: SCOPES[guildId]!,
  });
  // Only this guild gets the crafting request, and its wish is an item of its own game.
  const crafts = guildId === 'longway';
  const wish = crafts ? 'Cinderglass Staff' : 'Ring of Borrowed Hours';
  return [
    ...(crafts
      ? [
          news(
            'guild',
            'crafting_request_created',
            'A guild member asks for a craft',
            'Open the crafting page to help.',
            'crafting',
          ),
        ]
      : []),
    news(
      'wishlist',
      'wishlist_approved',
      'A wish was approved',
      `An officer approved ${wish} for your wishlist.`,
      'wishlist',
    ),
    news(
      'guild',
      'announcement_posted',
      'New announcement: who brings what on siege evenings, and where we meet before the gates open',
      'Please read it before the weekend. It names the groups for both gates, the draughts that the guild hands out, and what to do when the first gate falls earlier than planned.',
      'announcements',
    ),
    news(
      'intelligence',
      'weekly_insights',
      'Your week in the guild',
      'You took part in more evenings than in the week before.',
      'insights',
    ),
  ];
}

function activityNews({ id, guildId, name }: Activity, index: number): Draft {
  // Indexes 3, 8, 13 and so on become check-ins: five among the 24 activities at most.
  const checkIn = index % 5 === 3;
  return {
    category: checkIn ? 'check_ins' : 'activities',
    kind: checkIn ? 'check_in_opening' : 'activity_created',
    title: checkIn ? 'Check-in opens soon' : 'New activity',
    body: name,
    destination: { kind: 'activity', activityId: id, guildId },
    scope: SCOPES[guildId]!,
  };
}

/**
 * The key that holds the session id changes with the kind: lootRollId for a roll, auctionId for an
 * auction.
 */
function lootNews({ id, guildId, kind, itemName }: LootSession): Draft {
  const roll = kind === 'roll';
  return {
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
  };
}

export const notifications = defineTable<Notification>('notifications', ({ now, random, rows }) => {
  const ahead = rows(activities).filter(
    ({ guildId, scheduledAt }) => guildId in SCOPES && scheduledAt > now,
  );
  const open = rows(lootSessions).filter(
    ({ opensAt, closesAt }) => opensAt <= now && closesAt > now,
  );
  const drafts: Draft[] = [
    ...ahead.slice(0, 24).map(activityNews),
    ...open.map(lootNews),
    ...['lanterns', 'longway'].flatMap(guildNews),
    {
      category: 'system',
      kind: 'sign_in',
      title: 'New sign-in',
      body: 'Brevane was signed in on a new computer.',
      destination: { kind: 'account' },
      scope: {},
    },
  ];
  return random.shuffled(drafts).map((draft, index) => {
    // The gaps widen with age: the first three are 60, 80 and 110 minutes old. The first read one,
    // at index 5, is 260 minutes old, so its reading an hour later still lies in the past.
    const createdAt = now - (index * (index + 3) + 12) * 5 * MINUTE;
    return {
      ...draft,
      id: `notice${index}`,
      accountId: 'mira',
      createdAt,
      readAt: index < UNREAD ? null : createdAt + HOUR,
    };
  });
});
