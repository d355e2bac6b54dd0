import { characters } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';

/** The account's characters; the backend keeps which of them the app follows. */
export function useCharacterContext() {
  const { value } = useAnswer(characters.followable, {});
  const { run, running, failure } = useOrder(characters.follow, {
    about: 'the followed character',
    otherwise: "Couldn't switch character. Try again.",
  });
  return {
    characters: value,
    switchingTo: running?.characterId ?? null,
    switchError: failure,
    /** Tells whether it worked; it never fails otherwise. */
    switchCharacter: ({ characterId }: { characterId: string }) => run({ characterId }),
  };
}
