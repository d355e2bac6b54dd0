import { MINUTE_MS } from '@/shared/clock';
import { gameFeatures } from '@/shared/overlay/overlay';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import { overlayStatus } from '../../hud/overlay-state';
import { currentTimerAlertPreferences } from '../../timers/timer-alert-preferences';
import { dismiss, HIDDEN_CUBE_ALERT_CATEGORY, HIDDEN_CUBE_ALERT_ID_PREFIX } from './alert-feed';
import { announce } from './announce-alerts';

const RANGE = 'within about 100 m';

type Nearby = Extract<HiddenCubeSighting, { kind: 'nearby' }>;

function cubeAge({ fresh, createdAt, seenAt }: Nearby): string | null {
  if (fresh) return 'Just appeared';
  if (createdAt === null) return null;
  const minutes = Math.floor((seenAt - createdAt) / MINUTE_MS);
  return minutes < 1 ? 'Up under a minute' : `Up for ${minutes} min`;
}

export function hiddenCubeAlertText(
  sighting: HiddenCubeSighting,
): Pick<OverlayAlert, 'title' | 'body'> {
  if (sighting.kind === 'nearby') {
    const age = cubeAge(sighting);
    return { title: 'Hidden Cube nearby', body: age ? `${age} · ${RANGE}` : `Somewhere ${RANGE}` };
  }
  switch (sighting.opener) {
    case 'self':
      return { title: 'Hidden Cube opened', body: 'You opened it' };
    case 'other':
      return { title: 'Hidden Cube taken', body: 'Another player opened it' };
    default:
      return { title: 'Hidden Cube gone', body: 'Someone may have opened it' };
  }
}

const alertId = (cubeKey: string, kind: HiddenCubeSighting['kind']) =>
  `${HIDDEN_CUBE_ALERT_ID_PREFIX}${cubeKey}:${kind}`;

export function hiddenCubeAlert(sighting: HiddenCubeSighting, createdAt: number): OverlayAlert {
  return {
    id: alertId(sighting.cubeKey, sighting.kind),
    category: HIDDEN_CUBE_ALERT_CATEGORY,
    kind: 'aion2_hidden_cube',
    ...hiddenCubeAlertText(sighting),
    context: null,
    createdAt,
    destination: { kind: 'timers' },
    scopeCharacterId: null,
    leaving: false,
    preview: false,
  };
}

/** Tells of hidden cubes near the player until it is stopped. A snooze doesn't hold them back. */
export function followHiddenCubes(): () => void {
  return window.bvOverlay.onHiddenCube((sighting) => {
    const { settings, runningGameId } = overlayStatus.current();
    const { hiddenCubes, hiddenCubeSound } = currentTimerAlertPreferences();
    if (!hiddenCubes || settings.mode === 'off' || !gameFeatures(runningGameId).eventTimers) return;
    if (sighting.kind === 'opened') dismiss(alertId(sighting.cubeKey, 'nearby'));
    void announce([{ alert: hiddenCubeAlert(sighting, Date.now()), sound: hiddenCubeSound }]);
  });
}
