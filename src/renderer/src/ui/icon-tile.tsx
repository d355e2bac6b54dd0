import type { ReactNode } from 'react';
import { cn } from './cn';
import { TONE_ICON_CLASS, type Tone } from './status-badge';

/** How a row begins: an icon on a tint of its own colour, or a picture that fills the square. */
export function IconTile({ tone = 'neutral', children }: { tone?: Tone; children: ReactNode }) {
  return (
    <span
      aria-hidden
      className={cn(
        'grid size-9 shrink-0 place-items-center overflow-hidden rounded-lg bg-current/10 has-[img,[data-initials]]:bg-transparent',
        TONE_ICON_CLASS[tone],
      )}
    >
      {children}
    </span>
  );
}
