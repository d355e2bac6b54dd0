import { useMemo, useState } from 'react';
import type { Acquisition } from '@/lib/aion2-guides/guide';
import { cn } from '@/lib/utils';
import { OVERLAY_PANEL_SURFACE } from '@/shared/overlay/overlay-theme';
import { guideCharacterMismatch } from '@/shared/readings/observed-character';
import { type GuideSession, guides } from '../backend/functions/guides';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';
import { useCharacterObservation } from '../character/armory/character-observation';
import { useOverlayClock } from '../hud/overlay-clock';
import { OverlayPresence, useCurrentViewport } from '../hud/overlay-state';
import { onFirstClick } from '../ui/double-clicks';
import { Tip } from '../ui/flat/tooltip';
import { subscribeStorage } from '../ui/hooks/stored-value';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { BoardPath } from './board-path';
import { guideBoardLabel } from './guide-labels';
import { useBoardFrame, useGuideOverlaySettings } from './guide-overlay-settings';
import { type GuidePath, gameNodes, guidePath } from './guide-path';
import { pendingConfirmations, pendingConfirmationsKey } from './pending-confirmations';
import { useGameBoards } from './use-game-boards';

/** Between the strip's top and the board's. */
const STRIP_ROOM = 34;

const STRIP_BUTTON =
  'h-5 shrink-0 rounded-sm px-1.5 font-medium transition-colors enabled:hover:bg-white/10 disabled:opacity-50';

/** What waits to be saved in the main window and in the overlay. */
export function usePendingConfirmations(accountId: string, sessionId: string) {
  const read = () =>
    (['app', 'overlay'] as const).flatMap((kind) =>
      pendingConfirmations(pendingConfirmationsKey(accountId, sessionId, kind)),
    );
  const [pending, setPending] = useState(read);
  useMountEffect(() => subscribeStorage(() => setPending(read())));
  return pending;
}

function remainingOn({ snapshot }: GuideSession, boardId: string, open: ReadonlySet<string>) {
  const board = snapshot.boards.find(({ id }) => id === boardId);
  return board?.nodes.filter(({ id }) => open.has(id)).length ?? 0;
}

function stripText(clicks: readonly Acquisition[], later: number) {
  const [first] = clicks;
  if (!first) return later > 0 ? `${later} left on this board` : 'nothing left on this board';
  const count = first.nodeIds.length;
  const now = count > 1 ? `click 1, acquire its ${count} nodes` : 'take 1';
  return clicks.length > 1 ? `${now} · ${clicks.length} clicks` : now;
}

interface FollowedPathProps {
  accountId: string;
  sessionId: string;
}

/** The followed guide's next clicks over the game's board, and a strip that says what to do. */
export function FollowedPath({ accountId, sessionId }: FollowedPathProps) {
  const { settings, change } = useGuideOverlaySettings(accountId);
  const { frame } = useBoardFrame(useCurrentViewport());
  const pending = usePendingConfirmations(accountId, sessionId);
  const observation = useCharacterObservation();
  const reading = useGameBoards();
  const { value: session } = useAnswer(guides.session, { sessionId });
  const { boardId, showRemaining, aligning } = settings;
  const game = useMemo(() => (session ? gameNodes(session, reading) : null), [session, reading]);
  const path = useMemo(
    () => (session ? guidePath(session, pending, boardId, game) : null),
    [session, pending, boardId, game],
  );
  // An observation of somebody else speaks against the path only for a while.
  useOverlayClock();

  if (!session || !path?.board) return null;
  if (guideCharacterMismatch(session.character, observation, Date.now())) return null;

  const next = new Set(path.nextNodeIds);
  const later = new Set(
    showRemaining ? path.progress.remainingNodeIds.filter((id) => !next.has(id)) : [],
  );
  return (
    <>
      <OverlayPresence />
      <div
        data-overlay-hit=""
        data-hud-surface=""
        className="fixed z-10 flex h-7 items-center gap-2 whitespace-nowrap rounded-md border border-white/10 px-1.5 text-foreground text-xs"
        style={{
          left: frame.x,
          top: Math.max(0, frame.y - STRIP_ROOM),
          background: OVERLAY_PANEL_SURFACE,
        }}
      >
        {!aligning && (
          <BoardSelect
            session={session}
            path={path}
            onChange={(picked) => change({ boardId: picked })}
          />
        )}
        <span className="px-0.5">
          {aligning
            ? "Line the dashed frame up with the board's outer nodes"
            : stripText(path.acquisitions, remainingOn(session, path.boardId, later))}
        </span>
        {!aligning && !game && path.acquisitions[0] && (
          <TookIt
            session={session}
            sessionId={sessionId}
            click={path.acquisitions[0]}
            disabled={pending.length > 0}
          />
        )}
        <Tip content="Hide the path. The route button on the toolbar brings it back.">
          <button
            type="button"
            className={STRIP_BUTTON}
            onClick={() => change({ shown: false, aligning: false })}
          >
            Hide
          </button>
        </Tip>
      </div>
      <BoardPath
        board={path.board}
        frame={frame}
        acquisitions={path.acquisitions}
        laterNodeIds={later}
        aligning={aligning}
      />
    </>
  );
}

interface BoardSelectProps {
  session: GuideSession;
  path: GuidePath;
  onChange: (boardId: string) => void;
}

function BoardSelect({ session, path, onChange }: BoardSelectProps) {
  const open = new Set(path.progress.remainingNodeIds);
  return (
    <Tip content="The board the path is drawn for. Taking a node on another board switches to it.">
      <select
        aria-label="Board"
        value={path.boardId}
        className="h-5 rounded-sm border border-input bg-control px-1 transition-colors hover:bg-control-hover"
        onChange={(event) => onChange(event.target.value)}
      >
        {session.snapshot.boards.map(({ id }) => {
          const left = remainingOn(session, id, open);
          return (
            <option key={id} value={id} className="bg-popover">
              {guideBoardLabel(id)} · {left > 0 ? `${left} left` : 'done'}
            </option>
          );
        })}
      </select>
    </Tip>
  );
}

interface TookItProps {
  session: GuideSession;
  sessionId: string;
  click: Acquisition;
  disabled: boolean;
}

/** As long as the game isn't read, the player says what they took. */
function TookIt({ session, sessionId, click, disabled }: TookItProps) {
  // A failure leaves the path as it was, and the button can be pressed again.
  const confirm = useOrder(guides.confirmNodes, { about: sessionId, otherwise: '' });
  return (
    <Tip content="You clicked 1 in game and acquired">
      <button
        type="button"
        className={cn(
          STRIP_BUTTON,
          'bg-primary text-primary-foreground enabled:hover:bg-primary-hover',
        )}
        disabled={disabled || confirm.busy}
        onClick={onFirstClick(() =>
          confirm.run({
            sessionId,
            nodeIds: click.nodeIds,
            completed: true,
            expectedVersion: session.version,
          }),
        )}
      >
        Took it
      </button>
    </Tip>
  );
}
