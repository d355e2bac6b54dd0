/*
 * Shows which character the game saved last, how it stands with its guild and whether it is the
 * one being played. Three sources meet here: the admission state passed in, the saved snapshot as
 * a fallback for the name, and the live session for the character in game. The status text is
 * worked out apart from the drawing and puts trouble before answers. When there is something to do
 * about the guild, a button to the home screen takes the place of the time of the save.
 */
import type { AdmissionStatus, InGameAdmission } from '../backend/functions/admission';
import { memberClass, useGameClasses } from '../guild/game-classes';
import { ClassName, MemberAvatar } from '../guild/member-avatar';
import { wowForeverAddon } from '../player/addon/game-addons';
import { inGameCharacterName, useSavedGameSnapshot } from '../player/addon/use-saved-game-snapshot';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { StatusBadge } from '../ui/status-badge';
import { namesakeChoices } from './in-game-admission';
import { DATE_TIME_FORMAT } from './operation-row';
import { type InGameAdmissionState, suggestsAdmission } from './use-in-game-admission';
import { useWowForeverSession } from './use-wow-forever-session';

/**
 * The Record type makes the compiler ask for an entry for each status, so a newly added one can't
 * be forgotten. Null means that the row says nothing.
 */
const STATUS_WORDS: Readonly<Record<AdmissionStatus, string | null>> = {
  follow: null,
  join: 'Ready to join',
  apply: 'Application required',
  pending: 'Application pending',
  chooseCharacter: 'Multiple character matches',
  closed: "Can't join",
  elsewhere: 'In another guild',
  taken: 'Already linked',
  full: 'Guild full',
  none: 'Guild not linked',
};

/** Where the saved character stands with its guild; nothing to say about a member. */
export function saveStatus(admission: InGameAdmission): string | null {
  // 'chooseCharacter' has two wordings. The player is asked to choose only if namesakeChoices
  // finds something to choose between; otherwise the table's "Multiple character matches" is used.
  const choosing =
    admission.status === 'chooseCharacter' && namesakeChoices(admission).kind === 'choose';
  return choosing ? 'Character choice needed' : STATUS_WORDS[admission.status];
}

/**
 * The first match wins, so an earlier admission isn't shown as current beside an unreadable save
 * or a failed check. With neither trouble nor an admission, an observation gives no text and its
 * absence reads "No guild".
 */
function statusOf({ invalidSave, error, admission, observation }: InGameAdmissionState) {
  if (invalidSave) return { text: 'Unreadable save · /reload in WoW', warning: true };
  if (error) return { text: 'Sync check failed', warning: true };
  if (admission) return { text: saveStatus(admission), warning: false };
  return { text: observation ? null : 'No guild', warning: false };
}

type CharacterSaveRowProps = {
  admission: InGameAdmissionState;
  accountImageUrl: string | null;
  followedCharacterId: string | null;
  onOpenHome: () => void;
};

/** The character that the game saved last, and whether that is the one being played. */
export function CharacterSaveRow({
  admission: state,
  accountImageUrl,
  followedCharacterId,
  onOpenHome,
}: CharacterSaveRowProps) {
  const { snapshot } = useSavedGameSnapshot();
  const classes = useGameClasses(wowForeverAddon.id);
  const liveName = useWowForeverSession()?.characterName ?? null;
  const { observation, admission, connection } = state;
  // The snapshot still gives a name when there is no observation, as for a character without a
  // guild.
  const name = observation?.characterName ?? inGameCharacterName(snapshot);
  const gameClass = memberClass(classes, observation?.classFile);
  // Letter case is ignored, so a save of "mirawen" matches a session of "MIRAWEN". Without a
  // session the left side is undefined and equals no name.
  const inGame = !!name && liveName?.toLowerCase() === name.toLowerCase();
  const status = statusOf(state);
  // The admission's name for the guild goes before the one in the save. Without an observation no
  // guild is named.
  const guildName = observation && (admission?.guild?.name ?? observation.guildName);
  // The account picture needs a linked connection. The hint to reload shows whenever the live
  // character isn't the saved one, which includes having no save yet.
  return (
    <div className="flex items-center gap-3 px-3.5 py-3">
      <span className="grid size-9 shrink-0 place-items-center">
        <MemberAvatar
          name={name ?? liveName ?? '?'}
          imageUrl={connection.kind === 'linked' ? accountImageUrl : null}
          gameClass={gameClass}
          size={name ? 'md' : 'sm'}
        />
      </span>
      <div className="min-w-0 flex-1">
        {name ? (
          <>
            <div className="flex items-center gap-2">
              <ClassName name={name} gameClass={gameClass} className="font-semibold text-sm" />
              {inGame && <StatusBadge tone="success">In game</StatusBadge>}
            </div>
            {(guildName || status.text) && (
              <p className="text-muted text-xs leading-5">
                {guildName}
                {guildName && status.text && ' · '}
                <span className={cn(status.warning && 'text-warning')}>{status.text}</span>
              </p>
            )}
          </>
        ) : (
          <>
            <p className="font-semibold text-sm">No character saved</p>
            {!liveName && (
              <p className="text-muted text-xs leading-5">Log in to WoW, then /reload.</p>
            )}
          </>
        )}
        {liveName && !inGame && (
          <p className="text-muted text-xs leading-5">Playing {liveName} · /reload to save</p>
        )}
      </div>
      {suggestsAdmission(state, followedCharacterId) ? (
        <Button
          size="sm"
          onClick={() => {
            // Comes before the move to the home screen, because the prompt there renders nothing
            // while the state is dismissed.
            state.restore();
            onOpenHome();
          }}
        >
          {state.dismissed ? 'Show on Home' : 'Open on Home'}
        </Button>
      ) : (
        snapshot?.updatedAt && <SavedAt time={snapshot.updatedAt} />
      )}
    </div>
  );
}

/**
 * Takes milliseconds, as Date does. toISOString throws on an invalid date, so the time must be a
 * finite number within the range of Date.
 */
function SavedAt({ time }: { time: number }) {
  const date = new Date(time);
  return (
    <time dateTime={date.toISOString()} className="shrink-0 text-faint text-xs">
      Saved {DATE_TIME_FORMAT.format(date)}
    </time>
  );
}
