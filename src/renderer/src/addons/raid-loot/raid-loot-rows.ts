import {
  raidLogLocalName,
  raidLogNameKey,
  recipientKey,
} from '@/lib/raid-reservations/character-name';
import { MINUTE_MS } from '@/shared/clock';
import type {
  DropReview,
  ExistingAward,
  LoggedPickup,
  ObservedRollOutcome,
  RaidReportDetail,
  RaidReportMatch,
} from '../../backend/functions/raid-reports';

/** An award of the same item to the same player within this time is the same one. */
export const SAME_AWARD_WINDOW_MS = 900_000;

export const CLASSIFICATION_LABELS = {
  main_spec: 'Main spec',
  off_spec: 'Off spec',
  disenchant: 'Disenchant',
  other: 'Other',
} as const;

export type AwardClassification = keyof typeof CLASSIFICATION_LABELS;

export function isAwardClassification(value: string): value is AwardClassification {
  return Object.hasOwn(CLASSIFICATION_LABELS, value);
}

export interface AwardChoice {
  include: boolean;
  classification: AwardClassification;
}

function localKey(name: string, recorderRealm: string | null | undefined) {
  return raidLogNameKey(raidLogLocalName(name, recorderRealm));
}

/** What somebody got an item for, as far as the game's own rolls tell. */
export function rollClassification(
  outcome: ObservedRollOutcome | null,
  recipient: string,
  recorderRealm: string | null | undefined,
): AwardClassification | null {
  if (outcome?.source !== 'group') return null;
  const key = localKey(recipient, recorderRealm);
  const entry = outcome.entries.find(({ player }) => localKey(player, recorderRealm) === key);
  switch (entry?.kind) {
    case 'need':
      if (!outcome.exact) return null;
      return entry.offSpec ? 'off_spec' : 'main_spec';
    case 'disenchant':
      return 'disenchant';
    case 'greed':
    case 'transmog':
      return 'off_spec';
    default:
      return null;
  }
}

export interface ReviewedPickup {
  pickup: LoggedPickup;
  review: DropReview | undefined;
}

/** A pickup that can become a result of the raid's reservation. */
export interface LootRow extends ReviewedPickup {
  sourceId: string;
  revision: number | null;
  participantId: string | null;
  alreadyRecorded: boolean;
  reservedByRecipient: boolean;
  choice: AwardChoice;
  recordable: boolean;
  included: boolean;
}

/** The reservation that takes the results, in either of the forms that the backend gives. */
export function resultsReservation({
  managedLootReview,
  lootReview,
  reservation,
}: RaidReportMatch) {
  return managedLootReview ? null : (lootReview ?? reservation);
}

function participantsByName(members: RaidReportMatch['members'], realm: string | null | undefined) {
  const participants = new Map<string, string | null>();
  for (const { loggedName, reservationParticipantId: id } of members) {
    const key = localKey(loggedName, realm);
    const known = participants.get(key);
    // Nobody can tell two players apart whose names are the same.
    participants.set(key, known === undefined || known === id ? id : null);
  }
  return participants;
}

function isSameAward(award: ExistingAward, row: ExistingAward) {
  if (award.sourceId === row.sourceId) return true;
  return (
    award.itemId === row.itemId &&
    // Two who aren't known are not the same one.
    row.participantId !== null &&
    award.participantId === row.participantId &&
    (award.revision === null || award.revision === row.revision) &&
    Math.abs(award.awardedAt - row.awardedAt) <= SAME_AWARD_WINDOW_MS
  );
}

/** What was picked up in a raid: what belongs to its reservation, and everything else. */
export function raidLootRows(
  raid: RaidReportDetail,
  match: RaidReportMatch,
  choices: Readonly<Record<string, AwardChoice>>,
): { rows: LootRow[]; observed: ReviewedPickup[] } {
  const { managedLootReview, lootReview, reservation } = match;
  const target = resultsReservation(match);
  const reviews = new Map(
    (managedLootReview ?? lootReview)?.items.map((item) => [item.index, item]),
  );
  const realm = raid.recorders[0]?.realm;
  const participants = participantsByName(match.members, realm);
  const ordinals = new Map<string, number>();
  const rows: LootRow[] = [];
  const observed: ReviewedPickup[] = [];

  for (const pickup of raid.loot) {
    const review = reviews.get(pickup.index);
    const { itemId, recipient, at, reservedBy, rollOutcome } = pickup;
    const reserved = lootReview ? review?.verified : reservation?.verifiedItemIds.includes(itemId);
    if (!target || !reserved) {
      observed.push({ pickup, review });
      continue;
    }

    const minute = Math.floor(at / MINUTE_MS);
    const drop = `bv-raid-log:${target.sessionId}:${itemId}:${recipientKey(recipient)}:${minute}`;
    const ordinal = (ordinals.get(drop) ?? 0) + 1;
    ordinals.set(drop, ordinal);
    const sourceId = `${drop}:${ordinal}`;

    const revision = (lootReview ? review?.revision : reservation?.revision) ?? null;
    const recipientLocalKey = localKey(recipient, realm);
    const participantId = participants.get(recipientLocalKey) ?? null;
    const award = { sourceId, itemId, participantId, revision, awardedAt: at };
    const alreadyRecorded = target.existingAwards.some((existing) => isSameAward(existing, award));
    const reservedByRecipient = reservedBy.some(
      (name) => localKey(name, realm) === recipientLocalKey,
    );
    const choice = choices[sourceId] ?? {
      include: revision !== null && participantId !== null && !alreadyRecorded,
      classification:
        rollClassification(rollOutcome, recipient, realm) ??
        (reservedByRecipient ? 'main_spec' : 'other'),
    };
    const recordable =
      !alreadyRecorded &&
      revision !== null &&
      !review?.unavailable &&
      (participantId !== null || choice.classification === 'disenchant');
    rows.push({
      pickup,
      review,
      sourceId,
      revision,
      participantId,
      alreadyRecorded,
      reservedByRecipient,
      choice,
      recordable,
      included: recordable && choice.include,
    });
  }
  return { rows, observed };
}
