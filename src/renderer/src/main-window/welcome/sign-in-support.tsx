import { useState } from 'react';
import { appUpdateSummary } from '../../account/app-update-summary';
import { UpdatePrompt } from '../../account/update-prompt';
import { useAppUpdate } from '../../player/use-app-update';
import { Button } from '../../ui/flat/button';

const COPY_LABEL = {
  idle: 'Copy support info',
  copying: 'Copying…',
  copied: 'Copied',
  failed: 'Copy support info',
} as const;

/** Help that needs no account: the version, updates and a report for support. */
export function SignInSupport({ version }: { version: string | null }) {
  const { state, check, install } = useAppUpdate();
  const [checking, setChecking] = useState(false);
  const [updateError, setUpdateError] = useState<string | null>(null);
  const [copy, setCopy] = useState<keyof typeof COPY_LABEL>('idle');
  const busy = checking || state?.status === 'checking' || state?.status === 'downloading';

  async function restart() {
    setUpdateError(null);
    await install().catch(() => setUpdateError('Could not restart to update. Try again.'));
  }

  async function checkNow() {
    setUpdateError(null);
    setChecking(true);
    await check().catch(() => setUpdateError('Could not check for updates. Try again.'));
    setChecking(false);
  }

  async function copyReport() {
    setCopy('copying');
    await window.bvVantor.copyAppSupportReport().then(
      () => setCopy('copied'),
      () => setCopy('failed'),
    );
  }

  return (
    <footer className="shrink-0 border-t px-3 py-1.5 text-xs">
      <UpdatePrompt placement="inline" />
      <div className="flex items-center gap-x-3">
        <span className="whitespace-nowrap text-muted">
          Brevane{version !== null && ` ${version}`}
        </span>
        <span role="status" aria-live="polite" className="min-w-0 flex-1 truncate text-faint">
          {updateError ?? (state?.status === 'failed' ? state.message : appUpdateSummary(state))}
        </span>
        {state?.status === 'ready' && (
          <Button variant="ghost" size="sm" onClick={restart}>
            Restart to update
          </Button>
        )}
        {state?.status !== 'ready' && state?.status !== 'unavailable' && (
          <Button variant="ghost" size="sm" disabled={busy} onClick={checkNow}>
            {state?.status === 'downloading'
              ? 'Downloading…'
              : busy
                ? 'Checking…'
                : 'Check for updates'}
          </Button>
        )}
        <Button variant="ghost" size="sm" disabled={copy === 'copying'} onClick={copyReport}>
          {COPY_LABEL[copy]}
        </Button>
      </div>
      {copy === 'failed' && (
        <p role="alert" className="pb-1 text-right text-destructive">
          Could not copy support info. Try again.
        </p>
      )}
    </footer>
  );
}
