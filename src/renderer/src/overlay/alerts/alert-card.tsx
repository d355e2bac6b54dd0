import { backendNow } from '@/shared/clock';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import { type DashboardActivity, needsResponse, statusLabel } from '../../player/dashboard-utils';
import { ResponseButtons, TimerAlertActions, useResponse } from './alert-actions';
import { AlertCardFrame, useAlertOutcome } from './alert-card-frame';
import { lootTarget } from './alert-loot';
import { AuctionCard, RollCard } from './alert-loot-cards';
import { hiddenCubeKey } from './hidden-cube-key';

interface AlertCardProps {
  alert: OverlayAlert;
  /** The activity that the alert is about, if it is one of the followed character's. */
  activity: DashboardActivity | null;
}

/** A notification, with what the player can do about it. */
export function AlertCard({ alert, activity }: AlertCardProps) {
  const loot = lootTarget(alert);
  if (!loot) return <ActivityCard alert={alert} activity={activity} />;
  const Card = loot.kind === 'auction' ? AuctionCard : RollCard;
  return <Card alert={alert} target={loot} />;
}

function ActivityCard({ alert, activity }: AlertCardProps) {
  const { done, finish } = useAlertOutcome(alert);
  const response = useResponse(activity?.id ?? alert.id);
  // The backend shows the answer before it has told that it was saved.
  const answerable = activity && (response.busy || needsResponse(activity, backendNow()));
  // Who signs up for a full activity has no place in it.
  const waits = activity?.myStatus === 'waitlisted';
  return (
    <AlertCardFrame
      alert={alert}
      actionable={answerable === true}
      done={done && waits ? statusLabel('waitlisted') : done}
      busy={response.busy}
      failure={response.failure}
    >
      {answerable && <ResponseButtons activity={activity} response={response} onDone={finish} />}
    </AlertCardFrame>
  );
}

export function TimerAlertCard({ alert }: { alert: OverlayAlert }) {
  const { done, finish } = useAlertOutcome(alert);
  return (
    <AlertCardFrame alert={alert} actionable done={done}>
      <TimerAlertActions onDone={finish} />
    </AlertCardFrame>
  );
}

export function HiddenCubeAlertCard({ alert }: { alert: OverlayAlert }) {
  return <AlertCardFrame alert={alert} actionable={false} picture={hiddenCubeKey} />;
}
