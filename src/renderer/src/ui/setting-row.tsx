import type { ReactNode } from 'react';
import { cn } from './cn';
import { TONE_DOT_CLASS, type Tone } from './status-badge';

type SettingRowProps = {
  label: ReactNode;
  detail?: ReactNode;
  tone?: Tone;
  warning?: boolean;
  children?: ReactNode;
};

export function SettingRow({ label, detail, tone, warning = false, children }: SettingRowProps) {
  return (
    <div className="flex min-h-12 items-center gap-3 px-3.5 py-2">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          {tone && (
            <span
              aria-hidden
              className={cn('size-1.5 shrink-0 rounded-full', TONE_DOT_CLASS[tone])}
            />
          )}
          <span className="truncate text-sm">{label}</span>
        </div>
        {detail && (
          <p
            className={cn('text-pretty text-xs leading-5', warning ? 'text-warning' : 'text-faint')}
          >
            {detail}
          </p>
        )}
      </div>
      {children}
    </div>
  );
}
