import { useState } from 'react';
import type { RobRunScreenshotReading } from './rob-run-screenshot';

/** What the main process said of the hotkey. */
export type RobRunArming = Awaited<
  ReturnType<typeof window.bvVantor.setRobRunCaptureArmed>
>['state'];

export type RobRunCaptureState = 'checking' | 'unsupported' | Exclude<RobRunArming, 'signed_out'>;

export interface CapturedDraft extends RobRunScreenshotReading {
  capturedAt: number;
}

/** What the reports screen needs to know of results that the hotkey captured. */
export interface RobRunCaptureHandoff {
  state: RobRunCaptureState;
  /** Waits to be reviewed. */
  draft: CapturedDraft | null;
  /** Forgets the draft. */
  consume: () => void;
}

export interface RobRunCapture extends RobRunCaptureHandoff {
  /** For whom results are captured; null while that is nobody. */
  scope: string | null;
  onArming: (arming: RobRunArming | null) => void;
  onCapture: (draft: CapturedDraft | null) => void;
}

interface CaptureScope {
  userId: string | null;
  followed: { guildId: string; characterId: string; gameSlug: string | null } | null;
}

/** Keeps what the capture reports, and shows it only to the character it was reported for. */
export function useRobRunCapture({ userId, followed }: CaptureScope): RobRunCapture {
  const [arming, setArming] = useState<{ scope: string | null; state: RobRunArming | null }>();
  const [captured, setCaptured] = useState<{ scope: string | null; draft: CapturedDraft | null }>();
  const scope =
    userId && followed?.gameSlug === 'rob-run'
      ? `${userId}:${followed.guildId}:${followed.characterId}`
      : null;

  function state(): RobRunCaptureState {
    if (window.bvVantor.platform !== 'win32') return 'unsupported';
    const known = arming?.scope === scope ? arming.state : null;
    return known === null || known === 'signed_out' ? 'checking' : known;
  }

  return {
    scope,
    state: state(),
    draft: scope !== null && captured?.scope === scope ? captured.draft : null,
    consume: () => setCaptured(undefined),
    onArming: (next) => setArming({ scope, state: next }),
    onCapture: (draft) => setCaptured({ scope, draft }),
  };
}
