import { ChevronDown, ChevronRight } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { getLocale } from '@/lib/locale';
import type { UpdateState } from '@/shared/app-update';
import { counted } from '../ui/counted';
import { Button } from '../ui/flat/button';
import { useToggledSet } from '../ui/hooks/use-toggled-set';
import { ProgressBar } from '../ui/progress-bar';
import { StatusBadge } from '../ui/status-badge';
import { RELEASES, type ReleaseRecord, vantorRelease } from './releases';

/** A text of the release notes: what stands between backquotes is code. */
export function NoteText({ children }: { children: string }) {
  return children.split('`').map((part, index) =>
    index % 2 === 0 ? (
      part
    ) : (
      <code key={index} className="rounded-sm bg-white/7 px-1 py-px font-mono text-[0.92em]">
        {part}
      </code>
    ),
  );
}

function ReleaseDate({ date }: { date: string }) {
  const noon = new Date(`${date}T12:00`);
  const shown = Number.isNaN(noon.getTime())
    ? date
    : noon.toLocaleDateString(getLocale(), { day: 'numeric', month: 'short', year: 'numeric' });
  return (
    <time dateTime={date} className="text-faint text-xs">
      {shown}
    </time>
  );
}

type ReleaseProps = { release: ReleaseRecord; installed: boolean; latest?: boolean };

