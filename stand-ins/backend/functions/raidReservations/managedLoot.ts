/*
 * Serves officers who hand out a raid's loot copy by copy, and keeps two of them from deciding
 * over each other. Queries report who is in control, how each copy stands and who may receive it.
 * The mutations are a handoff, which raises the session's control epoch, and a decision, which
 * moves one copy between phases and raises its version. A caller sends back the epoch and version
 * it last saw, and a mismatch ends in a conflict. Each mutation also carries an operation id that
 * is stored, so a repeated request changes nothing more.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../../access';
import {
  type MutationContext,
  mutation,
  pageArgs,
  type QueryContext,
  query,
  refuse,
} from '../../define';
import { isRestricted, raiders, reserveHolders } from '../../managed-loot';
import { activities } from '../../world/activities';
import { characters, WOW_REALM } from '../../world/characters';
import { WOW_ITEMS } from '../../world/names';
import {
  deliveryOf,
  lootItem,
  lootOperations,
  type RaidLootCopy,
  raidAwards,
  raidLootCopies,
  raidReservations,
} from '../../world/raid-reservations';

const officer = { guildId: z.string(), characterId: z.string() };
/**
 * The argument shape shared by calls about one copy. The two expected numbers are what the caller
 * last read, and copyInScope compares them with the stored ones.
 */
const scope = {
  ...officer,
  sessionId: z.string(),
  copyId: z.string(),
  expectedVersion: z.number().int(),
  expectedEpoch: z.number().int(),
};

function managedSession(ctx: QueryContext, guildId: string, sessionId: string) {
  const session = ctx.table(raidReservations).get(sessionId);
  // A session that is absent, belongs to another guild or isn't managed gives the same refusal, so
  // the caller can't tell these cases apart.
  if (session?.guildId !== guildId || !session.managed) {
    refuse('NOT_FOUND', "This raid's loot isn't managed.");
  }
  return session;
}

