import { type KeyboardEvent, useState } from 'react';
import { armoryRegionLabel } from '../character/armory/armory-labels';
import { localClockTime } from '../timers/event-timer-texts';
import { cn } from '../ui/cn';
import { Choice } from '../ui/dense-controls';
import { Button } from '../ui/flat/button';
import { ProgressBar } from '../ui/progress-bar';
import { TONE_DOT_CLASS } from '../ui/status-badge';
import { ArmoryRefreshButton, DetailsView, PathView } from './guide-session-views';
import { PathOverGame } from './path-over-game';
import { type LoadedGuide, useGuideSession } from './use-guide-session';

type Pane = 'path' | 'screen' | 'progress';

interface GuideSessionPanelProps {
  accountId: string;
  sessionId: string;
  /** Asks for another character, of the guide if it is known. */
  onSwitch: (guideKey?: string) => void;
}

/** The guide that a character follows. Make it anew for another session. */
export function GuideSessionPanel({ accountId, sessionId, onSwitch }: GuideSessionPanelProps) {
  const guide = useGuideSession(accountId, sessionId);
  const [pane, setPane] = useState<Pane>('path');
  const { session, path, failed, queue, error, settings, change } = guide;

  if (failed || !session || !path) {
    return (
      <div className="flex flex-col items-start gap-3 text-sm">
        <p role={failed ? 'alert' : 'status'}>
          {failed
            ? "This guide could not be loaded. Check the character's Armory link and your connection."
            : 'Loading your guide…'}
        </p>
        <Button onClick={() => onSwitch()}>Choose another character</Button>
      </div>
    );
  }

  const loaded: LoadedGuide = { ...guide, session, path };
  const overlay = window.bvOverlay !== undefined;

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // A held key would confirm click after click.
    if (event.repeat || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.target instanceof Element && event.target.closest('input, select')) return;
    const key = event.key.toLowerCase();
    if (key === 'n') guide.confirm(path?.acquisitions[0]?.nodeIds ?? []);
    else if (key === 'h') change({ shown: !settings.shown });
    else return;
    event.preventDefault();
  }

  return (
    <section
      aria-label="Guide. H shows or hides the path over the game."
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it has keys of its own
      tabIndex={0}
      className="flex flex-col gap-4 rounded-lg"
      onKeyDown={onKeyDown}
    >
      <Header guide={loaded} />
      {session.sourceUpdateAvailable && (
        <p role="status" className="text-muted text-xs leading-5">
          The author updated this build. You keep the version you started. Open the new one on the
          website to follow it.
        </p>
      )}
      <div className="flex">
        <Choice<Pane>
          label="Guide view"
          value={pane}
          options={[
            { value: 'path', label: 'Path', title: 'The board and what to take next' },
            ...(overlay
              ? [
                  {
                    value: 'screen' as const,
                    label: 'Over the game',
                    title: "Draw the path on the game's own board",
                  },
                ]
              : []),
            {
              value: 'progress',
              label: queue.length > 0 ? `Details · ${queue.length}` : 'Details',
              title: 'Your character and how progress is tracked',
            },
          ]}
          onChange={setPane}
        />
      </div>
      {pane === 'path' && <PathView guide={loaded} overlay={overlay} />}
      {pane === 'screen' && <PathOverGame accountId={accountId} />}
      {pane === 'progress' && (
        <DetailsView guide={loaded} onChangeCharacter={() => onSwitch(session.guideKey)} />
      )}
      {error && (
        <p role="alert" className="text-sm text-warning">
          {error}
        </p>
      )}
    </section>
  );
}

function sourceText({ paused, game, session }: LoadedGuide) {
  if (paused) return `Paused: the game shows a different character than ${session.character.name}.`;
  if (game?.exact) {
    return `Following the game. Your nodes update as you take them (last change ${localClockTime(game.readAt)}).`;
  }
  if (game) {
    return 'Following the game. Boards you have not touched since the app started come from your Armory profile until your next zone change.';
  }
  return session.baselineCompatible
    ? 'Using your Armory profile. Change zones once with the damage meter on and the guide follows the game instead.'
    : 'Your nodes are not known yet. Change zones once with the damage meter on.';
}

function Header({ guide }: { guide: LoadedGuide }) {
  const { session, path, game, paused } = guide;
  const { title, boards } = session.snapshot;
  const { name, serverName, region } = session.character;
  const { remainingNodeIds, remainingPoints } = path.progress;
  const planned = boards.flatMap(({ nodes }) => nodes.filter(({ target }) => target)).length;
  const remaining = remainingNodeIds.length;
  const taken = planned - remaining;
  const percent = planned > 0 ? Math.round((taken * 100) / planned) : 0;
  return (
    <header className="flex flex-col gap-3">
      <div>
        <h3 className="font-semibold text-sm">{title}</h3>
        <p className="text-muted text-xs">
          {name} · {serverName} · {armoryRegionLabel(region)}
        </p>
      </div>
      <div className="flex items-center gap-2.5 text-xs">
        <span
          aria-hidden
          className={cn(
            'size-2 shrink-0 rounded-full',
            TONE_DOT_CLASS[game && !paused ? 'success' : 'warning'],
          )}
        />
        <p role="status" className="min-w-0 flex-1 leading-5">
          {sourceText(guide)}
        </p>
        {!game && <ArmoryRefreshButton guide={guide} />}
      </div>
      <div className="flex flex-col gap-1.5">
        <div className="flex justify-between gap-3 text-xs tabular-nums">
          <span className="font-medium">
            {taken} of {planned} nodes
          </span>
          <span className="text-muted">
            {remaining > 0 ? `${remaining} to go · ${remainingPoints} points` : 'Guide complete'}
          </span>
        </div>
        <ProgressBar label="Guide progress" percent={percent} />
      </div>
    </header>
  );
}
