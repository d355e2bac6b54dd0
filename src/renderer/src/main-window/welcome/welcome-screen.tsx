import type { ReactNode } from 'react';
import type { ExternalLinkId } from '@/shared/channels/app';
import { DiscordLogo } from '../../ui/brand-mark';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import { LocalTools } from '../local-tools';
import { WelcomeArt } from './welcome-art';

type WelcomeScreenProps = {
  signingIn: boolean;
  cancelling: boolean;
  error: string | null;
  onSignIn: () => void;
  onCancelSignIn: () => void;
};

export function WelcomeScreen({
  signingIn,
  cancelling,
  error,
  onSignIn,
  onCancelSignIn,
}: WelcomeScreenProps) {
  return (
    // In the middle of a tall window, but by the window's height alone: what loads below must not
    // move the button that somebody is about to press.
    <div className="pt-[max(0px,50vh-480px)]">
      <div className="h-[clamp(220px,36vh,560px)]">
        <WelcomeArt blowing={signingIn} />
      </div>
      <div className="mx-auto flex min-h-52 w-full max-w-2xl flex-col gap-4 px-6 pt-2 pb-6">
        <div className="flex items-center justify-between gap-8">
          <div>
            <h1 className="font-display font-semibold text-4xl">Brevane</h1>
            <p className="mt-1 text-muted">Sign in for guild events, loot and character sync.</p>
          </div>
          <Button variant="primary" size="lg" disabled={signingIn} onClick={onSignIn}>
            <DiscordLogo className="size-5" />
            {signingIn ? 'Waiting for your browser…' : 'Continue with Discord'}
          </Button>
        </div>
        <Failure>{error}</Failure>
        {signingIn ? (
          <div className="flex items-center gap-3">
            <p role="status" className="text-muted text-xs">
              Finish signing in in your browser, then come back here.
            </p>
            <Button variant="ghost" size="sm" disabled={cancelling} onClick={onCancelSignIn}>
              {cancelling ? 'Cancelling…' : 'Cancel sign-in'}
            </Button>
          </div>
        ) : (
          <p className="py-2 text-faint text-xs">
            By signing in, you agree to our <LegalLink id="terms">Terms of Use</LegalLink> and{' '}
            <LegalLink id="privacy">Privacy Policy</LegalLink>.
          </p>
        )}
      </div>
      <div className="mx-auto w-full max-w-2xl px-6 pb-8">
        <LocalTools />
      </div>
    </div>
  );
}

export function LegalLink({ id, children }: { id: ExternalLinkId; children: ReactNode }) {
  return (
    <button
      type="button"
      className="rounded-xs text-muted underline underline-offset-2 transition-colors hover:text-foreground focus-visible:text-foreground"
      onClick={() => void window.bvVantor.openLink(id).catch(() => {})}
    >
      {children}
    </button>
  );
}
