import { RotateCcw, Undo2 } from 'lucide-react';
import { localClockTime } from '../timers/event-timer-texts';
import { counted } from '../ui/counted';
import { Choice, Group, Help, Row, SwitchRow } from '../ui/dense-controls';
import { onFirstClick } from '../ui/double-clicks';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import { GuideBoard, GuideBoardLegend } from './guide-board';
import { guideBoardLabel } from './guide-labels';
import type { LoadedGuide } from './use-guide-session';

function dateTime(time: number) {
  return new Date(time).toLocaleString([], { dateStyle: 'medium', timeStyle: 'short' });
}

export function ArmoryRefreshButton({ guide }: { guide: LoadedGuide }) {
  return (
    <Tip content="Read your nodes from your Armory profile again">
      <Button size="sm" disabled={guide.busy} onClick={guide.refreshArmory}>
        <RotateCcw aria-hidden className="size-3.5" />
        Refresh
      </Button>
    </Tip>
  );
}

/** The board with the next clicks, and what to do about them. */
export function PathView({ guide, overlay }: { guide: LoadedGuide; overlay: boolean }) {
  const { game, settings, change } = guide;
  return (
    <div className="grid items-start gap-5 @min-[640px]/dialog:grid-cols-[minmax(0,20rem)_minmax(0,1fr)]">
      <BoardColumn guide={guide} />
      <div className="flex flex-col gap-5">
        <NextStep guide={guide} />
        {!game && <ConfirmByHand guide={guide} />}
        {overlay && (
          <Group title="In game">
            <SwitchRow
              name="Show on the Daevanion board"
              title="Draws these nodes over the board in game · H"
              help="It shows by itself when you take a node and leaves when you fight or change zones. Turn it on here, or with the route button on the toolbar, to see the path before your first node. Your clicks go through to the game."
              checked={settings.shown}
              onChange={(shown) => change({ shown })}
            />
          </Group>
        )}
      </div>
    </div>
  );
}

function BoardColumn({ guide }: { guide: LoadedGuide }) {
  const { session, path, settings, change } = guide;
  const { snapshot } = session;
  const open = new Set(path.progress.remainingNodeIds);
  return (
    <div className="flex min-w-0 flex-col gap-2.5">
      <Choice
        label="Board"
        value={path.boardId}
        options={snapshot.boards.map(({ id, nodes }) => {
          const name = guideBoardLabel(id);
          const left = nodes.filter((node) => open.has(node.id)).length;
          return {
            value: id,
            label: left > 0 ? `${name} ${left}` : `${name} ✓`,
            title: left > 0 ? `${name}: ${left} nodes to go` : `${name}: done`,
          };
        })}
        onChange={(boardId) => change({ boardId })}
      />
      <div className="aspect-square w-full max-w-80 overflow-hidden rounded-lg">
        <GuideBoard
          simulated
          clickNodeIds={path.acquisitions.map(({ destinationId }) => destinationId)}
          drawing={{
            snapshot,
            boardId: path.boardId,
            showRemaining: settings.showRemaining,
            completedNodeIds: path.progress.completedNodeIds,
            currentNodeIds: path.nextNodeIds,
          }}
        />
      </div>
      <GuideBoardLegend path />
    </div>
  );
}

function NextStep({ guide: { path, change } }: { guide: LoadedGuide }) {
  const { acquisitions, nextNodeIds, progress, boardId } = path;
  const { currentMilestone: milestone, remainingNodeIds } = progress;
  const elsewhere =
    milestone && milestone.boardId !== boardId ? guideBoardLabel(milestone.boardId) : null;

  function instruction() {
    if (acquisitions.length > 0) {
      const nodes = counted(nextNodeIds.length, 'node');
      const clicks = counted(acquisitions.length, 'click');
      return `${nodes} on ${guideBoardLabel(boardId)} in ${clicks}. Click each number in order and acquire: the game takes the ringed nodes on the way, and nothing else.`;
    }
    if (elsewhere) return `Nothing next on this board. The next step is on ${elsewhere}.`;
    return remainingNodeIds.length > 0
      ? 'Nothing next on this board.'
      : 'You have every node in this guide.';
  }

  return (
    <Group title="Next step">
      {milestone && (
        <div className="pb-1">
          <p className="font-semibold text-sm">{milestone.title}</p>
          {milestone.note && <p className="text-muted text-xs leading-5">{milestone.note}</p>}
        </div>
      )}
      <p role="status" className="max-w-[62ch] text-sm">
        {instruction()}
      </p>
      {elsewhere && (
        <Button
          variant="primary"
          size="sm"
          className="mt-1 self-start"
          onClick={() => change({ boardId: null })}
        >
          Go to {elsewhere}
        </Button>
      )}
    </Group>
  );
}

