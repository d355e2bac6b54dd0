import { RotateCw, X } from 'lucide-react';
import { useState } from 'react';
import { useAppUpdate } from '../player/use-app-update';
import { useUpdateDismissal } from '../player/use-update-dismissal';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';

type Placement = 'floating' | 'inline';

/** Offers to restart into a downloaded update, until the user puts that version off. */
export function UpdatePrompt({ placement = 'floating' }: { placement?: Placement }) {
  const { state } = useAppUpdate();
  const { dismissedVersion } = useUpdateDismissal();
  if (state?.status !== 'ready' || state.version === dismissedVersion) return null;
  return <ReadyUpdate key={state.version} version={state.version} placement={placement} />;
}

function ReadyUpdate({ version, placement }: { version: string; placement: Placement }) {
  const { install } = useAppUpdate();
  const { dismissUpdate } = useUpdateDismissal();
  const [restart, setRestart] = useState<'idle' | 'running' | 'failed'>('idle');

  async function restartNow() {
    setRestart('running');
    window.bvVantor.recordFeatureUse({ feature: 'app_updates', action: 'prompt_restarted' });
    try {
      await install();
    } catch {
      setRestart('failed');
    }
  }

  function later() {
    dismissUpdate(version);
    window.bvVantor.recordFeatureUse({ feature: 'app_updates', action: 'prompt_dismissed' });
  }

  const card = (
    <div
      role="status"
      aria-live="polite"
      className={cn(
        'bv-card pointer-events-auto flex w-full max-w-md animate-rise items-center gap-3 rounded-2xl py-2.5 pr-2.5 pl-3.5',
        placement === 'floating' && 'bg-popover shadow-panel',
      )}
    >
      <RotateCw aria-hidden className="size-4 shrink-0 text-accent-foreground" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-semibold text-sm">
          {version.includes('-beta.') ? 'Nightly build' : 'Update'} {version} is ready
        </p>
        <p className={cn('text-xs', restart === 'failed' ? 'text-destructive' : 'text-muted')}>
          {restart === 'failed' ? 'Could not restart. Try again.' : 'Restart to finish updating.'}
        </p>
      </div>
      <Button variant="primary" size="sm" disabled={restart === 'running'} onClick={restartNow}>
        {restart === 'running' ? 'Restarting…' : 'Restart'}
      </Button>
      <button
        type="button"
        aria-label="Later"
        title="Later"
        className="grid size-7 shrink-0 place-items-center rounded-full text-faint transition-colors hover:bg-control-hover hover:text-foreground"
        onClick={later}
      >
        <X aria-hidden className="size-4" />
      </button>
    </div>
  );

  return placement === 'inline' ? (
    <div className="mb-3 flex justify-center">{card}</div>
  ) : (
    <div
      data-update-prompt
      className="pointer-events-none absolute inset-x-4 bottom-4 z-20 flex justify-center"
    >
      {card}
    </div>
  );
}
