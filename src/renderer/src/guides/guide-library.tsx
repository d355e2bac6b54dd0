import { BookOpen, ChevronRight, Link, Trash2 } from 'lucide-react';
import type { GuideLibrary } from '../backend/functions/guides';
import type { Answer } from '../backend/use-answer';
import { armoryRegionLabel, guideClassLabel } from '../character/armory/armory-labels';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import { Panel } from '../ui/section';

interface GuideLibraryProps {
  library: Answer<GuideLibrary>;
  followedId: string | null;
  busy: boolean;
  onImport: () => void;
  onOpen: (guideKey: string) => void;
  onResume: (sessionId: string) => void;
  onForget: (guideKey: string) => void;
}

/** The guides that the account has saved, and who follows them. */
export function SavedGuides({ library, onImport, ...rows }: GuideLibraryProps) {
  function content() {
    if (!library.known && library.failed) {
      return (
        <div className="flex items-center gap-3 px-4 py-4 text-sm">
          <p role="alert">Could not load your saved guides.</p>
          <Button size="sm" onClick={library.retry}>
            Retry
          </Button>
        </div>
      );
    }
    if (!library.known) return <p className="px-4 py-4 text-muted text-sm">Loading guides…</p>;
    const { guides, sessions } = library.value;
    if (guides.length === 0) {
      return (
        <div className="px-4 py-6 text-center">
          <p className="font-semibold text-sm">No saved guides</p>
          <p className="mt-1 text-muted text-xs leading-5">
            Open a Daevanion build or an Armory profile on the website and choose Use as Guide in
            App.
          </p>
        </div>
      );
    }
    return guides.map((guide) => (
      <GuideRow
        key={guide.guideKey}
        {...rows}
        guide={guide}
        sessions={sessions.filter(({ guideKey }) => guideKey === guide.guideKey)}
      />
    ));
  }

  return (
    <section aria-label="Your guides" className="flex flex-col gap-2.5">
      <div className="flex items-center justify-between gap-3">
        <h3 className="font-semibold text-sm">Your guides</h3>
        <Tip content="Paste a guide link copied from the website">
          <Button size="sm" onClick={onImport}>
            <Link aria-hidden className="size-3.5" />
            Import guide
          </Button>
        </Tip>
      </div>
      <Panel>{content()}</Panel>
    </section>
  );
}

type GuideRowProps = Pick<
  GuideLibraryProps,
  'followedId' | 'busy' | 'onOpen' | 'onResume' | 'onForget'
> & {
  guide: GuideLibrary['guides'][number];
  sessions: GuideLibrary['sessions'];
};

function GuideRow({
  guide,
  sessions,
  followedId,
  busy,
  onOpen,
  onResume,
  onForget,
}: GuideRowProps) {
  const { guideKey, title, classId, region } = guide;
  return (
    <div className="flex flex-wrap items-center gap-2 py-2 pr-3 pl-2">
      <Tip content="Choose a character to follow this guide">
        <button
          type="button"
          className="flex min-w-48 flex-1 items-center gap-3 rounded-lg px-2 py-1.5 text-left transition-colors hover:bg-control-hover"
          onClick={() => onOpen(guideKey)}
        >
          <BookOpen aria-hidden className="size-4 shrink-0 text-muted" />
          <span className="min-w-0 flex-1">
            <span className="block truncate font-semibold text-sm">{title}</span>
            <span className="block truncate text-muted text-xs">
              {guideClassLabel(classId)} · {armoryRegionLabel(region)}
            </span>
          </span>
          {sessions.length === 0 && (
            <ChevronRight aria-hidden className="size-4 shrink-0 text-faint" />
          )}
        </button>
      </Tip>
      {sessions.map(({ sessionId, characterName }) => (
        <Button
          key={sessionId}
          size="sm"
          variant={sessionId === followedId ? 'primary' : 'outline'}
          onClick={() => onResume(sessionId)}
        >
          Continue as {characterName}
        </Button>
      ))}
      <Tip content="Delete this guide and its progress">
        <Button
          variant="ghost"
          size="sm"
          aria-label={`Delete ${title}`}
          className="px-2"
          disabled={busy}
          onClick={() => onForget(guideKey)}
        >
          <Trash2 aria-hidden className="size-4" />
        </Button>
      </Tip>
    </div>
  );
}
