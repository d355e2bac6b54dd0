import { maybe, only, record } from '@/shared/readers';
import { order, question } from '../door';

/** What an account has chosen for all of its computers. */
export const preferences = {
  mine: question('userPreferences:preferences').answers(
    record({ publishBossFights: maybe(only((value) => typeof value === 'boolean')) }),
  ),

  update: order<{ publishBossFights: boolean }>('userPreferences:update'),
};
