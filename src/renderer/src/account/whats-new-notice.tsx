import { Sparkles } from 'lucide-react';
import { useState } from 'react';
import { accountFlag, setAccountFlag } from '../onboarding/account-flags';
import { Button } from '../ui/button';
import { Notice } from '../ui/notice';
import { RELEASES, vantorRelease } from './releases';

/** The first sentence. */
export function headline(change: string): string {
  return /^.+?[.!?](?=\s|$)/s.exec(change)?.[0] ?? change;
}

type WhatsNewNoticeProps = {
  userId: string | null;
  version: string | null;
  onOpenNotes: () => void;
};

/** Tells each account once of a new release, though not of one that only mends something. */
export function WhatsNewNotice({ userId, version, onOpenNotes }: WhatsNewNoticeProps) {
  const [acknowledged, setAcknowledged] = useState(false);
  const release = vantorRelease(RELEASES, version);
  const change = release?.changes[0];
  if (acknowledged || userId === null || !change || !release.version.endsWith('.0')) return null;
  const flag = `whats-new:${release.version}`;
  if (accountFlag(flag, userId)) return null;

  function acknowledge() {
    setAccountFlag(flag, userId);
    setAcknowledged(true);
  }

  return (
    <Notice
      icon={<Sparkles className="size-5" />}
      tone="primary"
      title={`New in Brevane ${release.version}`}
      action={
        <div className="flex gap-2">
          <Button
            size="sm"
            variant="primary"
            onClick={() => {
              acknowledge();
              onOpenNotes();
            }}
          >
            See what's new
          </Button>
          <Button size="sm" variant="ghost" onClick={acknowledge}>
            Got it
          </Button>
        </div>
      }
    >
      {headline(change)}
    </Notice>
  );
}
