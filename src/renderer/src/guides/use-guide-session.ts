import { useConvex } from 'convex/react';
import { useMemo, useState } from 'react';
import { useLiveQuery } from '@/hooks/use-live-query';
import { guideCharacterMismatch } from '@/shared/readings/observed-character';
import { isRecord } from '@/shared/value-rules';
import { useOverlayClock } from '../overlay/overlay-state';
import { useCharacterObservation } from './armory/character-observation';
import { guideApi, guideFailure } from './guide-api';
import { useGuideOverlaySettings } from './guide-overlay-settings';
import { gameNodes, guidePath } from './guide-path';
import {
  type PendingConfirmation,
  pendingConfirmations,
  pendingConfirmationsKey,
  storePendingConfirmations,
} from './pending-confirmations';
import { useGameBoards } from './use-game-boards';

const CONFLICT =
  'Saved progress changed. Review the current saved progress before applying your pending changes.';
const KEPT = 'Confirmations are kept on this computer until saved.';
const REFRESHED_LATELY = 'Armory was refreshed a moment ago. Try again in a few minutes.';

/** Reads the Armory profile of a session's character again; false when that was done just now. */
export async function refreshGuideProfile(sessionId: string): Promise<boolean> {
  const bridge = window.bvVantor ?? window.bvOverlay;
  const answer = await bridge.guideArmory({ action: 'refresh', sessionId });
  return !(isRecord(answer) && answer.updated === false);
}

/** One guide that a character follows, and what the player can do to its progress. */
export function useGuideSession(accountId: string, sessionId: string) {
  const backend = useConvex();
  const windowKind = window.bvVantor ? 'app' : 'overlay';
  const queueKey = pendingConfirmationsKey(accountId, sessionId, windowKind);
  const [queue, setQueue] = useState(() => pendingConfirmations(queueKey));
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { settings, change } = useGuideOverlaySettings(accountId);
  const { boardId } = settings;

  const { data: session, isError: failed } = useLiveQuery(guideApi.session, { sessionId });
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

  function keep(items: PendingConfirmation[]) {
    storePendingConfirmations(queueKey, items);
    setQueue(items);
  }

  async function run(work: () => Promise<void>, explain: (cause: unknown) => string) {
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (cause) {
      setError(explain(cause));
    }
    setBusy(false);
  }

  /** One after the other, each only onto the progress that it was made for. */
  function save(items: PendingConfirmation[]) {
    keep(items);
    return run(
      async () => {
        let { version } = await backend.query(guideApi.session, { sessionId });
        for (const [index, item] of items.entries()) {
          if (version !== item.expectedVersion) throw new Error(CONFLICT);
          const saved = await backend.mutation(guideApi.confirmNodes, { sessionId, ...item });
          version = saved.version;
          keep(items.slice(index + 1));
        }
      },
      (cause) => `${KEPT} ${guideFailure(cause, 'Check your connection.')}`,
    );
  }

  return {
    session,
    failed,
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
      void save([...queue, { nodeIds, completed, expectedVersion }]);
    },

    saveQueue: () => void save(queue),

    /** Whatever was saved in the meantime, the waiting changes come on top of it. */
    applyQueue() {
      if (!session) return;
      const { version } = session;
      void save(queue.map((item, index) => ({ ...item, expectedVersion: version + index })));
    },

    reset() {
      if (!session) return;
      const question =
        'Clear every node you confirmed here, including unsaved ones? Your Armory profile and your character are not changed.';
      if (!window.confirm(question)) return;
      void run(
        async () => {
          const expectedVersion = session.version;
          await backend.mutation(guideApi.clearConfirmations, { sessionId, expectedVersion });
          keep([]);
        },
        (cause) => guideFailure(cause, 'Could not reset confirmations.'),
      );
    },

    refreshArmory() {
      void run(
        async () => {
          if (!(await refreshGuideProfile(sessionId))) throw new Error(REFRESHED_LATELY);
        },
        (cause) =>
          guideFailure(cause, 'Armory could not be refreshed. The last reading is still used.'),
      );
    },
  };
}

export type FollowedGuide = ReturnType<typeof useGuideSession>;

/** The same, once the session is there. */
export type LoadedGuide = FollowedGuide & {
  session: NonNullable<FollowedGuide['session']>;
  path: NonNullable<FollowedGuide['path']>;
};
