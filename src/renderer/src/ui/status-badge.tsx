import type { ReactNode } from 'react';
import { cn } from './cn';

export type Tone = 'neutral' | 'primary' | 'success' | 'warning' | 'destructive' | 'info';

export const TONE_BADGE_CLASS: Record<Tone, string> = {
  neutral: 'bg-raised text-muted inset-ring inset-ring-border',
  primary: 'bg-accent text-accent-foreground',
  success: 'bg-success/15 text-success-text',
  warning: 'bg-warning/15 text-warning-text',
  destructive: 'bg-destructive/15 text-destructive-text',
  info: 'bg-info/15 text-info-text',
};

export const TONE_ICON_CLASS: Record<Tone, string> = {
  neutral: 'text-muted',
  primary: 'text-accent-foreground',
  success: 'text-success',
  warning: 'text-warning',
  destructive: 'text-destructive',
  info: 'text-info',
};

export const TONE_DOT_CLASS: Record<Tone, string> = {
  neutral: 'bg-faint',
  primary: 'bg-primary',
  success: 'bg-success',
  warning: 'bg-warning',
  destructive: 'bg-destructive',
  info: 'bg-info',
};

/** For `bv-lead`. */
export const TONE_LEAD_CLASS: Record<Tone, string> = {
  neutral: '[--lead:var(--color-faint)]',
  primary: '[--lead:var(--color-primary)]',
  success: '[--lead:var(--color-success)]',
  warning: '[--lead:var(--color-warning)]',
  destructive: '[--lead:var(--color-destructive)]',
  info: '[--lead:var(--color-info)]',
};

export function StatusBadge({ tone = 'neutral', children }: { tone?: Tone; children: ReactNode }) {
  return (
    <span
      className={cn(
        'inline-flex h-5 shrink-0 items-center rounded-full px-2 font-semibold text-[0.6875rem]',
        TONE_BADGE_CLASS[tone],
      )}
    >
      {children}
    </span>
  );
}
