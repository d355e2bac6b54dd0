import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { ChromeButton } from '../../hud/chrome-button';

interface PageHeaderProps {
  title: string;
  onBack: () => void;
  children?: ReactNode;
}

/** Heads a page that was opened from another one in the same small window. */
export function PageHeader({ title, onBack, children }: PageHeaderProps) {
  return (
    <div className="flex h-7 shrink-0 items-center gap-1.5 px-1.5">
      <ChromeButton label="Back" onClick={onBack}>
        <ArrowLeft />
      </ChromeButton>
      <h2 className="min-w-0 flex-1 truncate font-semibold text-sm">{title}</h2>
      {children}
    </div>
  );
}
