import { list, maybe, maybeWords, record, text, words } from '@/shared/readers';
import { question } from '../door';

export const gameData = {
  config: question<{ gameSlug: string; configType: string; configKey: string }>(
    'gameData:publicGameConfig',
  ).answers(maybe(record({ gameId: maybe(text) }))),

  characterClasses: question<{ gameId: string }>('gameData:characterClasses').answers(
    list(
      record({
        classKey: words,
        metadata: record({
          label: words,
          icon: maybeWords,
          color: maybeWords,
          specializations: list(record({ value: words, label: words, icon: maybeWords })),
        }),
      }),
    ),
  ),
};
