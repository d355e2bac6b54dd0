import { ArrowLeft } from 'lucide-react';
import { Tip } from '../../ui/flat/tooltip';
import { closeDetail } from './panel-screens';

export function DetailHeader({ title }: { title: string }) {
  return (
    <header className="flex h-8 shrink-0 items-center gap-1 px-1">
      <Tip content="Back" side="bottom">
        <button
          type="button"
          aria-label="Back"
          className="grid size-6 shrink-0 place-items-center rounded-sm text-muted hover:bg-control-hover hover:text-foreground"
          onClick={closeDetail}
        >
          <ArrowLeft aria-hidden className="size-4" />
        </button>
      </Tip>
      <h2 className="truncate font-semibold text-xs">{title}</h2>
    </header>
  );
}
