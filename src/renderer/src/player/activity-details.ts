import { activities } from '../backend/functions/activities';
import { useAnswer } from '../backend/use-answer';
import { useFollowedCharacter } from './followed-character';

/** Follows the details of an activity for the followed character. */
export function useActivityDetails(activityId: string | null) {
  const character = useFollowedCharacter();
  return useAnswer(
    activities.details,
    character && activityId
      ? { guildId: character.guildId, characterId: character.characterId, activityId }
      : null,
  );
}
