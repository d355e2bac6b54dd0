import { Sparkles } from 'lucide-react';
import { OpenOrDismiss, useAcknowledge } from '../player/acknowledged-notice';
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
  const release = vantorRelease(RELEASES, version);
  const acknowledge = useAcknowledge(`whats-new:${release?.version}`, userId);
  const change = release?.changes[0];
  if (!acknowledge || !change || !release.version.endsWith('.0')) return null;

  return (
    <Notice
      icon={<Sparkles className="size-5" />}
      tone="primary"
      title={`New in Brevane ${release.version}`}
      action={
        <OpenOrDismiss label="See what's new" onOpen={onOpenNotes} acknowledge={acknowledge} />
      }
    >
      {headline(change)}
    </Notice>
  );
}
