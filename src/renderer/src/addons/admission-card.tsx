/*
 * Draws the card for the guild that a player was seen in, with the one action that fits the
 * admission status. The characters that could be meant are sorted out first, and that result is
 * shared: it decides the colour of the name, whether the picker appears and what the choice case
 * offers. Joining, applying and renaming call back into the admission state passed in, while
 * switching goes through the character context. A likely match comes before the status and puts a
 * question about renaming in place of the usual offer.
 */
import { useMutation } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { InGameAdmission } from '../backend/functions/admission';
import { type GameClass, memberClass, useGameClasses } from '../guild/game-classes';
import { ClassName, MemberAvatar } from '../guild/member-avatar';
import { wowForeverAddon } from '../player/addon/game-addons';
import { useCharacterContext } from '../player/use-character-context';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { namesakeChoices } from './in-game-admission';
import { matchesSave, NamesakePicker } from './namesake-picker';
import { ExternalIcon, Facts, Spinner } from './prompt-parts';
import type { InGameAdmissionState } from './use-in-game-admission';

/**
 * Gives lists such as "Tank, Healer, and Raider". One formatter is built at load and reused, as
 * building one costs far more than a call to format.
 */
export const ROLE_LIST = new Intl.ListFormat('en', { style: 'long', type: 'conjunction' });

/** The characters that the user can tell apart, first those that look like the saved one. */
export function useNamesakes({ admission, observation, chosenCharacterId }: InGameAdmissionState) {
  const classes = useGameClasses(wowForeverAddon.id);
  const saved = {
    savedClass: observation?.classFile ?? null,
    savedLevel: observation?.level ?? null,
  };
  // Any kind but 'choose' leaves the list empty, so there is no picking even if the admission
  // carries characterChoices.
  const told = namesakeChoices(admission).kind === 'choose';
  const choices = (told && admission?.characterChoices) || [];
  const matching = choices.filter((choice) => matchesSave(choice, saved, classes));
  // Both groups keep the order they came in. With choices A, B and C of which only C matches the
  // save, the result is C, A, B.
  const sorted = [...matching, ...choices.filter((choice) => !matching.includes(choice))];
  // Undefined when nothing was chosen, and also when the chosen id isn't among the current
  // choices.
  const chosen = sorted.find(({ characterId }) => characterId === chosenCharacterId);
  // A single choice is no question, so picking needs at least two. The class is that of the chosen
  // character, or the saved one when there is no choice or its class is missing.
  return {
    ...saved,
    choices: sorted,
    picking: sorted.length > 1,
    chosen,
    gameClass: memberClass(classes, chosen?.className ?? saved.savedClass),
  };
}

type Namesakes = ReturnType<typeof useNamesakes>;

type WhoProps = { name: string; namesakes: Namesakes };

/** Whom it is about, without a colour while that may be one of several. */
export function Who({ name, namesakes: { picking, chosen, gameClass } }: WhoProps) {
  // A class colour would claim to know which namesake is meant, so it waits for the choice.
  const tint: GameClass | null = picking && !chosen ? null : gameClass;
  return <ClassName name={name} gameClass={tint} className="inline font-medium" />;
}

/**
 * Facts that don't apply are empty strings, not left out, so the array has three entries whatever
 * the input. A known character without roles gives three blanks. Discord roles are mentioned only
 * along with role names.
 */
function joinFacts({ character, roleNames = [], syncsDiscordRoles }: InGameAdmission) {
  const roles = roleNames.length > 0;
  return [
    character.id ? '' : 'New character',
    roles ? `Joins as ${ROLE_LIST.format(roleNames)}` : '',
    roles && syncsDiscordRoles ? 'Discord roles sync' : '',
  ];
}

/**
 * What the card shows for one status. Without an action, only the card's own controls remain to
 * press.
 */
interface Offer {
  facts: string[];
  action?: ReactNode;
  /** What went wrong with it. */
  feedback?: string | null;
}

type AdmissionCardProps = {
  state: InGameAdmissionState;
  admission: InGameAdmission;
  guild: NonNullable<InGameAdmission['guild']>;
  characterName: string;
  /** Nobody, when it is about the followed character. */
  who: ReactNode;
  namesakes: Namesakes;
  followedCharacterId: string | null;
};