export const officerPreflight = query({
  args: { ...officer, activityId: z.string() },
  handler(ctx, { guildId, characterId, activityId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const rights = permissionsOf(ctx, viewer);
    const canManageActivities = rights.includes('manage_activities');
    const canManageLootHistory = rights.includes('manage_loot');
    const session = ctx.table(raidReservations).find({ guildId, activityId });
    // Either right is enough to see the reservation; a member with neither gets null for it, just
    // as when the activity has no session.
    const concerned = canManageActivities || canManageLootHistory;
    // Without a session or control the holder falls back to null and the epoch to 0, so the answer
    // below needs no further checks.
    const { characterId: holder = null, epoch = 0 } = session?.control ?? {};
    return {
      activityName: ctx.table(activities).get(activityId)?.name ?? '',
      characterName: ctx.table(characters).get(characterId)!.name,
      canManageLootHistory,
      canManageActivities,
      reservation:
        session && concerned
          ? {
              id: session.id,
              status: session.status,
              archived: session.archived,
              managed: session.managed,
              revision: session.revision,
              ...(session.managed && {
                control: {
                  isCurrentCharacter: holder === characterId,
                  assigned: holder !== null,
                  characterName: ctx.table(characters).get(holder)?.name,
                  canTakeControl: canManageActivities && holder !== characterId,
                  epoch,
                },
              }),
            }
          : null,
    };
  },
});

/** Notes an operation; false when it was carried out before. */
function isNew(ctx: MutationContext, id: string) {
  // The id is the row's key, so one lookup tells whether the operation ran before. Call this once
  // per request: a second call with the same id returns false.
  if (ctx.table(lootOperations).get(id)) return false;
  ctx.table(lootOperations).insert({ id });
  return true;
}

export const takeControl = mutation({
  args: {
    ...officer,
    sessionId: z.string(),
    expectedEpoch: z.number().int(),
    operationId: z.uuidv4(),
    command: z.strictObject({ kind: z.literal('handoff') }),
  },
  handler(ctx, { guildId, characterId, sessionId, expectedEpoch, operationId }) {
    member(ctx, guildId, 'manage_activities', characterId);
    const { control } = managedSession(ctx, guildId, sessionId);
    // A repeat returns quietly here, ahead of the epoch check. The first run has already raised
    // the epoch, so a resent request would otherwise be refused as a conflict.
    if (!isNew(ctx, operationId)) return;
    if (control.epoch !== expectedEpoch) refuse('CONFLICT', 'Another officer has just taken over.');
    // With the epoch at 4, an officer who sends 4 takes over and leaves it at 5. Another who also
    // read 4 is then refused and has to look again.
    const next = { characterId, epoch: control.epoch + 1 };
    ctx.table(raidReservations).update(sessionId, { control: next });
  },
});

function shownOutcome({ phase, recipient }: RaidLootCopy) {
  // Stays null or undefined when there is no recipient, and spreading that adds no key, so
  // participantId appears just where someone was chosen.
  const named = recipient && { participantId: recipient.participantId };
  switch (phase) {
    case 'active':
      return { phase };
    case 'recipient_selected':
    case 'no_winner':
      return { phase: 'unsettled', kind: phase, ...named };
    case 'settled':
      return { phase, ...named };
    // The remaining phases end here. Closed, for one, is shown as terminal with no_recipient,
    // while cancelled keeps its own disposition.
    default:
      return {
        phase: 'terminal',
        disposition: phase === 'cancelled' ? 'cancelled' : 'no_recipient',
      };
  }
}

export const decisions = query({
  args: { ...officer, sessionId: z.string(), paginationOpts: pageArgs },
  handler(ctx, { guildId, characterId, sessionId, paginationOpts }) {
    const rights = permissionsOf(ctx, member(ctx, guildId, undefined, characterId));
    const { control, raidToken, revision } = managedSession(ctx, guildId, sessionId);
    const copies = ctx.table(raidLootCopies).where({ sessionId });
    // The mapping turns each stored copy into its public form. Version and revision go along
    // because decide demands both back.
    const page = ctx.page(copies, paginationOpts, (copy) => ({
      copyId: copy.id,
      version: copy.version,
      revision: copy.revision,
      attempt: copy.attempt,
      itemId: copy.itemId,
      ...lootItem(copy.itemId, WOW_ITEMS),
      rollPhase: copy.rollPhase,
      requiresStagedEligibility: isRestricted(copy),
      ...(copy.recipient && {
        recipient: { name: copy.recipient.name, realm: copy.recipient.realm ?? undefined },
      }),
      outcome: shownOutcome(copy),
    }));
    // The control entry is left out while no character holds it, since spreading a falsy value
    // adds nothing.
    return {
      ...page,
      ...(control.characterId && { control }),
      proposalRaidToken: raidToken,
      revision,
      canReverseDelivery: rights.includes('manage_loot'),
    };
  },
});

type Scope = z.output<z.ZodObject<typeof scope>>;

/**
 * Checks membership first, then the session, then the copy, and refuses at the first that fails.
 * It asks for no particular right, so callers that need one must check it themselves.
 */
function copyInScope(ctx: QueryContext, { guildId, characterId, sessionId, copyId, ...at }: Scope) {
  member(ctx, guildId, undefined, characterId);
  const session = managedSession(ctx, guildId, sessionId);
  const copy = ctx.table(raidLootCopies).get(copyId);
  // Comparing the session id covers a missing copy as well as one from another session.
  if (copy?.sessionId !== sessionId) refuse('NOT_FOUND', 'This drop no longer exists.');
  // The version guards against a change to this copy, the epoch against a handoff of the whole
  // session. Either one being stale is enough to refuse.
  if (copy.version !== at.expectedVersion || session.control.epoch !== at.expectedEpoch) {
    refuse('CONFLICT', 'This drop has changed. Look at it again.');
  }
  return { session, copy };
}

export const reservedRollRecipients = query({
  args: scope,
  handler(ctx, args) {
    const { session, copy } = copyInScope(ctx, args);
    return reserveHolders(ctx, session, copy);
  },
});

export const openRollRecipients = query({
  args: scope,
  handler: (ctx, args) => raiders(ctx, copyInScope(ctx, args).session),
});

/**
 * The kind decides which keys are allowed, and the strict objects reject extra ones. A guest is
 * told by slot and update time together, so both have to match a raider later.
 */
const recipient = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('character'), characterId: z.string() }),
  z.strictObject({
    kind: z.literal('guest'),
    guestSlotId: z.string(),
    guestUpdatedAt: z.number(),
  }),
]);

const command = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('selectRecipient'), participantId: z.string() }),
  z.strictObject({ kind: z.literal('confirmOpenRollRecipient'), recipient }),
  z.strictObject({ kind: z.literal('noWinner') }),
  z.strictObject({ kind: z.literal('close'), disposition: z.literal('no_recipient') }),
  z.strictObject({
    kind: z.literal('reroll'),
    rollPhase: z.enum(['hard_reserve', 'soft_reserve', 'main_spec', 'off_spec']),
  }),
  z.strictObject({ kind: z.literal('deliver') }),
  z.strictObject({
    kind: z.literal('reverseDelivery'),
    reason: z.string().trim().min(1).max(500),
  }),
]);

