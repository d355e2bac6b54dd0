/*
 * Sets up the reserves of one guild's raids and, for a raid that is under way, the loot being
 * handed out. Reserves are built from activities and sign-ups; the dropped copies belong to the
 * first managed session, and awards are made from the copies already settled. A copy, its award
 * and the award's source share one id, which ties a result to its drop. Without a raid under way
 * there are neither copies nor awards.
 */
import { activities, signUps } from './activities';
import { characters, WOW_REALM } from './characters';
import { memberships } from './guilds';
import { itemPicture } from './item-pictures';
import { namedItem, type Rarity } from './names';
import { defineTable, type Entry } from './store';
import { HOUR, MINUTE } from './time';

/** The soft reserves of a raid. */
export interface RaidReservation extends Entry {
  activityId: string;
  guildId: string;
  title: string;
  status: 'open' | 'locked' | 'completed' | 'cancelled';
  archived: boolean;
  revision: number;
  /** Names the raid in the game: 32 hexadecimal digits. */
  raidToken: string;
  /** Whether its loot is decided in the app; then an officer is in control, or nobody. */
  managed: boolean;
  /**
   * In the start data a character is in control only while the raid is under way.
   */
  control: { characterId: string | null; epoch: number };
  participants: { id: string; characterId: string; itemIds: number[] }[];
  hardReserves: { itemId: number; recipient: string }[];
  guests: { slotId: string; updatedAt: number; name: string; realm: string }[];
}

export type RollPhase = 'hard_reserve' | 'soft_reserve' | 'main_spec' | 'off_spec';

/** A dropped copy of an item in a managed raid. */
export interface RaidLootCopy extends Entry {
  sessionId: string;
  version: number;
  revision: number;
  attempt: number;
  itemId: number;
  rollPhase: RollPhase;
  phase: 'active' | 'recipient_selected' | 'no_winner' | 'settled' | 'closed' | 'cancelled';
  /** Who got it, or is to get it. */
  recipient: { participantId: string; name: string; realm: string | null } | null;
}

/** A result of a raid's loot. */
export interface RaidAward extends Entry {
  sessionId: string;
  revision: number;
  /** Whoever reports a result names it, so that it counts once. */
  sourceId: string;
  itemId: number;
  participantId: string | null;
  recipientName: string;
  awardedAt: number;
  classification: string;
}

const QUALITY_COLORS: Partial<Record<Rarity, string>> = {
  uncommon: '#1eff00',
  rare: '#0070dd',
  epic: '#a335ee',
};

/**
 * Returns the display fields of an item, or an empty object if the list doesn't hold it, so a
 * caller that spreads the result simply gets no such fields. Rarities without a colour of their
 * own are shown in white.
 */
export function lootItem(
  itemId: number,
  items: readonly { id: number; name: string; rarity: Rarity }[],
) {
  const item = items.find(({ id }) => id === itemId);
  return item
    ? {
        itemName: item.name,
        itemIcon: itemPicture(item),
        itemRarityColor: QUALITY_COLORS[item.rarity] ?? '#ffffff',
      }
    : {};
}

/**
 * Participants pick from this list by position and wrap around at its end, so changing its order
 * or length changes who reserves what.
 */
const RESERVED_ITEMS = [
  'Signet of the Sunken Court',
  'Lanternkeeper Blade',
  "Oathbinder's Bulwark",
  'Hood of the Long Winter',
  'Cinderglass Staff',
  'Mooncrag Longbow',
].map((name) => namedItem(name).id);

/** The same text for the same raid at every start. */
function tokenOf(place: number) {
  // Two hexadecimal digits repeated 16 times give the 32 that are needed: place 0 becomes 01 and
  // place 9 becomes 0a. From place 255 on the number takes three digits and the text would be too
  // long; at most five raids are passed in.
  return (place + 1).toString(16).padStart(2, '0').repeat(16);
}

