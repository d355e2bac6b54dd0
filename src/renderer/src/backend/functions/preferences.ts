import { boolean, maybe, record } from '@/shared/readers';
import { order, question } from '../door';

/** What an account has chosen for all of its computers. */
export const preferences = {
  mine: question('userPreferences:preferences').answers(
    record({ publishBossFights: maybe(boolean) }),
  ),

  update: order<{ publishBossFights: boolean }>('userPreferences:update'),
};
