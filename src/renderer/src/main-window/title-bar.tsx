import { Puzzle, RotateCw } from 'lucide-react';
import { useAppUpdate } from '../player/use-app-update';
import { BrandMark } from '../ui/brand-mark';
import { cn } from '../ui/cn';
import { isMac } from '../ui/is-mac';
import { TONE_BADGE_CLASS } from '../ui/status-badge';

/** The last crumb is the page's heading; those before it lead back. */
type Crumb = { label: string; onOpen?: () => void };

type TitleBarProps = {
  signedOut?: boolean;
  trail?: Crumb[];
  setupAlert?: { label: string; description: string; onOpen: () => void };
};

const PILL =
  'app-no-drag inline-flex h-7 shrink-0 items-center gap-1.5 rounded-full px-3 font-medium text-xs transition-[filter] hover:brightness-125';

/** Where the system draws its window buttons, the strip stays empty. */
function sidePadding(signedOut: boolean) {
  if (isMac) return signedOut ? 'pr-3 pl-[78px]' : 'pr-3 pl-8';
  return signedOut
    ? 'pr-[148px] pl-[calc(0.75rem+var(--buttons-left))]'
    : 'pr-[148px] pl-[max(2rem,calc(var(--buttons-left)-3.25rem))]';
}

export function TitleBar({ signedOut = false, trail = [], setupAlert }: TitleBarProps) {
  const { state, install } = useAppUpdate();
  return (
    <header
      className={cn(
        'app-drag flex h-11 shrink-0 select-none items-center gap-2',
        sidePadding(signedOut),
        signedOut && 'border-b',
      )}
    >
      {signedOut && <BrandMark className="size-[18px]" />}
      {trail.length > 0 && <Breadcrumb trail={trail} />}
      <div className="flex-1" />
      {state?.status === 'ready' && (
        <button
          type="button"
          title={`Restart to install Brevane ${state.version}`}
          className={cn(PILL, TONE_BADGE_CLASS.primary)}
          onClick={() => void install().catch(() => {})}
        >
          <RotateCw aria-hidden className="size-3.5" />
          Restart to update
        </button>
      )}
      {setupAlert && (
        <button
          type="button"
          title={setupAlert.description}
          className={cn(PILL, TONE_BADGE_CLASS.warning)}
          onClick={setupAlert.onOpen}
        >
          <Puzzle aria-hidden className="size-3.5" />
          {setupAlert.label}
        </button>
      )}
    </header>
  );
}

export function Breadcrumb({ trail }: { trail: Crumb[] }) {
  return (
    <nav aria-label="Breadcrumb" className="min-w-0">
      <ol className="flex items-center gap-2 text-faint text-sm">
        {trail.map(({ label, onOpen }, index) => (
          <li key={label} className={cn('flex items-center gap-2', !onOpen && 'min-w-0')}>
            {index > 0 && <span aria-hidden>/</span>}
            {onOpen ? (
              <button
                type="button"
                className="app-no-drag whitespace-nowrap rounded-sm transition-colors hover:text-foreground"
                onClick={onOpen}
              >
                {label}
              </button>
            ) : (
              <h1 aria-current="page" className="truncate font-semibold text-foreground">
                {label}
              </h1>
            )}
          </li>
        ))}
      </ol>
    </nav>
  );
}
