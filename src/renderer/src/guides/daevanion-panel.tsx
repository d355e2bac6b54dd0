import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { type FormEvent, useId, useState } from 'react';
import { Input } from '@/components/ui/input';
import { useLiveQuery } from '@/hooks/use-live-query';
import { type GuideHandoff, guideHandoff } from '@/shared/guide-handoff';
import { characterLinkSuggestion } from '@/shared/readings/observed-character';
import { linkedCharacters } from '../character/backend-functions';
import { useMountEffect } from '../hooks/use-mount-effect';
import { hideOverlayDialog } from '../overlay/overlay-state';
import { Button } from '../ui/button';
import { useCharacterObservation } from './armory/character-observation';
import { guideApi, guideFailure } from './guide-api';
import { focusGuideHeading, GuideFlow } from './guide-flow';
import { SavedGuides } from './guide-library';
import {
  followedSessionId,
  followSession,
  useGuideOverlaySettings,
} from './guide-overlay-settings';
import { GuideSessionPanel } from './guide-session-panel';
import { GuideSetup } from './guide-setup';
import { forgetPendingConfirmations } from './pending-confirmations';
import { refreshGuideProfile } from './use-guide-session';

type Flow = 'library' | 'import' | 'guide' | 'session';

interface ActiveCharacter {
  characterId: string;
  name: string;
}

interface DaevanionPanelProps {
  accountId: string;
  activeCharacter?: ActiveCharacter;
  onOpenCharacter: () => void;
}

/** Undefined when nobody is known to play, null when only the character's name is known. */
function useActiveCharacterId(given: ActiveCharacter | undefined) {
  const observation = useCharacterObservation();
  const { data: linked } = useLiveQuery(linkedCharacters, {});
  if (given) return given.characterId;
  const { name, serverId } = observation?.identity ?? {};
  const own = linked?.find(
    (character) =>
      character.name.toLocaleLowerCase() === name?.toLocaleLowerCase() &&
      character.serverId === serverId,
  );
  if (own) return own.characterId;
  return characterLinkSuggestion(observation, Date.now()) ? null : undefined;
}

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
    networkMode: 'always',
  });
  const wanted = !incoming && libraryKey ? { guideKey: libraryKey } : null;
  const restored = useLiveQuery(guideApi.guide, wanted);
  const { data, isError } = incoming ? prepared : restored;
  return { guide: data, unavailable: isError };
}

/** The account's guides: chosen, started and followed. Make it anew for another account. */
export function DaevanionPanel({
  accountId,
  activeCharacter,
  onOpenCharacter,
}: DaevanionPanelProps) {
  const backend = useConvex();
  const cache = useQueryClient();
  const [followedId, setFollowedId] = useState(() => followedSessionId(accountId));
  const [flow, setFlow] = useState<Flow>(followedId ? 'session' : 'library');
  const [incoming, setIncoming] = useState<GuideHandoff | null>(null);
  const [libraryKey, setLibraryKey] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const { change } = useGuideOverlaySettings(accountId);
  const activeCharacterId = useActiveCharacterId(activeCharacter);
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

  async function run(work: () => Promise<void>, fallback: string) {
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (cause) {
      setError(guideFailure(cause, fallback));
    }
    setBusy(false);
  }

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
    void run(async () => {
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
    void run(async () => {
      await backend.mutation(guideApi.forgetGuide, { guideKey });
      for (const { sessionId } of sessions ?? []) {
        forgetPendingConfirmations(accountId, sessionId);
        if (sessionId === followedId) follow(null);
      }
      if (guideKey === libraryKey) {
        setLibraryKey('');
        setIncoming(null);
      }
    }, 'Could not delete saved guide.');
  }

  const failure = error && (
    <p role="alert" className="text-destructive text-sm">
      {error}
    </p>
  );

  function screen() {
    if (flow === 'import') {
      return <ImportGuide onOpen={receive} onLeave={leave} error={error} onError={setError} />;
    }
    if (flow === 'guide' && !guide) {
      return (
        <GuideFlow title="Open guide" steps={['Guide']} step={0} onBack={leave} onCancel={leave}>
          {unavailable ? (
            <p role="alert" className="text-sm">
              Could not open this guide. Open it again from the web app.
            </p>
          ) : (
            <p role="status" className="text-muted text-sm">
              Loading guide…
            </p>
          )}
        </GuideFlow>
      );
    }
    if (flow === 'guide' && guide) {
      return (
        <GuideSetup
          key={guide.guideKey}
          snapshot={guide.snapshot}
          characters={choices.data}
          activeCharacterId={activeCharacterId}
          pending={choices.isPending}
          failed={choices.isError}
          retry={() => void choices.refetch()}
          busy={busy}
          error={error}
          onStart={startGuide}
          onBack={leave}
          onLink={onOpenCharacter}
        />
      );
    }
    const following = flow === 'session' && followedId !== null;
    return (
      <>
        <header className="flex items-center justify-between gap-3">
          <h2
            key={String(following)}
            ref={focusGuideHeading}
            tabIndex={-1}
            className="font-semibold text-xl outline-none"
          >
            Daevanion
          </h2>
          {following && (
            <Button size="sm" onClick={() => setFlow('library')}>
              Your guides
            </Button>
          )}
        </header>
        {following ? (
          <>
            <GuideSessionPanel
              key={`${accountId} ${followedId}`}
              accountId={accountId}
              sessionId={followedId}
              onSwitch={(guideKey) =>
                openGuide(
                  guideKey ??
                    library.data?.sessions.find(({ sessionId }) => sessionId === followedId)
                      ?.guideKey,
                )
              }
            />
            {failure}
          </>
        ) : (
          <>
            {failure}
            <SavedGuides
              library={library.data}
              failed={library.isError}
              retry={() => void library.refetch()}
              followedId={followedId}
              busy={busy}
              onImport={() => {
                setError(null);
                setFlow('import');
              }}
              onOpen={openGuide}
              onResume={resumeGuide}
              onForget={forgetGuide}
            />
          </>
        )}
      </>
    );
  }

  return <div className="flex max-w-200 flex-col gap-4 p-4">{screen()}</div>;
}

interface ImportGuideProps {
  onOpen: (handoff: GuideHandoff) => void;
  onLeave: () => void;
  error: string | null;
  onError: (error: string) => void;
}

function ImportGuide({ onOpen, onLeave, error, onError }: ImportGuideProps) {
  const [link, setLink] = useState('');
  const formId = useId();
  const linkId = useId();

  function submit(event: FormEvent) {
    event.preventDefault();
    const handoff = guideHandoff(link);
    if (handoff) onOpen(handoff);
    else onError('This desktop guide link is invalid.');
  }

  return (
    <GuideFlow
      title="Import guide"
      steps={['Guide']}
      step={0}
      onBack={onLeave}
      onCancel={onLeave}
      action={
        <Button type="submit" form={formId} variant="primary" disabled={!link.trim()}>
          Open guide
        </Button>
      }
    >
      <form id={formId} className="flex flex-col gap-1.5" onSubmit={submit}>
        <label htmlFor={linkId} className="font-medium text-sm">
          Desktop guide link
        </label>
        <Input
          id={linkId}
          autoComplete="off"
          spellCheck={false}
          placeholder="Paste the link from a web build"
          value={link}
          onChange={(event) => setLink(event.currentTarget.value)}
        />
        {error && (
          <p role="alert" className="text-destructive text-sm">
            {error}
          </p>
        )}
      </form>
    </GuideFlow>
  );
}
