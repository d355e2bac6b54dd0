import { type ReactNode, useId } from 'react';
import { cn } from './cn';
import { TONE_ICON_CLASS, type Tone } from './status-badge';

type NoticeProps = {
  icon: ReactNode;
  tone?: Tone;
  title: ReactNode;
  children?: ReactNode;
  action?: ReactNode;
};

export function Notice({ icon, tone = 'neutral', title, children, action }: NoticeProps) {
  const titleId = useId();
  // Several may stand on a page, each with a "Got it".
  const group = action ? { role: 'group', 'aria-labelledby': titleId } : null;
  return (
    <div {...group} data-notice className="bv-card flex items-start gap-3 rounded-2xl px-3.5 py-4">
      <span
        aria-hidden
        className={cn(
          '-mt-1.5 -mb-2 grid size-9 shrink-0 place-items-center rounded-full bg-current/12',
          TONE_ICON_CLASS[tone],
        )}
      >
        {icon}
      </span>
      <div className="min-w-0 flex-1">
        <p id={titleId} className="font-semibold text-sm">
          {title}
        </p>
        {children && <div className="mt-0.5 text-muted text-xs leading-5">{children}</div>}
        {action && <div className="mt-3">{action}</div>}
      </div>
    </div>
  );
}
