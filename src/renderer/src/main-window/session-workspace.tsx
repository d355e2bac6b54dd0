import { useQuery } from '@tanstack/react-query';
import { TriangleAlert } from 'lucide-react';
import { SIGNED_OUT } from '@/shared/sign-in';
import { versionQuery } from '../backend/device-queries';
import { useRestoredSession } from '../backend/use-restored-session';
import { useAccountSession } from '../player/use-account-session';
import { useBrowserSignIn } from '../player/use-browser-sign-in';
import { Button } from '../ui/flat/button';
import { Notice } from '../ui/notice';
import { LoadingSpinner } from '../ui/raised/loading-spinner';
import { LocalTools } from './local-tools';
import { PlayerWorkspace } from './player-workspace';
import { StartupSkeleton } from './startup-skeleton';
import { TitleBar } from './title-bar';
import { SignInSupport } from './welcome/sign-in-support';
import { WelcomeScreen } from './welcome/welcome-screen';

/** The way from a window that knows no account to the account's workspace. */
export function SessionWorkspace() {
  const { data: version = null } = useQuery(versionQuery);
  const { session, connection, handleSession } = useAccountSession();
  const { restore, retryNow } = useRestoredSession(handleSession);
  const { status, error, signIn, cancel } = useBrowserSignIn(handleSession);

  if (restore === 'ready' && session.signedIn && connection === 'ready') {
    return (
      <PlayerWorkspace
        auth={session}
        version={version}
        onSignedOut={() => handleSession(SIGNED_OUT)}
      />
    );
  }

  function screen() {
    if (restore === 'restoring') return <StartupSkeleton label="Restoring your session" />;
    if (restore === 'waiting') return <WaitingForMainProcess onRetry={retryNow} />;
    if (!session.signedIn) {
      return (
        <WelcomeScreen
          signingIn={status !== 'idle'}
          cancelling={status === 'cancelling'}
          error={error}
          onSignIn={signIn}
          onCancelSignIn={cancel}
        />
      );
    }
    if (connection === 'failed') return <ConnectionFailure onRetry={retryNow} />;
    return <StartupSkeleton label="Connecting to your guild data" />;
  }

  const offline = restore === 'waiting' || (session.signedIn && connection === 'failed');
  return (
    <div className="isolate flex h-screen flex-col">
      <TitleBar signedOut />
      <main className="relative min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable_both-edges]">
        {screen()}
        {offline && (
          <div className="mx-auto max-w-2xl px-6 pb-8">
            <LocalTools />
          </div>
        )}
      </main>
      <SignInSupport version={version} />
    </div>
  );
}

function WaitingForMainProcess({ onRetry }: { onRetry: () => void }) {
  return (
    <div role="status" className="flex flex-col items-center gap-1 px-8 py-16 text-center">
      <LoadingSpinner className="mb-3 size-5 text-faint" />
      <p className="font-medium">Waiting for Brevane…</p>
      <p className="text-balance text-muted text-xs">
        Retrying automatically. Your sign-in is kept while the connection comes back.
      </p>
      <Button variant="ghost" size="sm" className="mt-3" onClick={onRetry}>
        Try now
      </Button>
    </div>
  );
}

function ConnectionFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <div className="mx-auto flex w-full max-w-md flex-col items-center gap-4 px-8 py-16">
      <div className="w-full">
        <Notice
          tone="destructive"
          icon={<TriangleAlert className="size-5" />}
          title="Could not connect to guild data"
        >
          Your session could not connect. Try again when your connection is back.
        </Notice>
      </div>
      <Button onClick={onRetry}>Try again</Button>
    </div>
  );
}
