import { Fragment, type ReactNode } from 'react';
import type { DropReview, LoggedPickup } from '../../backend/functions/raid-reports';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { lootRarityTextColor, ObservedRollSummary, wowQualityColorByRank } from './loot-visuals';
import type { ReviewedPickup } from './raid-loot-rows';
import { TIME_FORMAT } from './raid-report-format';

export function PickupName({ pickup, times }: { pickup: LoggedPickup; times: string }) {
  const { itemId, name, quality, quantity } = pickup;
  return (
    <span
      className="break-words font-semibold text-sm"
      style={{ color: lootRarityTextColor(wowQualityColorByRank(quality)) }}
    >
      {name ?? `Item ${itemId}`}
      {quantity > 1 && ` ${times}${quantity}`}
    </span>
  );
}

export function seenBy({ observedBy }: { observedBy: number }, recorderCount: number): string {
  return recorderCount > 1 ? ` · seen by ${observedBy} of ${recorderCount}` : '';
}

const LOOT_EVIDENCE_LABELS: Partial<Record<string, string>> = {
  conflicting_revision: 'Conflicting reservation revisions',
  wrong_reservation: 'Logged under a different raid reservation',
  revision_unavailable: 'Reservation revision unavailable',
  unknown_revision: 'No reservation revision recorded',
};

function evidenceOf(review: DropReview | undefined, { rollOutcome }: LoggedPickup): ReactNode[] {
  return [
    review?.unavailable
      ? LOOT_EVIDENCE_LABELS[review.unavailable]
      : review?.revision && `Revision ${review.revision}`,
    review?.verified === false && 'Unverified drop',
    rollOutcome && <ObservedRollSummary outcome={rollOutcome} />,
  ].filter(Boolean);
}

const CONFLICTS = ['conflicting_revision', 'wrong_reservation'];

type ObservedRaidLootProps = { entries: readonly ReviewedPickup[]; recorderCount: number };

/** What was picked up without becoming a result. */
export function ObservedRaidLoot({ entries, recorderCount }: ObservedRaidLootProps) {
  if (entries.length === 0) return null;
  return (
    <Section title="Observed loot">
      {entries.map(({ pickup, review }, index) => {
        const evidence = evidenceOf(review, pickup);
        return (
          <div key={index} className="flex items-start gap-3 px-3.5 py-2.5">
            <div className="min-w-0 flex-1">
              <PickupName pickup={pickup} times="×" />
              <p className="text-muted text-xs leading-5">
                Picked up by {pickup.recipient} · {TIME_FORMAT.format(pickup.at)}
                {seenBy(pickup, recorderCount)}
              </p>
              {evidence.length > 0 && (
                <p className="flex flex-wrap items-center gap-x-1.5 text-faint text-xs leading-5">
                  {evidence.map((part, place) => (
                    <Fragment key={place}>
                      {place > 0 && <span>·</span>}
                      {part}
                    </Fragment>
                  ))}
                </p>
              )}
            </div>
            {review?.unavailable && CONFLICTS.includes(review.unavailable) && (
              <StatusBadge tone="warning">Conflict</StatusBadge>
            )}
          </div>
        );
      })}
    </Section>
  );
}
