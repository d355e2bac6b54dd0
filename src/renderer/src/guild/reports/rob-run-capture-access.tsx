/*
 * Arms the capture hotkey while mounted and turns the frames that the desktop bridge sends into
 * drafts of results. A gate mounts the listener only on Windows and only with the right to
 * publish. For a frame, the listener reads the picture, reports the outcome under the frame's id,
 * and hands the draft on only if the bridge accepts it.
 */
import type { RobRunFrame } from '@/shared/capture/rob-run-capture';
import { clanReports } from '../../backend/functions/clan-reports';
import { useAnswer } from '../../backend/use-answer';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import type { CapturedDraft, RobRunCapture } from './use-rob-run-capture';

type ListenerProps = Pick<RobRunCapture, 'onArming' | 'onCapture'>;

/** Lets those who may publish results capture them with a hotkey. */
export function RobRunCaptureAccess({ guildId, ...props }: ListenerProps & { guildId: string }) {
  const access = useAnswer(clanReports.access, { guildId });
  if (!access.value?.canPublish || window.bvVantor.platform !== 'win32') return null;
  return <RobRunCaptureListener {...props} />;
}

/**
 * The reader is loaded when a frame needs it. A failed import rejects just as a failed reading
 * does, and the caller turns both into null.
 */
async function readFrame({ png, capturedAt }: RobRunFrame): Promise<CapturedDraft> {
  const { readRobRunScreenshot } = await import('./rob-run-screenshot');
  const file = new File([new Uint8Array(png)], 'rob-run.png', { type: 'image/png' });
  return { ...(await readRobRunScreenshot(file)), capturedAt };
}

/** Reads the pictures that the hotkey takes, for as long as it is there. */
export function RobRunCaptureListener({ onArming, onCapture }: ListenerProps) {
  useMountEffect(() => {
    const bridge = window.bvVantor;
    let isActive = true;

    async function take(frame: RobRunFrame) {
      const draft = await readFrame(frame).catch(() => null);
      // Reading takes time. After an unmount the draft has been cleared, and a late one must not
      // bring it back.
      if (!isActive) return;
      const found = draft && draft.entries.length > 0;
      const outcome = found ? 'ready' : draft ? 'empty' : 'unreadable';
      // The capture may have ended meanwhile, and then nobody was told of a draft.
      const accepted = await bridge.reportRobRunCapture(frame.id, outcome).catch(() => false);
      if (accepted && isActive && found) onCapture(draft);
    }

    // Subscribed before arming, so that the first frame already finds its handler.
    const unsubscribe = bridge.onRobRunFrame((frame) => void take(frame));
    bridge.setRobRunCaptureArmed(true).then(
      ({ state }) => isActive && onArming(state),
      () => isActive && onArming('unavailable'),
    );
    return () => {
      // Comes first, so that answers still on their way can't overwrite the nulls sent below.
      isActive = false;
      unsubscribe();
      onArming(null);
      onCapture(null);
      bridge.setRobRunCaptureArmed(false).catch(() => {});
    };
  });
  return null;
}
