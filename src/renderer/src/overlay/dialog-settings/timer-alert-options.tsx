import type { ReactNode } from 'react';
import { useOverlayStatus } from '../../hud/overlay-state';
import {
  TIMER_ALERT_LEADS,
  TIMER_ALERT_SOUNDS,
  type TimerAlertLead,
  type TimerAlertSound,
} from '../../timers/timer-alert-preferences';
import { playAlertSound } from '../../ui/alert-sound';
import { counted } from '../../ui/counted';
import { type ChoiceOption, TextLink } from '../../ui/dense-controls';

const TIMER_SOUND_LABELS: Record<TimerAlertSound, string> = {
  default: 'Default',
  off: 'Off',
  chime: 'Chime',
  ping: 'Ping',
  pop: 'Pop',
  bell: 'Bell',
};

function soundTitle(sound: TimerAlertSound) {
  if (sound === 'default') return 'The same sound as every other overlay alert';
  if (sound === 'off') return 'Timer alerts make no sound';
  return `Play ${TIMER_SOUND_LABELS[sound]} for timer alerts`;
}

export const TIMER_SOUND_OPTIONS: readonly ChoiceOption<TimerAlertSound>[] = TIMER_ALERT_SOUNDS.map(
  (sound) => ({
    value: sound,
    label: TIMER_SOUND_LABELS[sound],
    title: soundTitle(sound),
  }),
);

export const LEAD_OPTIONS: readonly ChoiceOption<TimerAlertLead>[] = TIMER_ALERT_LEADS.map(
  (minutes) => ({
    value: minutes,
    label: `${minutes} min`,
    title: `Alert ${counted(minutes, 'minute')} before an event starts`,
  }),
);

interface PreviewSoundProps {
  sound: TimerAlertSound;
  children: ReactNode;
}

export function PreviewSound({ sound, children }: PreviewSoundProps) {
  const { alertSound, alertVolume } = useOverlayStatus().settings;
  const played = sound === 'default' ? alertSound : sound;
  return (
    <TextLink disabled={played === 'off'} onClick={() => playAlertSound(played, alertVolume)}>
      {children}
    </TextLink>
  );
}
