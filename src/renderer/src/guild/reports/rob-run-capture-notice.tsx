/*
 * Explains the capture hotkey in words that depend on the state of the capture. One component
 * holds the wording, and two wrappers fill in its open ends: a plain status paragraph, and a
 * notice that can be dismissed or followed to the reports. Both stay hidden while the state is
 * being checked.
 */
import { ScanText } from 'lucide-react';
import type { ReactNode } from 'react';
import { ROB_RUN_CAPTURE_LABEL } from '@/shared/capture/rob-run-capture';
import { clanReports } from '../../backend/functions/clan-reports';
import { useAnswer } from '../../backend/use-answer';
import { OpenOrDismiss, useAcknowledge } from '../../player/acknowledged-notice';
import { HotkeyKeys } from '../../ui/hotkey-keys';
import { Notice } from '../../ui/notice';
import type { RobRunCaptureState } from './use-rob-run-capture';

const FLAG = 'rob-run-capture-notice';
const hotkey = <HotkeyKeys keys={[ROB_RUN_CAPTURE_LABEL]} />;

interface CaptureTextProps {
  state: RobRunCaptureState;
  /** How the sentence about the hotkey goes on. */
  armed: string;
  /** Where a screenshot can be uploaded instead. */
  place: string;
}

/**
 * The armed text is joined straight onto the key, so it has to bring its own leading space or full
 * stop. The place is followed by a full stop here and must not end in one.
 */
function CaptureText({ state, armed, place }: CaptureTextProps): ReactNode {
  switch (state) {
    case 'armed':
      return (
        <>
          Open What's New in VUD ODO, then press {hotkey}
          {armed}
        </>
      );
    case 'shortcut_taken':
      return (
        <>
          Another app is using {hotkey}, so hotkey capture is off. Close that app and restart
          Vantor, or upload a screenshot {place}.
        </>
      );
    case 'unsupported':
      return `Hotkey capture is Windows-only. Upload a screenshot ${place}.`;
    // Any other state ends up here, 'checking' included, which is why both callers rule that one
    // out first.
    default:
      return `Hotkey capture couldn't start on this PC. Upload a screenshot ${place}.`;
  }
}

export function RobRunCaptureStatus({ state }: { state: RobRunCaptureState }) {
  if (state === 'checking') return null;
  return (
    <p>
      <CaptureText
        state={state}
        armed=" to capture it. Vantor can stay in the tray."
        place="below"
      />
    </p>
  );
}

type CaptureNoticeProps = {
  guildId: string;
  userId: string | null;
  state: RobRunCaptureState;
  onOpenReports: () => void;
};

/** Tells each account once of the hotkey. */
export function RobRunCaptureNotice({ guildId, userId, state, onOpenReports }: CaptureNoticeProps) {
  const acknowledge = useAcknowledge(FLAG, userId);
  const access = useAnswer(clanReports.access, { guildId });
  // Access that is still loading counts as no right to publish, so the notice doesn't flash up.
  // States in which the hotkey can't work still pass, as the text then points to the upload. The
  // hooks stand above this return because React needs them in the same order on each render.
  if (!acknowledge || !access.value?.canPublish || state === 'checking') return null;

  return (
    <Notice
      tone="primary"
      icon={<ScanText className="size-5" />}
      title="Capture clan results"
      action={
        <OpenOrDismiss label="Open Reports" onOpen={onOpenReports} acknowledge={acknowledge} />
      }
    >
      <CaptureText
        state={state}
        armed=". Review the captured results in Reports."
        place="in Reports"
      />
    </Notice>
  );
}
