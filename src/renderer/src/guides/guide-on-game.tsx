import { useGameFeatures } from '../hud/overlay-state';
import { FollowedPath } from './followed-path';
import { useFollowedSessionId, useGuideOverlaySettings } from './guide-overlay-settings';
import { useAutomaticPath } from './use-automatic-path';

/** Draws the guide that the account follows over the game, when it is wanted. */
export function GuideOnGame({ accountId }: { accountId: string }) {
  useAutomaticPath(accountId);
  const { shown } = useGuideOverlaySettings(accountId).settings;
  const sessionId = useFollowedSessionId(accountId);
  const { guides } = useGameFeatures();
  if (!shown || sessionId === null || !guides) return null;
  return <FollowedPath key={sessionId} accountId={accountId} sessionId={sessionId} />;
}
