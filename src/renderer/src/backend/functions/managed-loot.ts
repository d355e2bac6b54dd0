import {
  either,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

/** The loot of a raid that is decided in the app, drop by drop. */

const rollPhase = oneOf('hard_reserve', 'soft_reserve', 'main_spec', 'off_spec');
/** For whom a managed roll is. */
export type RollPhase = Read<typeof rollPhase>;

const participantId = maybe(text);

const outcome = either(
  either(
    record({ phase: oneOf('active') }),
    record({
      phase: oneOf('unsettled'),
      kind: oneOf('recipient_selected', 'no_winner'),
      participantId,
    }),
  ),
  either(
    record({ phase: oneOf('settled'), participantId }),
    record({ phase: oneOf('terminal'), disposition: or(text, ''), participantId }),
  ),
);
export type LootOutcome = Read<typeof outcome>;

/** One dropped copy of an item, and what was decided about it. */
const copy = record({
  copyId: text,
  revision: number,
  version: number,
  itemId: number,
  rollPhase,
  attempt: number,
  /** Only some may roll, whom the game knows from its reservation file. */
  requiresStagedEligibility: flag,
  itemName: maybeWords,
  itemIcon: maybeWords,
  itemRarityColor: maybeWords,
  recipient: maybe(record({ name: text, realm: maybeWords })),
  outcome,
});
export type LootCopy = Read<typeof copy>;

const decisions = record({
  page: list(copy),
  isDone: flag,
  continueCursor: maybe(text),
  /** The officer who decides, and for how many takeovers. */
  control: maybe(record({ characterId: text, epoch: number })),
  proposalRaidToken: maybeWords,
  revision: maybe(number),
  canReverseDelivery: flag,
});

const openRollRecipient = either(
  record({ kind: oneOf('character'), characterId: text }),
  record({ kind: oneOf('guest'), guestSlotId: text, guestUpdatedAt: number }),
);

const somebody = { name: text, realm: maybeWords };

/** Somebody who may receive a copy: by a reserve, or by having been there. */
const recipient = either(
  record({ ...somebody, participantId: text }),
  record({ ...somebody, recipient: openRollRecipient }),
);
export type EligibleRecipient = Read<typeof recipient>;

const control = record({
  isCurrentCharacter: flag,
  /** Some officer has it. */
  assigned: flag,
  characterName: maybeWords,
  canTakeControl: flag,
  epoch: number,
});
export type LootControl = Read<typeof control>;

const reservation = record({
  id: text,
  status: oneOf('open', 'locked', 'completed', 'cancelled'),
  archived: flag,
  /** Its loot is decided in the app. */
  managed: flag,
  revision: or(number, 0),
  control: maybe(control),
});
export type Reservation = Read<typeof reservation>;

const preflight = record({
  activityName: or(text, 'this raid'),
  characterName: or(text, 'your character'),
  canManageLootHistory: flag,
  canManageActivities: flag,
  reservation: maybe(reservation),
});
export type Preflight = Read<typeof preflight>;

type Officer = { guildId: string; characterId: string };

/** The state of a copy that a decision is made about. The backend refuses it for any other. */
export type LootScope = Officer & {
  sessionId: string;
  copyId: string;
  expectedVersion: number;
  expectedEpoch: number;
};

export type DecisionCommand =
  | { kind: 'selectRecipient'; participantId: string }
  | { kind: 'confirmOpenRollRecipient'; recipient: Read<typeof openRollRecipient> }
  | { kind: 'noWinner' }
  | { kind: 'close'; disposition: 'no_recipient' }
  | { kind: 'reroll'; rollPhase: RollPhase }
  | { kind: 'deliver' }
  | { kind: 'reverseDelivery'; reason: string };

export const managedLoot = {
  preflight: question<Officer & { activityId: string }>(
    'raidReservations/managedLoot:officerPreflight',
  ).answers(preflight),

  decisions: question<
    Officer & { sessionId: string; paginationOpts: { cursor: string | null; numItems: number } }
  >('raidReservations/managedLoot:decisions').answers(
    made(decisions, ({ page: copies, isDone, continueCursor, ...answer }) => ({
      ...answer,
      copies,
      next: isDone ? null : continueCursor,
    })),
  ),

  /** Those with a reserve. */
  reservedRecipients: question<LootScope>(
    'raidReservations/managedLoot:reservedRollRecipients',
  ).answers(list(recipient)),

  openRecipients: question<LootScope>('raidReservations/managedLoot:openRollRecipients').answers(
    list(recipient),
  ),

  decide: order<LootScope & { revision: number; operationId: string; command: DecisionCommand }>(
    'raidReservations/managedLoot:decide',
  ).knownBy('operationId'),

  takeControl: order<
    Officer & {
      sessionId: string;
      expectedEpoch: number;
      operationId: string;
      command: { kind: 'handoff' };
    }
  >('raidReservations/managedLoot:takeControl').knownBy('operationId'),
};
