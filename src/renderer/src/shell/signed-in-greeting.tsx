import { useState } from 'react';
import type { AccountSession } from '@/shared/sign-in';
import { Button } from '../ui/button';
import { BrandMark } from './brand-mark';
import { TitleBar } from './title-bar';

type SignedInGreetingProps = {
  session: AccountSession;
  onSignedOut: () => void;
};

const HOME = [{ label: 'Home' }];

export function SignedInGreeting({ session, onSignedOut }: SignedInGreetingProps) {
  const [failed, setFailed] = useState(false);

  async function signOut() {
    setFailed(false);
    await window.bvVantor.signOut().then(onSignedOut, () => setFailed(true));
  }

  return (
    <div data-shell className="flex h-screen flex-col">
      <TitleBar trail={HOME} />
      <main className="grid min-h-0 flex-1 place-items-center p-8">
        <div className="flex animate-rise flex-col items-center text-center">
          <BrandMark className="size-9" />
          <p className="mt-6 text-balance font-display font-semibold text-3xl">
            {session.displayName ? `Welcome back, ${session.displayName}` : 'Welcome back'}
          </p>
          {session.email && <p className="mt-1.5 text-muted">{session.email}</p>}
          <Button variant="ghost" size="sm" className="mt-6" onClick={signOut}>
            Sign out
          </Button>
          {failed && (
            <p role="alert" className="mt-2 text-destructive text-xs">
              Sign-out failed. Try again.
            </p>
          )}
        </div>
      </main>
    </div>
  );
}