export function Release({ release, installed, latest = false }: ReleaseProps) {
  const id = useId();
  const { version, date, audience, notes, changes } = release;
  const groups = release.groups ?? [{ heading: null, changes }];
  return (
    <article className="flex flex-col gap-2.5">
      <header className="flex flex-wrap items-center gap-2">
        <h3
          id={`release-${version}`}
          tabIndex={-1}
          className="scroll-my-6 rounded-sm font-semibold text-base"
        >
          {version}
        </h3>
        {date && <ReleaseDate date={date} />}
        {audience && <StatusBadge>{audience}</StatusBadge>}
        {installed && <StatusBadge tone="success">Installed</StatusBadge>}
        {!installed && latest && <StatusBadge tone="info">Latest bundled release</StatusBadge>}
      </header>
      {notes.map((note, index) => (
        <p key={index} className="text-muted">
          <NoteText>{note}</NoteText>
        </p>
      ))}
      {groups.map((group, index) => (
        <section
          key={index}
          aria-labelledby={group.heading === null ? undefined : `${id}-${index}`}
          className="flex flex-col gap-1.5"
        >
          {group.heading !== null && (
            <h4
              id={`${id}-${index}`}
              className="mt-1 font-semibold text-2xs text-faint uppercase tracking-wider"
            >
              {group.heading}
            </h4>
          )}
          <ul className="flex list-disc flex-col gap-1.5 pl-4 text-pretty marker:text-faint">
            {group.changes.map((change, place) => (
              <li key={place}>
                <NoteText>{change}</NoteText>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </article>
  );
}

type ChangelogProps = {
  installedVersion: string | null;
  update: UpdateState | null;
  inCombat?: boolean;
  releases?: readonly ReleaseRecord[];
};

/** What is new: in the installed version first, then in an update, then in the others. */
export function VantorChangelog({
  installedVersion,
  update,
  inCombat = false,
  releases = RELEASES,
}: ChangelogProps) {
  const installed = vantorRelease(releases, installedVersion);
  const first = installed ?? releases[0];
  return (
    <div className="flex max-w-[68ch] flex-col gap-5 text-sm">
      <div className="text-muted text-xs leading-5">
        <p>
          {installedVersion
            ? `Installed: Brevane ${installedVersion}`
            : 'Installed version unavailable.'}
        </p>
        {!installed && first && (
          <p>
            {installedVersion
              ? 'No release notes are bundled for this build.'
              : 'Without an installed version, no notes can be matched to it.'}
          </p>
        )}
      </div>
      {(update?.status === 'downloading' || update?.status === 'ready') && (
        <AvailableUpdate
          update={update}
          inCombat={inCombat}
          described={vantorRelease(releases, update.version) !== null}
        />
      )}
      {first ? (
        <Releases key={first.version} releases={releases} first={first} installed={installed} />
      ) : (
        <p className="text-muted">No release notes came with this build.</p>
      )}
    </div>
  );
}

type AvailableUpdateProps = {
  update: Extract<UpdateState, { status: 'downloading' | 'ready' }>;
  inCombat: boolean;
  described: boolean;
};

function AvailableUpdate({ update, inCombat, described }: AvailableUpdateProps) {
  const { version } = update;
  function status() {
    if (update.status === 'downloading') return 'Downloading.';
    return inCombat
      ? 'Ready to install. Restart is available after this fight.'
      : 'Ready to install when Brevane restarts.';
  }
  return (
    <section
      aria-label="Available update"
      className="flex flex-col gap-1.5 rounded-xl bg-accent px-3.5 py-3"
    >
      <h3 className="font-semibold">Available update · {version}</h3>
      <p role="status" className="text-muted text-xs">
        {status()}
      </p>
      {update.status === 'downloading' && (
        <ProgressBar label={`Downloading ${version}`} percent={update.percent} />
      )}
      <p className="text-muted text-xs">
        {described
          ? `Bundled notes for ${version} are listed below.`
          : `Release notes for ${version} aren't included in this build.`}
      </p>
    </section>
  );
}

type ReleasesProps = {
  releases: readonly ReleaseRecord[];
  first: ReleaseRecord;
  installed: ReleaseRecord | null;
};

function Releases({ releases, first, installed }: ReleasesProps) {
  const earlier = releases.filter((release) => release !== first);
  const view = useRef<HTMLDivElement>(null);
  const [chosen, setChosen] = useState(releases[0]?.version ?? '');
  const [opened, toggle] = useToggledSet(earlier.slice(0, 1).map(({ version }) => version));

  function show() {
    if (!opened.has(chosen)) toggle(chosen);
    requestAnimationFrame(() => {
      const heading = view.current?.querySelector<HTMLElement>(
        `#${CSS.escape(`release-${chosen}`)}`,
      );
      heading?.focus({ preventScroll: true });
      heading?.scrollIntoView({ block: 'nearest' });
    });
  }

  return (
    <div ref={view} className="flex flex-col gap-5">
      {releases.length > 2 && (
        <div className="flex items-center gap-2">
          <label className="flex min-w-0 items-center gap-2 text-muted text-xs">
            <span className="shrink-0">Go to release</span>
            <select
              value={chosen}
              className="h-8 min-w-0 rounded-lg border border-input bg-control px-2 text-foreground transition-colors hover:bg-control-hover"
              onChange={(event) => setChosen(event.target.value)}
            >
              {releases.map(({ version, audience }, index) => (
                <option key={index} value={version} className="bg-popover">
                  {audience ? `${version} (${audience})` : version}
                </option>
              ))}
            </select>
          </label>
          <Button size="sm" onClick={show}>
            Show
          </Button>
        </div>
      )}
      <Release release={first} installed={first === installed} latest={!installed} />
      {earlier.length > 0 && (
        <section aria-label="Earlier releases" className="flex flex-col gap-1.5">
          <h3 className="font-semibold text-2xs text-faint uppercase tracking-wider">
            Earlier releases
          </h3>
          <div className="divide-y divide-border border-y">
            {earlier.map((release, index) => (
              <EarlierRelease
                key={index}
                release={release}
                open={opened.has(release.version)}
                onToggle={() => toggle(release.version)}
              />
            ))}
          </div>
        </section>
      )}
    </div>
  );
}

type EarlierReleaseProps = { release: ReleaseRecord; open: boolean; onToggle: () => void };

function EarlierRelease({ release, open, onToggle }: EarlierReleaseProps) {
  const { version, changes } = release;
  const Chevron = open ? ChevronDown : ChevronRight;
  return (
    <div>
      <button
        type="button"
        aria-expanded={open}
        aria-controls={`notes-${version}`}
        className="-outline-offset-2 flex h-9 w-full items-center gap-2 text-left transition-colors hover:text-foreground"
        onClick={onToggle}
      >
        <Chevron aria-hidden className="size-3.5 shrink-0 text-faint" />
        <span className="min-w-0 flex-1 truncate font-medium">{version}</span>
        <span className="text-faint text-xs">{counted(changes.length, 'change')}</span>
      </button>
      <div id={`notes-${version}`} hidden={!open} className="pt-1 pb-4 pl-5.5">
        <Release release={release} installed={false} />
      </div>
    </div>
  );
}
