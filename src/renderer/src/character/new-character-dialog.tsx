import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { gameIcon } from '@/lib/game-art';
import { send } from '../backend/door';
import { characters } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { useCharacterContext } from '../player/use-character-context';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { Dialog } from '../ui/flat/dialog';
import { PageSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import { Picture } from '../ui/picture';
import { ArmoryLink } from './armory/armory-link';
import { GAMES, type NewCharacterGame } from './character-fields';
import { CharacterForm } from './character-form';

interface NewCharacterDialogProps {
  /** Without one, the dialog starts with the choice of a game. */
  game: string | null;
  /** The names of the account's characters, in lower case. */
  ownedNames: ReadonlySet<string>;
  onClose: () => void;
}

const ONE_SECTION = [3];

/** Adds a character to the account, which then follows it. */
export function NewCharacterDialog({ game, ownedNames, onClose }: NewCharacterDialogProps) {
  const [chosen, setChosen] = useState(game);
  const games = useAnswer(characters.games, {});
  const current = GAMES.find(({ slug }) => slug === chosen);
  const back = game ? onClose : () => setChosen(null);
  return (
    <Dialog
      title={current ? `Add a ${current.name} character` : 'Add a character'}
      hint={current ? undefined : 'Your character works here on its own. A guild is optional.'}
      onClose={onClose}
    >
      {!current && (
        <div className="divide-y divide-border">
          <NewCharacterGames onChoose={setChosen} />
        </div>
      )}
      {current?.slug === 'aion-2' && <ArmoryCharacter onBack={back} onClose={onClose} />}
      {current?.slug === 'wow-forever' && (
        <GameForm
          gameId={games.value?.find(({ slug }) => slug === current.slug)?.id}
          loading={!games.known && !games.failed}
          ownedNames={ownedNames}
          onBack={back}
          onClose={onClose}
        />
      )}
    </Dialog>
  );
}

type StepProps = { onBack: () => void; onClose: () => void };

function ArmoryCharacter({ onBack, onClose }: StepProps) {
  async function follow(characterId: string | undefined) {
    if (characterId) await send(characters.follow, { characterId }).catch(() => {});
    onClose();
  }
  return <ArmoryLink framed={false} onCancel={onBack} onLinked={(id) => void follow(id)} />;
}

type GameFormProps = StepProps & {
  gameId: string | undefined;
  loading: boolean;
  ownedNames: ReadonlySet<string>;
};

function GameForm({ gameId, loading, ownedNames, onBack, onClose }: GameFormProps) {
  if (gameId) {
    return (
      <CharacterForm gameId={gameId} ownedNames={ownedNames} onAdded={onClose} onBack={onBack} />
    );
  }
  return (
    <div className="px-5 py-4">
      {loading ? (
        <PageSkeleton sections={ONE_SECTION} label="Loading the game" />
      ) : (
        <LoadFailure
          title="Couldn't load the game"
          action={<Button onClick={onBack}>Back</Button>}
        />
      )}
    </div>
  );
}

/** The dialog for the workspace, which knows the account's characters. */
export function AddCharacterDialog(props: Omit<NewCharacterDialogProps, 'ownedNames'>) {
  const { characters: owned = [] } = useCharacterContext();
  const ownedNames = new Set(owned.map(({ characterName }) => characterName.toLowerCase()));
  return <NewCharacterDialog {...props} ownedNames={ownedNames} />;
}

type NewCharacterGamesProps = {
  onChoose: (game: NewCharacterGame) => void;
  /** With pictures of the games, each row is as high as its picture. */
  art?: Readonly<Partial<Record<string, string>>>;
};

/** The games to choose from, as the rows of a panel. */
export function NewCharacterGames({ onChoose, art }: NewCharacterGamesProps) {
  return GAMES.map(({ slug, name, how }) => {
    const icon = gameIcon({ slug });
    return (
      <button
        key={slug}
        type="button"
        className={cn(
          'flex w-full gap-3 px-5 py-3.5 text-left -outline-offset-2 transition',
          art
            ? 'h-64 items-end bg-center bg-cover pb-5 hover:brightness-115'
            : 'items-center hover:bg-control-hover/60',
        )}
        style={
          art && {
            backgroundImage: `linear-gradient(transparent 30%, var(--color-card) 88%), url("${art[slug]}")`,
          }
        }
        onClick={() => onChoose(slug)}
      >
        {icon && <Picture src={icon} className="size-9 shrink-0 rounded-lg object-cover" />}
        <span className="min-w-0 flex-1">
          <span className="block truncate font-semibold text-sm">{name}</span>
          <span className="block text-pretty text-muted text-xs">{how}</span>
        </span>
        <ChevronRight aria-hidden className={cn('size-4 shrink-0 text-faint', art && 'mb-2.5')} />
      </button>
    );
  });
}
