import { useEffect, useMemo } from 'react';
import { boolean, forgiving, named, or } from '@/shared/readers';
import { guideCharacterMismatch } from '@/shared/readings/observed-character';
import { send } from '../backend/door';
import { type GuideSession, guides } from '../backend/functions/guides';
import { useAnswer } from '../backend/use-answer';
import { useCharacterObservation } from '../character/armory/character-observation';
import { useOverlayClock } from '../hud/overlay-clock';
import { useStore } from '../ui/hooks/use-store';
import { useGuideOverlaySettings } from './guide-overlay-settings';
import { gameNodes, guidePath } from './guide-path';
import {
  confirmationQueue,
  type PendingConfirmation,
  pendingConfirmationsKey,
} from './pending-confirmations';
import { useGameBoards } from './use-game-boards';
import { useGuideWork } from './use-guide-work';

const CONFLICT =
  'Saved progress changed. Review the current saved progress before applying your pending changes.';
const KEPT = 'Confirmations are kept on this computer until saved. ';
const REFRESHED_LATELY = 'Armory was refreshed a moment ago. Try again in a few minutes.';

const readRefresh = named('Armory refresh', forgiving({ updated: or(boolean, true) }));

/** Reads the Armory profile of a session's character again; false when that was done just now. */
export async function refreshGuideProfile(sessionId: string): Promise<boolean> {
  const bridge = window.bvVantor ?? window.bvOverlay;
  return readRefresh(await bridge.guideArmory({ action: 'refresh', sessionId })).updated;
}

/** Whether a session shows a change already: of some, only the answer was lost. */
function isSaved(session: GuideSession, change: PendingConfirmation) {
  const { nodeIds, completed, expectedVersion } = change;
  const confirmed = new Set(session.confirmedNodeIds);
  return (
    session.version > expectedVersion && nodeIds.every((id) => confirmed.has(id) === completed)
  );
}

/** One guide that a character follows, and what the player can do to its progress. */
export function useGuideSession(accountId: string, sessionId: string) {
  const windowKind = window.bvVantor ? 'app' : 'overlay';
  const waiting = confirmationQueue(pendingConfirmationsKey(accountId, sessionId, windowKind));
  const queue = useStore(waiting);
  const { busy, error, run } = useGuideWork(sessionId);
  const { settings, change } = useGuideOverlaySettings(accountId);
  const { boardId } = settings;

  const answer = useAnswer(guides.session, { sessionId });
  const session = answer.value;
  const reading = useGameBoards();
  const observation = useCharacterObservation();
  // An observation of somebody else pauses the guide only for a while.
  useOverlayClock();
  const paused =
    session !== undefined && guideCharacterMismatch(session.character, observation, Date.now());
  const game = useMemo(() => (session ? gameNodes(session, reading) : null), [session, reading]);
  const path = useMemo(
    () => (session ? guidePath(session, queue, boardId, game) : null),
    [session, queue, boardId, game],
  );

  useEffect(() => {
    const [next, ...later] = queue;
    // The first alone: taking back a node that is yet to be taken looks saved, too.
    if (session && !busy && next && isSaved(session, next)) waiting.set(later);
  }, [session, busy, queue, waiting]);

  /** One after the other, each only onto the progress that it was made for. */
  function save(items: PendingConfirmation[]) {
    if (!session) return;
    let { version } = session;
    async function saveAll() {
      waiting.set(items);
      for (const [index, item] of items.entries()) {
        if (version !== item.expectedVersion) throw new Error(CONFLICT);
        const saved = await send(guides.confirmNodes, { sessionId, ...item });
        version = saved?.version ?? version + 1;
        waiting.set(items.slice(index + 1));
      }
    }
    run(saveAll, 'Check your connection.', KEPT);
  }

  return {
    session,
    failed: !answer.known && answer.failed,
    paused,
    game,
    path,
    queue,
    busy,
    error,
    settings,
    change,

    confirm(nodeIds: string[], completed = true) {
      if (paused || busy || nodeIds.length === 0) return;
      const last = queue.at(-1);
      const expectedVersion = last ? last.expectedVersion + 1 : (session?.version ?? 1);
      save([...queue, { nodeIds, completed, expectedVersion }]);
    },

    saveQueue: () => save(queue),

    /** Whatever was saved in the meantime, the waiting changes come on top of it. */
    applyQueue() {
      if (!session) return;
      const { version } = session;
      save(queue.map((item, index) => ({ ...item, expectedVersion: version + index })));
    },

    reset() {
      if (!session) return;
      const question =
        'Clear every node you confirmed here, including unsaved ones? Your Armory profile and your character are not changed.';
      if (!window.confirm(question)) return;
      run(async () => {
        const expectedVersion = session.version;
        await send(guides.clearConfirmations, { sessionId, expectedVersion });
        waiting.set([]);
      }, 'Could not reset confirmations.');
    },

    refreshArmory() {
      run(async () => {
        if (!(await refreshGuideProfile(sessionId))) throw new Error(REFRESHED_LATELY);
      }, 'Armory could not be refreshed. The last reading is still used.');
    },
  };
}

type FollowedGuide = ReturnType<typeof useGuideSession>;

/** The same, once the session is there. */
export type LoadedGuide = FollowedGuide & {
  session: NonNullable<FollowedGuide['session']>;
  path: NonNullable<FollowedGuide['path']>;
};
