/*
 * Holds the pieces that timer views are built from: a panel for the next moment, a bell that
 * switches alerts, and a line of small print. A tone picks the colours through two lookup tables,
 * and the callers pass in finished texts, so nothing here computes time.
 */
import { Bell, BellOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { ChromeButton } from '../hud/chrome-button';
import { cn } from '../ui/cn';

export type TimerTone = 'upcoming' | 'live' | 'closed';

/**
 * As a `Record` over the tones, it stops compiling when a tone is added without a colour.
 */
export const TONE_TEXT: Record<TimerTone, string> = {
  upcoming: 'text-foreground',
  live: 'text-success-text',
  closed: 'text-warning',
};

const TONE_PANEL: Record<TimerTone, string> = {
  upcoming: 'bg-white/6',
  live: 'bg-success/12',
  closed: 'bg-warning/12',
};

interface NextTimerProps {
  tone: TimerTone;
  status: string;
  title: string;
  when: string;
  /** Says what the clock counts down to. */
  caption: string;
  clock: string;
}

/** What comes next, with a clock that can be read at a glance. */
export function NextTimer({ tone, status, title, when, caption, clock }: NextTimerProps) {
  // The clock takes this colour in each tone, while the status line turns faint for "upcoming".
  const color = TONE_TEXT[tone];
  return (
    <div className={cn('flex items-center gap-3 rounded-md px-3 py-2', TONE_PANEL[tone])}>
      <div className="min-w-0 flex-1">
        <p className={cn('font-semibold text-2xs', tone === 'upcoming' ? 'text-faint' : color)}>
          {status}
        </p>
        <p className="truncate font-semibold text-sm">{title}</p>
        <p className="truncate text-muted text-xs">{when}</p>
      </div>
      <div className="shrink-0 text-right">
        <p className="text-2xs text-faint">{caption}</p>
        <p className={cn('font-semibold text-3xl tabular-nums', color)}>{clock}</p>
      </div>
    </div>
  );
}

interface AlertBellProps {
  /** What it alerts about. */
  name: string;
  tip: string;
  on: boolean;
  onClick: () => void;
}

/**
 * Keeps no state: `on` decides the icon, the colour and `aria-pressed`, and the caller has to
 * change it after `onClick`.
 */
export function AlertBell({ name, tip, on, onClick }: AlertBellProps) {
  const Icon = on ? Bell : BellOff;
  return (
    <ChromeButton
      label={`Alerts for ${name}`}
      tip={tip}
      aria-pressed={on}
      className={on ? 'text-primary' : 'text-faint'}
      onClick={onClick}
    >
      <Icon />
    </ChromeButton>
  );
}

export function TimerNote({ children }: { children: ReactNode }) {
  return <p className="text-muted text-xs">{children}</p>;
}
