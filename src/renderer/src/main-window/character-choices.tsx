import { Check, Plus } from 'lucide-react';
import type { FollowableCharacter } from '../backend/functions/characters';
import { useCharacterContext } from '../player/use-character-context';
import { CharacterAvatar } from '../ui/character-avatar';
import { cn } from '../ui/cn';
import { Failure } from '../ui/failure';
import { Skeleton } from '../ui/flat/skeleton';
import { Radio } from '../ui/radio-group';
import { LoadingSpinner } from '../ui/raised/loading-spinner';

interface CharacterChoicesProps {
  activeCharacterId: string | null;
  onChosen: () => void;
  onAdd: () => void;
}

const ROW =
  'flex h-14 w-full items-center gap-3 rounded-2xl px-2.5 text-left -outline-offset-2 transition-[background-color,opacity]';

/** Chooses the character that the whole app acts for. */
export function CharacterChoices({ activeCharacterId, onChosen, onAdd }: CharacterChoicesProps) {
  const { characters, switchingTo, switchError, switchCharacter } = useCharacterContext();

  if (!characters) {
    return (
      <div role="status" aria-label="Loading characters">
        <ChoiceSkeleton />
        <ChoiceSkeleton />
      </div>
    );
  }

  async function choose(character: FollowableCharacter) {
    const followed = character.characterId === activeCharacterId;
    if (followed || (await switchCharacter(character))) onChosen();
  }

  const add = (
    <button
      type="button"
      className={cn(ROW, 'font-medium text-muted hover:bg-white/5 hover:text-foreground')}
      onClick={onAdd}
    >
      <span className="grid size-8 shrink-0 place-items-center rounded-full border border-white/10">
        <Plus aria-hidden className="size-4" />
      </span>
      Add a character
    </button>
  );
  if (characters.length === 0) return add;

  return (
    <div role="radiogroup" aria-label="Characters" aria-busy={switchingTo !== null}>
      {characters.map((character) => (
        <Choice
          key={character.characterId}
          character={character}
          chosen={character.characterId === activeCharacterId}
          switchingTo={switchingTo}
          onChoose={() => void choose(character)}
        />
      ))}
      <Failure className="px-2.5 py-2 text-xs">{switchError}</Failure>
      {add}
    </div>
  );
}

interface ChoiceProps {
  character: FollowableCharacter;
  chosen: boolean;
  switchingTo: string | null;
  onChoose: () => void;
}

function Choice({ character, chosen, switchingTo, onChoose }: ChoiceProps) {
  const { characterId, characterName, guild, game } = character;
  const busy = switchingTo !== null;
  const switching = switchingTo === characterId;
  return (
    <Radio
      checked={chosen}
      disabled={busy}
      className={cn(
        ROW,
        'cursor-default',
        chosen || switching ? 'bg-white/8' : 'enabled:hover:bg-white/5',
        busy && !switching && 'opacity-50',
      )}
      onClick={onChoose}
    >
      <CharacterAvatar name={characterName} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold">{characterName}</span>
        <span className="block truncate text-muted text-xs">
          {guild?.name ?? 'No guild'} · {game.name}
        </span>
      </span>
      {switching ? (
        <LoadingSpinner role="img" aria-label="Switching" className="size-4 shrink-0 text-muted" />
      ) : (
        chosen && !busy && <Check aria-hidden className="size-4 shrink-0 text-primary" />
      )}
    </Radio>
  );
}

export function ChoiceSkeleton() {
  return (
    <div className="flex h-14 items-center gap-3 px-2.5">
      <Skeleton className="size-8 shrink-0 rounded-full" />
      <div className="flex flex-col gap-1.5">
        <Skeleton className="h-3.5 w-24" />
        <Skeleton className="h-3 w-40" />
      </div>
    </div>
  );
}
