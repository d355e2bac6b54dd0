/*
 * Reads sign-ups, awards and loot copies from the tables to tell who may take part in a raid's
 * rolls, and packs the active rolls into text for the game. Whether a copy's phase is restricted
 * decides both the ending of its line and whether a list of names goes with it. Those names come
 * from reserves that no award has met yet, so an export made before an award is out of date after
 * it.
 */
import type { QueryContext } from './define';
import { signUps, takesPlace } from './world/activities';
import { characters, WOW_REALM } from './world/characters';
import {
  type RaidLootCopy,
  type RaidReservation,
  raidAwards,
  raidLootCopies,
} from './world/raid-reservations';

/** Who reserved the item of a copy and hasn't received it yet. */
export function reserveHolders(
  ctx: QueryContext,
  { id: sessionId, participants }: RaidReservation,
  { itemId }: RaidLootCopy,
) {
  return participants
    .filter(({ id: participantId, itemIds }) => {
      // An award counts for the item and not for one copy: with two copies of an item, a holder
      // who got the first is no longer listed for the second.
      const fulfilled = ctx.table(raidAwards).find({ sessionId, itemId, participantId });
      return itemIds.includes(itemId) && !fulfilled;
    })
    .map(({ id, characterId }) => ({
      participantId: id,
      name: ctx.table(characters).get(characterId)!.name,
      realm: WOW_REALM,
    }));
}

/** Everyone in the raid, for a roll that is open to all. */
export function raiders(ctx: QueryContext, { activityId, guests }: RaidReservation) {
  const members = ctx
    .table(signUps)
    .where((row) => row.activityId === activityId && takesPlace(row))
    .map(({ characterId }) => ({
      recipient: { kind: 'character' as const, characterId },
      name: ctx.table(characters).get(characterId)!.name,
      realm: WOW_REALM,
    }));
  return [
    ...members,
    ...guests.map(({ slotId, updatedAt, name, realm }) => ({
      recipient: { kind: 'guest' as const, guestSlotId: slotId, guestUpdatedAt: updatedAt },
      name,
      realm,
    })),
  ];
}

/** A roll for reserves is open only to those who hold one. */
export function isRestricted({ rollPhase }: RaidLootCopy): boolean {
  return rollPhase === 'soft_reserve' || rollPhase === 'hard_reserve';
}

/** What the game has to know to run a raid's rolls. */
export function managedLootExport(ctx: QueryContext, session: RaidReservation) {
  const { id: sessionId, control, raidToken, participants } = session;
  const rolling = ctx.table(raidLootCopies).where({ sessionId, phase: 'active' });
  const lines = rolling.map((copy) => {
    const { id, revision, version, itemId, rollPhase, attempt } = copy;
    const state = [raidToken, id, revision, control.epoch, version, itemId, rollPhase, attempt];
    // The fields carry no names, so their order is the format. `restricted` goes last and leaves
    // the ten before it in place.
    const line = ['BVLC1', id, ...state, ...(isRestricted(copy) ? ['restricted'] : [])].join(';');
    return { copy, line };
  });
  // An open roll gets no entry, while a restricted one without holders gets an empty list. The
  // whole line is the key, so it has to equal the one in `contexts` to the letter.
  const restricted = lines.filter(({ copy }) => isRestricted(copy));
  return {
    controller: ctx.table(characters).get(control.characterId)?.name ?? '',
    contexts: lines.map(({ line }) => line),
    eligiblePlayers: Object.fromEntries(
      restricted.map(({ copy, line }) => [
        line,
        reserveHolders(ctx, session, copy).map(({ name }) => name),
      ]),
    ),
    restrictedItems: [...new Set(participants.flatMap(({ itemIds }) => itemIds))],
  };
}
