import { useEffect } from 'react';
import { useGameFeatures, useOverlayViewport } from '../hud/overlay-state';
import { FollowedPath } from './followed-path';
import {
  tellGameDisplay,
  useFollowedSessionId,
  useGuideOverlaySettings,
} from './guide-overlay-settings';
import { useAutomaticPath } from './use-automatic-path';

/** Draws the guide that the account follows over the game, when it is wanted. */
export function GuideOnGame({ accountId }: { accountId: string }) {
  useAutomaticPath(accountId);
  const viewport = useOverlayViewport();
  useEffect(() => {
    if (viewport) tellGameDisplay(viewport);
  }, [viewport]);
  const { shown } = useGuideOverlaySettings(accountId).settings;
  const sessionId = useFollowedSessionId(accountId);
  const { guides } = useGameFeatures();
  if (!shown || sessionId === null || !guides) return null;
  return <FollowedPath key={sessionId} accountId={accountId} sessionId={sessionId} />;
}