export const raidReservations = defineTable<RaidReservation>(
  'raidReservations',
  ({ now, rows }) => {
    // The five latest raids that begin no later than 30 hours from now, latest first. Others rely
    // on this order to find the most recent completed one. Filtering has already made a new array,
    // so sorting in place doesn't disturb the activities.
    const raids = rows(activities)
      .filter(
        (row) => row.guildId === 'longway' && row.type === 'raid' && row.status !== 'cancelled',
      )
      .filter(({ scheduledAt }) => scheduledAt < now + 30 * HOUR)
      .sort((one, other) => other.scheduledAt - one.scheduledAt)
      .slice(0, 5);
    // All members of the guild, in the order of their table. The second of them takes control of a
    // raid under way, so at least two are needed then.
    const officers = rows(memberships).filter(({ guildId }) => guildId === 'longway');
    return raids.map((activity, place): RaidReservation => {
      const over = activity.status === 'completed';
      // Its time has come but it isn't marked completed. Only such a raid is managed, has somebody
      // in control and has a guest.
      const running = !over && activity.scheduledAt <= now;
      const coming = rows(signUps).filter(({ activityId, status }) => {
        return activityId === activity.id && ['signed_up', 'attended', 'late'].includes(status);
      });
      const sessionId = `reserves${place}`;
      // Each participant reserves two different items, since the second lies 1 to 4 places after
      // the first in a list of six. Participant 0 takes items 0 and 1; participant 3 takes 3 and 3
      // + 1 + 3 = 7, which wraps around to 1. So several people want the same item. Raids still to
      // come are locked as well, not open.
      return {
        id: sessionId,
        activityId: activity.id,
        guildId: activity.guildId,
        title: `${activity.name} reserves`,
        status: over ? 'completed' : 'locked',
        archived: false,
        revision: 3,
        raidToken: tokenOf(place),
        managed: running,
        control: { characterId: running ? officers[1]!.characterId : null, epoch: 1 },
        participants: coming.map(({ characterId }, index) => ({
          id: `${sessionId}p${index}`,
          characterId,
          // Somebody reserves each of them, and many reserve the same.
          itemIds: [index, index + 1 + (index % 4)].map(
            (item) => RESERVED_ITEMS[item % RESERVED_ITEMS.length]!,
          ),
        })),
        hardReserves: [
          { itemId: namedItem("Quartermaster's Satchel").id, recipient: 'Guild bank' },
        ],
        guests: running
          ? [{ slotId: 'guest1', updatedAt: now - HOUR, name: 'Halcyon', realm: WOW_REALM }]
          : [],
      };
    });
  },
);

export const raidLootCopies = defineTable<RaidLootCopy>('raidLootCopies', ({ rows }) => {
  const session = rows(raidReservations).find(({ managed }) => managed);
  if (!session) return [];
  // The second participant stands for the winner. If there is none, or the character is missing,
  // the recipient is null and the copies below keep their phase without one.
  const winner = session.participants[1];
  const named = winner && rows(characters).find(({ id }) => id === winner.characterId);
  const recipient =
    winner && named ? { participantId: winner.id, name: named.name, realm: WOW_REALM } : null;
  // Examples of different stages of handing out loot. Where nothing is said, a copy is active, on
  // its first attempt, at the session's revision and without a recipient. The settled one carries
  // the revision before, 3 - 1 = 2.
  const starts: (Partial<RaidLootCopy> & { name: string; rollPhase: RollPhase })[] = [
    { name: 'Signet of the Sunken Court', rollPhase: 'soft_reserve' },
    { name: 'Boots of the Patient Hunter', rollPhase: 'main_spec' },
    { name: 'Hood of the Long Winter', rollPhase: 'soft_reserve', phase: 'no_winner' },
    {
      name: 'Lanternkeeper Blade',
      rollPhase: 'soft_reserve',
      phase: 'recipient_selected',
      recipient,
    },
    {
      name: 'Mooncrag Longbow',
      rollPhase: 'off_spec',
      attempt: 3,
      phase: 'settled',
      revision: session.revision - 1,
      recipient,
    },
    { name: 'Cinderglass Staff', rollPhase: 'main_spec', phase: 'closed' },
  ];
  // The name only serves to look up the item and is taken off before the spread, so it doesn't end
  // up in the row. The position fills the first and last digit of the id, which keeps it unique
  // and, with single digits, in the shape of a UUID.
  return starts.map(
    ({ name, ...copy }, index): RaidLootCopy => ({
      id: `${index + 1}e7c41d8-5a1e-4c0b-8d5e-3b9f60a2c71${index}`,
      sessionId: session.id,
      version: 1,
      revision: session.revision,
      attempt: 1,
      itemId: namedItem(name).id,
      phase: 'active',
      recipient: null,
      ...copy,
    }),
  );
});

export const raidAwards = defineTable<RaidAward>('raidAwards', ({ rows }) => {
  // Copies in other phases have no result yet, even if a recipient is already selected.
  const delivered = rows(raidLootCopies).filter(({ phase }) => phase === 'settled');
  return delivered.flatMap((copy) => {
    const session = rows(raidReservations).find(({ id }) => id === copy.sessionId)!;
    const activity = rows(activities).find(({ id }) => id === session.activityId)!;
    const awardedAt = activity.scheduledAt + 10 * MINUTE;
    // A settled copy without a recipient gives no award.
    return copy.recipient ? [{ id: copy.id, ...deliveryOf(copy, awardedAt) }] : [];
  });
});

/** A delivered copy as a result. */
export function deliveryOf(copy: RaidLootCopy, awardedAt: number): Omit<RaidAward, 'id'> {
  // Four roll phases become two classes: only an off_spec roll stays off_spec, while hard
  // reserves, soft reserves and main_spec rolls all count as main_spec. Without a recipient the
  // participant is null.
  return {
    sessionId: copy.sessionId,
    revision: copy.revision,
    sourceId: copy.id,
    itemId: copy.itemId,
    participantId: copy.recipient?.participantId ?? null,
    recipientName: copy.recipient?.name ?? '',
    awardedAt,
    classification: copy.rollPhase === 'off_spec' ? 'off_spec' : 'main_spec',
  };
}

/** Decisions and takeovers that were carried out, so that a repetition changes nothing. */
export const lootOperations = defineTable<Entry>('lootOperations');