function ConfirmByHand({ guide }: { guide: LoadedGuide }) {
  const { path, paused, busy, confirm } = guide;
  const { acquisitions, nextNodeIds, confirmed } = path;
  const still = paused || busy;
  return (
    <Group title="Confirm by hand">
      <div className="flex flex-wrap gap-2 py-0.5">
        <Tip content="You clicked 1 in game and acquired · N">
          <Button
            variant="primary"
            size="sm"
            disabled={still || acquisitions.length === 0}
            onClick={onFirstClick(() => confirm(acquisitions[0]?.nodeIds ?? []))}
          >
            Took click 1
          </Button>
        </Tip>
        <Tip content="You made every numbered click in game">
          <Button
            size="sm"
            disabled={still || acquisitions.length < 2}
            onClick={onFirstClick(() => confirm(nextNodeIds))}
          >
            Took all {acquisitions.length || ''}
          </Button>
        </Tip>
        <Tip content="Take back the last node you confirmed">
          <Button
            size="sm"
            disabled={still || confirmed.size === 0}
            onClick={() => confirm([...confirmed].slice(-1), false)}
          >
            <Undo2 aria-hidden className="size-3.5" />
            Undo
          </Button>
        </Tip>
      </div>
      <Help group>
        Only needed until the guide follows the game. Your Armory profile lags behind what you do in
        game.
      </Help>
    </Group>
  );
}

interface DetailsViewProps {
  guide: LoadedGuide;
  onChangeCharacter: () => void;
}

/** Who follows the guide, and how its progress is known. */
export function DetailsView({ guide, onChangeCharacter }: DetailsViewProps) {
  const { session, path, game, queue } = guide;
  const { detailsObservedAt, baselineCompatible, character } = session;
  const extra = path.progress.extraNodeIds.length;

  function profileHelp() {
    if (game) return 'Kept as a fallback for when the game has not been read.';
    return baselineCompatible
      ? 'In use now. It can be refreshed every 15 minutes.'
      : "Your Armory boards do not match this guide's version, so they cannot be used.";
  }

  return (
    <>
      <Group title="Character">
        <Row name={`${character.name} follows this guide`}>
          <Button size="sm" onClick={onChangeCharacter}>
            Change character
          </Button>
        </Row>
      </Group>
      <Group title="Where your nodes come from">
        <Row name="The game">
          {game ? (
            <span className="text-sm text-success-text">Live · {localClockTime(game.readAt)}</span>
          ) : (
            <span className="text-muted text-sm">Not read yet</span>
          )}
        </Row>
        <Help>
          The game sends your boards when you change zones, then every node you take and every
          reset. Nothing to press.
        </Help>
        <Row name="Armory profile">
          <span className="flex items-center gap-3 text-muted text-sm">
            {detailsObservedAt ? dateTime(detailsObservedAt) : 'Never read'}
            <ArmoryRefreshButton guide={guide} />
          </span>
        </Row>
        <Help>{profileHelp()}</Help>
        {extra > 0 && (
          <Help>{extra} nodes you have are not part of this guide. They stay as they are.</Help>
        )}
      </Group>
      {(!game || path.confirmed.size > 0 || queue.length > 0) && <ConfirmedByHand guide={guide} />}
    </>
  );
}

function ConfirmedByHand({ guide }: { guide: LoadedGuide }) {
  const { path, queue, busy, paused } = guide;
  const still = busy || paused;
  return (
    <Group title="Confirmed by hand">
      <Row name={`${path.confirmed.size} nodes`}>
        <Button size="sm" disabled={still || path.confirmed.size === 0} onClick={guide.reset}>
          Clear
        </Button>
      </Row>
      {queue.length > 0 && (
        <div className="flex flex-wrap items-center justify-between gap-2 rounded-lg border border-warning/40 bg-warning/10 px-3 py-2 text-sm">
          <span>{queue.length} changes are saved on this computer only.</span>
          <span className="flex flex-wrap gap-2">
            <Button variant="primary" size="sm" disabled={still} onClick={guide.saveQueue}>
              Save them now
            </Button>
            <Tip content="Use these changes even though saved progress changed elsewhere">
              <Button size="sm" disabled={still} onClick={guide.applyQueue}>
                Apply over saved progress
              </Button>
            </Tip>
          </span>
        </div>
      )}
    </Group>
  );
}
