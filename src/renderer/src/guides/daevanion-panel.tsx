import { characterLinkSuggestion } from '@/shared/readings/observed-character';
import { characters } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { useCharacterObservation } from '../character/armory/character-observation';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { focusGuideHeading, GuideFlow } from './guide-flow';
import { SavedGuides } from './guide-library';
import { GuideSessionPanel } from './guide-session-panel';
import { GuideSetup } from './guide-setup';
import { ImportGuide } from './import-guide';
import { useAccountGuides } from './use-account-guides';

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
  const linked = useAnswer(characters.linked, {}).value;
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

/** The account's guides: chosen, started and followed. */
export function DaevanionPanel({
  accountId,
  activeCharacter,
  onOpenCharacter,
}: DaevanionPanelProps) {
  const activeCharacterId = useActiveCharacterId(activeCharacter);
  const guides = useAccountGuides(accountId);
  const { flow, opened, choices, library, followedId, busy, error, leave, openGuide } = guides;

  const failure = <Failure className="text-sm">{error}</Failure>;

  function screen() {
    if (flow === 'import') {
      return (
        <ImportGuide
          onOpen={guides.receive}
          onLeave={leave}
          error={error}
          onError={guides.setError}
        />
      );
    }
    if (flow === 'guide' && !opened.known) {
      return (
        <GuideFlow title="Open guide" steps={['Guide']} step={0} onBack={leave} onCancel={leave}>
          {opened.failed ? (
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
    if (flow === 'guide' && opened.known) {
      const { guideKey, snapshot } = opened.value;
      return (
        <GuideSetup
          key={guideKey}
          snapshot={snapshot}
          choices={choices}
          activeCharacterId={activeCharacterId}
          busy={busy}
          error={error}
          onStart={guides.startGuide}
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
            <Button size="sm" onClick={guides.showLibrary}>
              Your guides
            </Button>
          )}
        </header>
        {following ? (
          <>
            <GuideSessionPanel
              key={followedId}
              accountId={accountId}
              sessionId={followedId}
              onSwitch={(guideKey) =>
                openGuide(
                  guideKey ??
                    library.value?.sessions.find(({ sessionId }) => sessionId === followedId)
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
              library={library}
              followedId={followedId}
              busy={busy}
              onImport={guides.importGuide}
              onOpen={openGuide}
              onResume={guides.resumeGuide}
              onForget={guides.forgetGuide}
            />
          </>
        )}
      </>
    );
  }

  return <div className="flex max-w-200 flex-col gap-4 p-4">{screen()}</div>;
}
