import { partyActivity, partyOnScreenNow } from '../activities/party-activity';
import { GuideOnGame } from '../guides/guide-on-game';
import { GuideStage } from '../guides/guide-stage';
import { useOverlayClock } from '../hud/overlay-clock';
import { useOverlayFlavor, useOverlaySession } from '../hud/overlay-session';
import {
  followOverlayStatus,
  PublishFollowedCharacter,
  useOverlayStatus,
} from '../hud/overlay-state';
import { usePartyClosed } from '../hud/party-choices';
import { followPointer } from '../hud/pointer-capture';
import { useOverlayScale, usePopupScale } from '../hud/use-overlay-appearance';
import { FollowedCharacterProvider, followedCharacter } from '../player/followed-character';
import { together } from '../ui/hooks/together';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { AlertStack } from './alerts/alert-stack';
import { followHiddenCubes } from './alerts/hidden-cube-alerts';
import { followInbox } from './alerts/inbox-alerts';
import { followEventTimers } from './alerts/timer-alerts';
import { PartyHud } from './panel/party-hud';
import {
  type OverlayDashboard,
  useFollowedCharacterId,
  useOverlayDashboard,
} from './use-overlay-dashboard';

/** What lies over the whole display: guides, alerts and the party. */
export function StageApp() {
  return useOverlayFlavor() === 'account' ? <AccountStage /> : null;
}

export function AccountStage() {
  const { connectedUserId } = useOverlaySession();
  useMountEffect(() => together([followOverlayStatus(), followPointer()]));
  return (
    <>
      <GuideStage />
      {connectedUserId && <SignedInOverlay accountId={connectedUserId} />}
    </>
  );
}

export function SignedInOverlay({ accountId }: { accountId: string }) {
  const { mode } = useOverlayStatus().settings;
  return (
    <>
      <FollowedCharacterPublisher />
      <Alerts />
      {mode !== 'off' && (
        <>
          <GuideOnGame accountId={accountId} />
          <ActiveOverlay />
        </>
      )}
    </>
  );
}

function FollowedCharacterPublisher() {
  const characterId = useFollowedCharacterId();
  return characterId && <PublishFollowedCharacter key={characterId} characterId={characterId} />;
}

/** Hears of alerts with the overlay off too: the system tells of them then. */
function Alerts() {
  useMountEffect(() => together([followInbox(), followEventTimers(), followHiddenCubes()]));
  return null;
}

export function ActiveOverlay() {
  const { showParty } = useOverlayStatus().settings;
  const { character, activities, ahead } = useOverlayDashboard();
  usePopupScale(useOverlayScale('alerts'));
  return (
    <FollowedCharacterProvider value={followedCharacter(character)}>
      {showParty && <ScreenParty activities={activities} />}
      <AlertStack activities={ahead} />
    </FollowedCharacterProvider>
  );
}

function ScreenParty({ activities }: Pick<OverlayDashboard, 'activities'>) {
  const now = useOverlayClock();
  const activity = partyActivity(activities, now);
  const closed = usePartyClosed(activity?.id ?? null);
  return activity && !closed && partyOnScreenNow(activity, now) && <PartyHud activity={activity} />;
}
