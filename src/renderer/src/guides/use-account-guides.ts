import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { GuideHandoff } from '@/shared/guide-handoff';
import { send } from '../backend/door';
import { guides } from '../backend/functions/guides';
import { useAnswer, useAnswerOf } from '../backend/use-answer';
import { hideOverlayDialog } from '../hud/overlay-state';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import {
  followedSessionId,
  followSession,
  useGuideOverlaySettings,
} from './guide-overlay-settings';
import { forgetPendingConfirmations } from './pending-confirmations';
import { refreshGuideProfile } from './use-guide-session';
import { guideFailure, useGuideWork } from './use-guide-work';

type Flow = 'library' | 'import' | 'guide' | 'session';

const PREPARED = 'prepared guide';
const preparedKey = (incoming: GuideHandoff | null) => [PREPARED, incoming];

async function prepareGuide({ kind: _kind, ...guide }: GuideHandoff) {
  const prepared = await send(guides.prepare, guide);
  if (!prepared) throw new Error('The guide can’t be read.');
  return prepared;
}

/** The guide that came from the web app, or the one that was opened in the library. */
function useOpenedGuide(incoming: GuideHandoff | null, libraryKey: string) {
  const prepared = useAnswerOf(
    useQuery({
      queryKey: preparedKey(incoming),
      queryFn: () => prepareGuide(incoming!),
      enabled: incoming !== null,
      staleTime: Number.POSITIVE_INFINITY,
      retry: false,
      refetchOnWindowFocus: false,
    }),
  );
  const wanted = !incoming && libraryKey ? { guideKey: libraryKey } : null;
  const restored = useAnswer(guides.guide, wanted);
  return incoming ? prepared : restored;
}

/** Which of its guides an account looks at, and what it does with them. */
export function useAccountGuides(accountId: string) {
  const cache = useQueryClient();
  const [followedId, setFollowedId] = useState(() => followedSessionId(accountId));
  const [flow, setFlow] = useState<Flow>(followedId ? 'session' : 'library');
  const [incoming, setIncoming] = useState<GuideHandoff | null>(null);
  const [libraryKey, setLibraryKey] = useState('');
  const { busy, error, setError, run } = useGuideWork(accountId);
  const { change } = useGuideOverlaySettings(accountId);
  const library = useAnswer(guides.library, {});
  const opened = useOpenedGuide(incoming, libraryKey);
  const guide = opened.value;
  const choices = useAnswer(guides.choices, guide ? { guideKey: guide.guideKey } : null);

  /** What went wrong on one screen is of no use on the next. */
  function show(next: Flow) {
    setError(null);
    setFlow(next);
  }

  function receive(handoff: GuideHandoff) {
    setIncoming(handoff);
    setLibraryKey('');
    show('guide');
    // The same guide again is how the player tries again, also after it was deleted elsewhere.
    void cache.refetchQueries({ queryKey: preparedKey(handoff) }, { cancelRefetch: false });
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

  function follow(sessionId: string | null) {
    setFollowedId(sessionId);
    followSession(accountId, sessionId);
  }

  /** With the dialog out of the way, the player sees the path on the game's board. */
  function showOnBoard(sessionId: string) {
    follow(sessionId);
    show('session');
    change({ shown: true, boardId: null });
    if (window.bvOverlay) hideOverlayDialog();
  }

  function startGuide(characterId: string) {
    if (!guide) return;
    run(async () => {
      const { guideKey } = guide;
      const started = await send(guides.start, { guideKey, characterId });
      // The library knows the session by now.
      if (!started) return show('library');
      showOnBoard(started.sessionId);
      await (window.bvVantor ?? window.bvOverlay).clearPendingGuide();
      await refreshGuideProfile(started.sessionId).catch((cause) =>
        setError(
          `Using the stored Armory snapshot. ${guideFailure(cause, 'Refresh is unavailable.')}`,
        ),
      );
    }, 'Could not start guide.');
  }

  function resumeGuide(sessionId: string) {
    setIncoming(null);
    setLibraryKey('');
    showOnBoard(sessionId);
  }

  /** Without a guide to open there is the library to choose from. */
  function openGuide(guideKey = '') {
    setIncoming(null);
    setLibraryKey(guideKey);
    show(guideKey ? 'guide' : 'library');
  }

  /** It would bring a deleted guide back, or lead to the one that is gone. */
  async function forgetHandoff(guideKey: string) {
    const { pendingGuide, clearPendingGuide } = window.bvVantor ?? window.bvOverlay;
    const pending = preparedKey(await pendingGuide());
    if (cache.getQueryData<{ guideKey: string }>(pending)?.guideKey === guideKey)
      await clearPendingGuide();
    cache.removeQueries({ queryKey: [PREPARED], type: 'inactive' });
  }

  function forgetGuide(guideKey: string) {
    const question =
      'Delete this saved guide and its personal progress? The original web build stays available.';
    if (!window.confirm(question)) return;
    const sessions = library.value?.sessions.filter((session) => session.guideKey === guideKey);
    setIncoming(null);
    run(async () => {
      await send(guides.forget, { guideKey });
      for (const { sessionId } of sessions ?? []) {
        forgetPendingConfirmations(accountId, sessionId);
        // The player may have gone on to another guide meanwhile.
        if (sessionId === followedSessionId(accountId)) follow(null);
      }
      await forgetHandoff(guideKey);
      setLibraryKey((known) => (known === guideKey ? '' : known));
    }, 'Could not delete saved guide.');
  }

  return {
    flow,
    opened,
    choices,
    library,
    followedId,
    busy,
    error,
    setError,
    receive,
    leave: () => show(followedId ? 'session' : 'library'),
    showLibrary: () => show('library'),
    importGuide: () => show('import'),
    openGuide,
    startGuide,
    resumeGuide,
    forgetGuide,
  };
}