/** The guild that the player was seen in, and what the account can do about it. */
export function AdmissionCard({
  state,
  admission,
  guild,
  characterName,
  who,
  namesakes,
  followedCharacterId,
}: AdmissionCardProps) {
  const { characters, switchingTo, switchError, switchCharacter } = useCharacterContext();
  // The call ignores the save key. It is passed so that review.variables can later tell which save
  // a failure belongs to.
  const review = useMutation({
    mutationFn: (_save: string | null) => window.bvVantor.openCharacters(),
  });
  const { refreshing, joining, automaticLinking, applying, likelyMatch, saveKey } = state;
  const { picking } = namesakes;
  // Undefined until the characters are there, or when the admission's character isn't among them.
  // Switching is disabled then, and an application is opened with null for the character.
  const owned = characters?.find(({ characterId }) => characterId === admission.character.id);
  // True during a switch to any character. The button compares ids before it says that this one is
  // being switched to.
  const switching = switchingTo !== null;

  // Runs on each render without a likely match, so the facts and the disabled flags follow the
  // state.
  function offer(): Offer {
    const message = admission.message ?? '';
    switch (admission.status) {
      case 'follow':
        return {
          facts: [state.automaticallyLinked ? 'Joined automatically' : 'Already a member'],
          feedback: switchError,
          action: (
            <Button
              size="sm"
              aria-label={`Switch to ${characterName}`}
              disabled={!owned || switching || refreshing}
              onClick={() => owned && void switchCharacter(owned)}
            >
              {owned && switchingTo === owned.characterId ? (
                <>
                  <Spinner />
                  Switching…
                </>
              ) : (
                'Switch'
              )}
            </Button>
          ),
        };
      // The label tests automaticLinking before joining, so it reads "Linking…" when both are set.
      case 'join':
        return {
          facts: joinFacts(admission),
          feedback: state.joinError,
          action: (
            <Button
              size="sm"
              variant="primary"
              disabled={joining || refreshing}
              onClick={() => state.join(guild.id)}
            >
              {joining && <Spinner />}
              {automaticLinking ? 'Linking…' : joining ? 'Joining…' : 'Join guild'}
            </Button>
          ),
        };
      // After opening, the note about the browser replaces the message. The character goes along
      // only if it is owned and not the followed one; otherwise null is passed.
      case 'apply':
        return {
          facts: [state.applicationOpened ? 'Opened in your browser' : message],
          feedback: state.applicationError,
          action: (
            <Button
              size="sm"
              variant="primary"
              disabled={applying || switching || refreshing}
              onClick={() =>
                state.openApplication(
                  guild.id,
                  owned && owned.characterId !== followedCharacterId ? owned : null,
                )
              }
            >
              {applying ? <Spinner /> : <ExternalIcon />}
              {admission.applicationKind === 'alt' ? 'Request alt' : 'Apply'}
            </Button>
          ),
        };
      // With namesakes to tell apart, the picker below the header is the way to act, so no button
      // is offered. Otherwise the player is sent to their characters to sort it out. An error from
      // that shows only while its save key is still the current one, so a newer save clears it
      // without a reset.
      case 'chooseCharacter':
        if (picking) return { facts: ['Choose your character'] };
        return {
          facts: ['Matches more than one of your characters'],
          feedback:
            review.isError && review.variables === saveKey
              ? "Couldn't open your characters. Try again."
              : null,
          action: (
            <Button
              size="sm"
              variant="primary"
              disabled={review.isPending}
              onClick={() => review.mutate(saveKey)}
            >
              {review.isPending ? <Spinner /> : <ExternalIcon />}
              Review characters
            </Button>
          ),
        };
      // Reached by statuses without an action, for example 'full' when the card is shown because
      // there are namesakes to pick from.
      default:
        return { facts: [message] };
    }
  }

  // With a likely match, offer() isn't called at all. The facts stay empty because the question in
  // the card takes their place.
  const { facts, action, feedback } = likelyMatch
    ? {
        facts: [],
        feedback: state.adoptError,
        action: (
          <Button
            size="sm"
            variant="primary"
            disabled={state.adopting || joining || refreshing}
            onClick={() => state.adoptName(guild.id)}
          >
            {state.adopting && <Spinner />}
            {state.adopting ? 'Renaming…' : `Rename to ${characterName}`}
          </Button>
        ),
      }
    : offer();

  // The avatar goes without a class for as long as there is a picker, even after a choice, whereas
  // the name regains its colour then. The picker is disabled during a join or an application, so
  // the character can't be changed halfway through.
  return (
    <section
      aria-label={guild.name}
      className="bv-card flex flex-col gap-3 rounded-2xl px-3.5 py-3"
    >
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <MemberAvatar
          name={characterName}
          imageUrl={null}
          gameClass={picking ? null : namesakes.gameClass}
        />
        <div className="min-w-48 flex-1">
          <p className="truncate font-semibold text-sm">{guild.name}</p>
          <p className="text-pretty text-muted text-xs leading-5">
            {likelyMatch ? (
              <>
                {who && <>{who} · </>}Is this your character{' '}
                <strong className="font-semibold text-foreground">{likelyMatch.name}</strong>?
              </>
            ) : (
              <Facts who={who} facts={facts} />
            )}
          </p>
        </div>
        <div className="ml-auto flex shrink-0 items-center gap-2">
          {refreshing && (
            <span role="status" aria-label="Checking" className="text-muted">
              <Spinner />
            </span>
          )}
          {action}
          {likelyMatch ? (
            <Button
              size="sm"
              variant="ghost"
              disabled={state.adopting}
              onClick={state.declineMatch}
            >
              Different character
            </Button>
          ) : (
            <Button size="sm" variant="ghost" disabled={automaticLinking} onClick={state.dismiss}>
              Not now
            </Button>
          )}
        </div>
      </div>
      {picking && (
        <NamesakePicker
          label={`Which ${characterName} are you playing?`}
          choices={namesakes.choices}
          savedClass={namesakes.savedClass}
          savedLevel={namesakes.savedLevel}
          chosenId={state.chosenCharacterId}
          disabled={joining || applying}
          onChoose={state.chooseCharacter}
        />
      )}
      <Failure className="text-xs leading-5">{feedback}</Failure>
    </section>
  );
}
