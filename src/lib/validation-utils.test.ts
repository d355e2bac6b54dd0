import { expect, test } from 'vitest';
import type { z } from 'zod';
import {
  baseString,
  convexIdSchema,
  fileSizeSchema,
  safeActivityName,
  safeCharacterName,
  safeDiscordId,
  safeGameEntityName,
  safeInt,
  safeItemName,
  safeMarkdown,
  safeNote,
  safeSlug,
  safeString,
  sortOrderSchema,
} from './validation-utils';

const GAME_NAME_REFUSAL = 'Contains unsupported formatting characters';

test.each<[string, z.ZodType, unknown, unknown]>([
  ['text at its limit', baseString(), 'a'.repeat(255), 'a'.repeat(255)],
  ['text around which blanks are cut', safeString(), ' a\u0000\t\nb\u007f ', 'ab'],
  ['markdown that keeps its line breaks', safeMarkdown(), 'a\tb\r\n\u007f😀 c', 'ab\r\n😀 c'],
  ['a note that fits once it is clean', safeNote(2), ' \u0007ab \n', 'ab'],
  ['a game name with signs', safeGameEntityName(), '\u0001 Ash & @Thorn! ', 'Ash & @Thorn!'],
  ['an item name with signs', safeItemName(), "Mira's [Ore] (2/3) & +1", "Mira's [Ore] (2/3) & +1"],
  ['an activity name with signs', safeActivityName(), 'Raid [2/3]!', 'Raid [2/3]!'],
  ['an id', convexIdSchema('guilds'), 'aZ_9-'.repeat(20), 'aZ_9-'.repeat(20)],
  ['a missing order', sortOrderSchema, undefined, 'desc'],
])('accepts %s', (_, schema, value, result) => {
  expect(schema.parse(value)).toBe(result);
});

test.each<[string, z.ZodType, unknown, string]>([
  ['a text over its limit', baseString(), 'a'.repeat(256), 'Must be 255 characters or less'],
  ['a text that only trimming would fit', baseString(2), 'ab ', 'Must be 2 characters or less'],
  ['a game name of nothing', safeGameEntityName(), ' \u0007 ', 'Must be at least 1 character'],
  ['an item name of a blank', safeItemName(), ' ', 'Must be at least 1 character'],
  ['a short game name', safeGameEntityName(2), ' a ', 'Must be at least 2 characters'],
  ['a game name with formatting', safeGameEntityName(), 'a{b', GAME_NAME_REFUSAL],
  ['a character name with a bracket', safeCharacterName(), 'Mira[x]', 'Character name contains'],
  ['an activity name with a pipe', safeActivityName(), 'a|b', 'Activity name contains'],
  ['an item name with a mark', safeItemName(), 'Ore!', 'Item name contains'],
  ['an item name with a line break', safeItemName(), 'a\nb', 'Item name contains'],
  ['an empty id', convexIdSchema('guilds'), '', 'Required'],
  ['an id with a dot', convexIdSchema('guilds'), 'a.b', 'Invalid guilds id'],
  ['an empty slug', safeSlug(), '', 'Slug is required'],
  ['a Discord id with a line break', safeDiscordId(), `${'1'.repeat(18)}\n`, 'Must be a valid Dis'],
  ['half a number', safeInt(), 1.5, 'Must be a whole number'],
  ['no number', safeInt(), Number.NaN, 'Must be a valid number'],
  ['a number over its limit', safeInt(1, 9), 10, 'Must be 9 or less'],
  ['a large file', fileSizeSchema(), 10_485_761, 'File size must be less than 10MB'],
])('refuses %s, for one reason', (_, schema, value, message) => {
  const { error } = schema.safeParse(value);
  expect(JSON.parse(error!.message)).toEqual([
    expect.objectContaining({ path: [], message: expect.stringContaining(message) }),
  ]);
});
