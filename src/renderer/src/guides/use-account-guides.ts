import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { useState } from 'react';
import type { GuideHandoff } from '@/shared/guide-handoff';
import { useLiveQuery } from '../backend/use-live-query';
import { hideOverlayDialog } from '../hud/overlay-state';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { guideApi, guideFailure } from './guide-api';
import {
  followedSessionId,
  followSession,
  useGuideOverlaySettings,
} from './guide-overlay-settings';
import { forgetPendingConfirmations } from './pending-confirmations';
import { refreshGuideProfile } from './use-guide-session';
import { useGuideWork } from './use-guide-work';

type Flow = 'library' | 'import' | 'guide' | 'session';

const preparedKey = (accountId: string, incoming: GuideHandoff | null) => [
  'aion2',
  'guide',
  accountId,
  incoming,
];

/** The guide that came from the web app, or the one that was opened in the library. */
function useOpenedGuide(accountId: string, incoming: GuideHandoff | null, libraryKey: string) {
  const backend = useConvex();
  const prepared = useQuery({
    queryKey: preparedKey(accountId, incoming),
    queryFn: () => {
      const { kind: _kind, ...guide } = incoming!;
      return backend.action(guideApi.prepare, guide);
    },
    enabled: incoming !== null,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
    refetchOnWindowFocus: false,
  });
  const wanted = !incoming && libraryKey ? { guideKey: libraryKey } : null;
  const restored = useLiveQuery(guideApi.guide, wanted);
  const { data, isError } = incoming ? prepared : restored;
  return { guide: data, unavailable: isError };
}

/** Which of its guides an account looks at, and what it does with them. */
export function useAccountGuides(accountId: string) {
  const backend = useConvex();
  const cache = useQueryClient();
  const [followedId, setFollowedId] = useState(() => followedSessionId(accountId));
  const [flow, setFlow] = useState<Flow>(followedId ? 'session' : 'library');
  const [incoming, setIncoming] = useState<GuideHandoff | null>(null);
  const [libraryKey, setLibraryKey] = useState('');
  const { busy, error, setError, run } = useGuideWork(accountId);
  const { change } = useGuideOverlaySettings(accountId);
  const library = useLiveQuery(guideApi.library, {});
  const { guide, unavailable } = useOpenedGuide(accountId, incoming, libraryKey);
  const choices = useLiveQuery(guideApi.choices, guide ? { guideKey: guide.guideKey } : null);

  function receive(handoff: GuideHandoff) {
    setIncoming(handoff);
    setLibraryKey('');
    setError(null);
    setFlow('guide');
    // The same guide again is how the player tries again.
    void cache.refetchQueries({
      queryKey: preparedKey(accountId, handoff),
      predicate: ({ state }) => state.status === 'error',
    });
  }

  useMountEffect(() => {
    const bridge = window.bvVantor ?? window.bvOverlay;
    let mounted = true;
    const stop = bridge.onGuideHandoff(receive);
    bridge.pendingGuide().then(
      (pending) => mounted && pending && receive(pending),
      () => {},
    );
    return () => {
      mounted = false;
      stop();
    };
  });

  const leave = () => setFlow(followedId ? 'session' : 'library');

  function follow(sessionId: string | null) {
    setFollowedId(sessionId);
    followSession(accountId, sessionId);
  }

  /** With the dialog out of the way, the player sees the path on the game's board. */
  function showOnBoard(sessionId: string) {
    follow(sessionId);
    setFlow('session');
    change({ shown: true, boardId: null });
    if (window.bvOverlay) hideOverlayDialog();
  }

  function startGuide(characterId: string) {
    const fits = choices.data?.some(
      (character) => character.characterId === characterId && character.compatible,
    );
    if (!guide || choices.isError || !fits) return;
    run(async () => {
      const { guideKey } = guide;
      const { sessionId } = await backend.mutation(guideApi.start, { guideKey, characterId });
      showOnBoard(sessionId);
      await (window.bvVantor ?? window.bvOverlay).clearPendingGuide();
      await refreshGuideProfile(sessionId).catch((cause) =>
        setError(
          `Using the stored Armory snapshot. ${guideFailure(cause, 'Refresh is unavailable.')}`,
        ),
      );
    }, 'Could not start guide.');
  }

  function resumeGuide(sessionId: string) {
    setIncoming(null);
    setLibraryKey('');
    setError(null);
    showOnBoard(sessionId);
  }

  /** Without a guide to open there is the library to choose from. */
  function openGuide(guideKey = '') {
    setIncoming(null);
    setLibraryKey(guideKey);
    setError(null);
    setFlow(guideKey ? 'guide' : 'library');
  }

  function forgetGuide(guideKey: string) {
    const question =
      'Delete this saved guide and its personal progress? The original web build stays available.';
    if (!window.confirm(question)) return;
    const sessions = library.data?.sessions.filter((session) => session.guideKey === guideKey);
    run(async () => {
      await backend.mutation(guideApi.forgetGuide, { guideKey });
      for (const { sessionId } of sessions ?? []) {
        forgetPendingConfirmations(accountId, sessionId);
        // The player may have gone on to another guide meanwhile.
        if (sessionId === followedSessionId(accountId)) follow(null);
      }
      setLibraryKey((opened) => (opened === guideKey ? '' : opened));
    }, 'Could not delete saved guide.');
  }

  function importGuide() {
    setError(null);
    setFlow('import');
  }

  return {
    flow,
    guide,
    unavailable,
    choices,
    library,
    followedId,
    busy,
    error,
    setError,
    receive,
    leave,
    showLibrary: () => setFlow('library'),
    importGuide,
    openGuide,
    startGuide,
    resumeGuide,
    forgetGuide,
  };
}
