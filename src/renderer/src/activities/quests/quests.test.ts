import { expect, test, vi } from 'vitest';
import type { GuildQuest } from '../../backend/functions/quests';
import { questProgress } from './available-quests';
import { evidenceProblem, periodLabel, questTypeLabel } from './quests';

vi.stubGlobal('navigator', { language: 'en-US' });

function quest(type: GuildQuest['type'], done: number, most: number, more = {}): GuildQuest {
  return {
    type,
    maxCompletionsPerPeriod: most,
    memberProgress: {
      currentCompletions: done,
      maxCompletions: most,
      completions: [],
      canComplete: true,
    },
    ...more,
  } as unknown as GuildQuest;
}

test.each([
  [quest('daily', 1, 3), 0, '1/3 today'],
  [quest('daily', 1, 3), 2, '1/3 that period'],
  [quest('one_time', 0, 2), 0, '0/2'],
  [quest('weekly', 0, 1), 0, null],
  [quest('guild_coop', 0, 5), 0, null],
  [quest('buy_order', 0, 1200), 0, '0/1,200 filled'],
  [quest('buy_order', 0, 1, { buyOrderSettings: { totalCompletions: 1 } }), 0, '1/1 filled'],
])('progress of %o at offset %i', (given, offset, text) => {
  expect(questProgress(given, offset)).toBe(text);
});

test.each([
  ['image/png', 8_388_608, null],
  ['image/webp', 8_388_609, 'The screenshot must be 8 MiB or smaller.'],
  ['image/jpeg', 0, "Choose a screenshot that isn't empty."],
  ['image/gif', 0, 'Choose a PNG, JPEG, or WebP screenshot.'],
])('a screenshot of type %s with %i bytes', (type, size, problem) => {
  expect(evidenceProblem({ type, size })).toBe(problem);
});

test('periods and types have names', () => {
  expect([0, 1, 12].map(periodLabel)).toEqual(['This period', 'Last period', '12 periods ago']);
  expect(['guild_coop', 'raid_day'].map(questTypeLabel)).toEqual(['Co-op', 'raid_day']);
});