/** The phases in which a copy takes a command. */
const TAKEN_IN: Record<z.output<typeof command>['kind'], readonly RaidLootCopy['phase'][]> = {
  selectRecipient: ['active'],
  confirmOpenRollRecipient: ['active'],
  noWinner: ['active'],
  close: ['active', 'recipient_selected', 'no_winner'],
  reroll: ['active', 'recipient_selected', 'no_winner'],
  deliver: ['recipient_selected'],
  reverseDelivery: ['settled'],
};

/**
 * Compares the JSON text, so the order of keys counts, and a key set to undefined equals a missing
 * one.
 */
const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

export const decide = mutation({
  args: { ...scope, revision: z.number().int(), operationId: z.uuidv4(), command },
  handler(ctx, { revision, operationId, command: asked, ...args }) {
    // This has to come before the version check: the first run raised the version, so a repeat
    // would otherwise end in a conflict instead of passing quietly.
    if (!isNew(ctx, operationId)) return;
    const { session, copy } = copyInScope(ctx, args);
    const viewer = member(ctx, args.guildId, undefined, args.characterId);
    // The reserves' revision is checked apart from the version, so a decision based on an older
    // list of reserves is refused.
    if (copy.revision !== revision) refuse('CONFLICT', 'The reserves have changed since.');
    // Reversing a delivery is exempt from holding control; the manage_loot check below still
    // applies to it.
    if (asked.kind !== 'reverseDelivery' && session.control.characterId !== args.characterId) {
      refuse('FORBIDDEN', 'Another officer is in control of this loot.');
    }
    const recordsDelivery = asked.kind === 'deliver' || asked.kind === 'reverseDelivery';
    if (recordsDelivery && !permissionsOf(ctx, viewer).includes('manage_loot')) {
      refuse('FORBIDDEN', 'You need Manage Loot permission to record delivery.');
    }
    // Stops steps out of order: deliver needs a selected recipient, for example, so an active or
    // settled copy refuses it.
    if (!TAKEN_IN[asked.kind].includes(copy.phase)) {
      refuse('CONFLICT', 'This drop was decided already.');
    }

    // Returns the fields to change for the command. The delivery cases also write to the awards
    // table on the way, so it must run once per decision.
    function changed(): Partial<RaidLootCopy> {
      switch (asked.kind) {
        case 'selectRecipient': {
          // The holders are worked out anew, so the id sent by the caller counts only if that
          // player holds a reserve now.
          const chosen = reserveHolders(ctx, session, copy).find(
            ({ participantId }) => participantId === asked.participantId,
          );
          if (!chosen) refuse('BAD_REQUEST', 'This player has no reserve for it.');
          return { phase: 'recipient_selected', recipient: chosen };
        }
        case 'confirmOpenRollRecipient': {
          const chosen = raiders(ctx, session).find((raider) => {
            return same(raider.recipient, asked.recipient);
          });
          if (!chosen) refuse('BAD_REQUEST', "This player isn't in the raid.");
          const { name, realm = WOW_REALM } = chosen;
          // A guest has no character id, so the name stands in as the participant id.
          const participant =
            asked.recipient.kind === 'character' ? asked.recipient.characterId : name;
          return {
            phase: 'recipient_selected',
            recipient: { participantId: participant, name, realm },
          };
        }
        case 'noWinner':
          return { phase: 'no_winner' };
        case 'close':
          return { phase: 'closed', recipient: null };
        case 'reroll':
          // Starts over with nobody chosen: a copy on attempt 1 goes to attempt 2 in the requested
          // roll phase and is active again.
          return {
            phase: 'active',
            recipient: null,
            rollPhase: asked.rollPhase,
            attempt: copy.attempt + 1,
          };
        case 'deliver':
          ctx.table(raidAwards).insert(deliveryOf(copy, ctx.now));
          return { phase: 'settled' };
        case 'reverseDelivery': {
          // The award is looked up by the copy's id, and having none is no error. The copy returns
          // to recipient_selected with its recipient kept, from where it can be delivered again,
          // rerolled or closed.
          const delivered = ctx.table(raidAwards).find({ sourceId: copy.id });
          if (delivered) ctx.table(raidAwards).remove(delivered.id);
          return { phase: 'recipient_selected' };
        }
      }
    }
    // Each decision raises the version by one. After a change from 7 to 8, a request that still
    // expects 7 is refused.
    ctx.table(raidLootCopies).update(copy.id, { ...changed(), version: copy.version + 1 });
  },
});
