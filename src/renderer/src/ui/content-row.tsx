import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from './cn';
import { IconTile } from './icon-tile';
import type { Tone } from './status-badge';

type ContentRowProps = {
  icon: ReactNode;
  tone?: Tone;
  eyebrow?: ReactNode;
  badge?: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  selected?: boolean;
  onOpen?: () => void;
  children?: ReactNode;
};

const BODY = 'flex w-full items-center gap-3 px-3.5 py-3';

export function ContentRow({
  icon,
  tone = 'neutral',
  eyebrow,
  badge,
  title,
  detail,
  selected = false,
  onOpen,
  children,
}: ContentRowProps) {
  const body = (
    <>
      <IconTile tone={tone}>{icon}</IconTile>
      <span className="flex min-w-0 flex-1 flex-col">
        {(eyebrow || badge) && (
          // Without room for both, the badge goes below: the rest of a time is no smaller matter.
          <span className="flex flex-wrap gap-x-2 gap-y-1 text-xs">
            {eyebrow && <span className="truncate text-faint">{eyebrow}</span>}
            {badge && <span className="flex h-lh items-center gap-2">{badge}</span>}
          </span>
        )}
        <span className="truncate font-semibold text-sm">{title}</span>
        {detail && <span className="truncate text-muted text-xs">{detail}</span>}
      </span>
      {onOpen && <ChevronRight aria-hidden className="size-4 shrink-0 text-faint" />}
    </>
  );
  return (
    <div
      data-row
      className={cn(
        'transition-colors [contain-intrinsic-height:auto_76px] [content-visibility:auto]',
        selected && 'bg-active/60',
      )}
    >
      {onOpen ? (
        <button
          type="button"
          aria-current={selected ? 'true' : undefined}
          className={cn(BODY, '-outline-offset-2 text-left hover:bg-control-hover/60')}
          onClick={onOpen}
        >
          {body}
        </button>
      ) : (
        <div className={BODY}>{body}</div>
      )}
      {children && <div className="pr-3.5 pb-3 pl-[calc(var(--spacing)*15.5)]">{children}</div>}
    </div>
  );
}
