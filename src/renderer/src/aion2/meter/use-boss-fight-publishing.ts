import { preferences } from '../../backend/functions/preferences';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';

const DETAILS = {
  on: 'Boss fights go to the Armory leaderboard after each dungeon, under your linked character',
  off: 'Fights stay on this PC unless you publish one',
};

/** Null until the account's choice is known. */
export function useBossFightsPublished(): boolean | null {
  return useAnswer(preferences.mine, {}).value?.publishBossFights ?? null;
}

export function useBossFightPublishing() {
  const published = useBossFightsPublished();
  const { running, failure, run } = useOrder(preferences.update, {
    about: 'publishing of boss fights',
    otherwise: 'Could not change this setting. Try again.',
  });
  const checked = running?.publishBossFights ?? published;
  return {
    checked,
    choose: (publishBossFights: boolean) => void run({ publishBossFights }),
    detail: DETAILS[checked ? 'on' : 'off'],
    failure,
  };
}
