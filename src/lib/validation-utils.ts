import type { GenericId } from 'convex/values';
import { z } from 'zod';

// Schemas would compile themselves to code, which the pages' content security policy forbids.
z.config({ jitless: true });

export const VALIDATION_LIMITS = {
  NAME_MIN: 1,
  NAME_MAX: 100,
  DESCRIPTION_MAX: 5000,
  SHORT_TEXT_MAX: 255,
  MEDIUM_TEXT_MAX: 1000,
  LONG_TEXT_MAX: 10_000,
  SLUG_MAX: 50,
  ID_MAX: 100,
  URL_MAX: 2048,
  SMALL_INT_MAX: 999,
  MEDIUM_INT_MAX: 999_999,
  LARGE_INT_MAX: 2_147_483_647,
  PERCENTAGE_MAX: 100,
  DAYS_MAX: 365,
  HOURS_MAX: 8760,
  MINUTES_MAX: 525_600,
  SMALL_ARRAY_MAX: 100,
  MEDIUM_ARRAY_MAX: 50,
  LARGE_ARRAY_MAX: 100,
  TAGS_MAX: 20,
  OPTIONS_MAX: 100,
  MAX_QUESTIONS: 20,
  RECORD_MAX_KEYS: 50,
  JSON_DEPTH_MAX: 5,
} as const;

const { NAME_MIN, NAME_MAX, SHORT_TEXT_MAX, SLUG_MAX, ID_MAX } = VALIDATION_LIMITS;

const CONTROLS = /[\u0000-\u001f\u007f]/g;
const CONTROLS_BUT_LINE_BREAKS = /[\u0000-\u0009\u000b\u000c\u000e-\u001f\u007f]/g;

const CHARACTER_NAME = /^[^\u0000-\u001f\u007f<>{}[\]\\/|@#$%^&*()+=~`]*$/;
const ACTIVITY_NAME = /^[^\u0000-\u001f\u007f<>{}\\|@#$%^*=~`]*$/;
const ITEM_NAME = /^[^\u0000-\u001f\u007f<>{}\\|@#$%^*=~`";!]*$/;
const GAME_NAME = /^[^<>{}\\`]*$/;

const CHARACTER_NAME_REFUSAL =
  'Character name contains invalid characters. Please avoid special symbols like < > { } [ ] \\ / | @ # $ % ^ & * ( ) + = ~ `';
const ACTIVITY_NAME_REFUSAL =
  'Activity name contains invalid characters. Please avoid special symbols like < > { } \\ | @ # $ % ^ * = ~ `';
const ITEM_NAME_REFUSAL =
  'Item name contains invalid characters. Please use only letters, numbers, spaces, hyphens, apostrophes, slashes, parentheses, and brackets.';

const atLeast = (length: number) =>
  `Must be at least ${length} character${length === 1 ? '' : 's'}`;
const atMost = (length: number) => `Must be ${length} characters or less`;

const withoutControls = (text: string) => text.replace(CONTROLS, '');

export function baseString(maxLength: number = SHORT_TEXT_MAX) {
  return z.string().max(maxLength, atMost(maxLength)).trim();
}

export function safeString(maxLength?: number) {
  return baseString(maxLength).overwrite(withoutControls);
}

export function safeMarkdown(maxLength?: number) {
  return baseString(maxLength).overwrite((text) => text.replace(CONTROLS_BUT_LINE_BREAKS, ''));
}

export function safeDescription(maxLength: number = VALIDATION_LIMITS.DESCRIPTION_MAX) {
  return safeString(maxLength).optional();
}

export function safeNote(maxLength = 140) {
  return z.string().overwrite(withoutControls).trim().max(maxLength, atMost(maxLength));
}

/** A name that comes from a game: cleaned, then measured. */
export function safeGameEntityName(minLength: number = NAME_MIN, maxLength: number = NAME_MAX) {
  return z
    .string()
    .overwrite(withoutControls)
    .trim()
    .min(minLength, atLeast(minLength))
    .max(maxLength, atMost(maxLength))
    .regex(GAME_NAME, 'Contains unsupported formatting characters');
}

/** A name that a user types. The blanks around it count for its greatest length only. */
function typedName(allowed: RegExp, refusal: string) {
  return (minLength: number = NAME_MIN, maxLength: number = NAME_MAX) =>
    z
      .string()
      .max(maxLength, atMost(maxLength))
      .trim()
      .min(minLength, atLeast(minLength))
      .regex(allowed, refusal);
}

export const safeCharacterName = typedName(CHARACTER_NAME, CHARACTER_NAME_REFUSAL);
export const safeActivityName = typedName(ACTIVITY_NAME, ACTIVITY_NAME_REFUSAL);
export const safeItemName = typedName(ITEM_NAME, ITEM_NAME_REFUSAL);

export function safeSlug() {
  return z
    .string()
    .min(1, 'Slug is required')
    .max(SLUG_MAX, atMost(SLUG_MAX))
    .regex(/^[a-z\d-]*$/, 'Only lowercase letters, numbers, and hyphens are allowed');
}

export function convexIdSchema<Table extends string>(table: Table) {
  return z
    .string()
    .min(1, 'Required')
    .max(ID_MAX)
    .regex(/^[\w-]*$/, `Invalid ${table} id`)
    .transform((id) => id as GenericId<Table>);
}

export function safeDiscordId() {
  return z.string().regex(/^\d{17,19}$/, 'Must be a valid Discord ID');
}

export const safeDiscordChannelId = safeDiscordId;
export const safeDiscordRoleId = safeDiscordId;

export function safeInt(min = 0, max: number = VALIDATION_LIMITS.MEDIUM_INT_MAX) {
  return z
    .number({
      error: ({ input }) => (typeof input === 'number' ? 'Must be a valid number' : undefined),
    })
    .int('Must be a whole number')
    .min(min, `Must be at least ${min}`)
    .max(max, `Must be ${max} or less`);
}

export function safeArray<Element extends z.ZodType>(
  element: Element,
  maxLength: number = VALIDATION_LIMITS.MEDIUM_ARRAY_MAX,
) {
  return z.array(element).max(maxLength);
}

export const idSchema = z.string().max(ID_MAX);
export const guildIdSchema = z.object({ guildId: idSchema });
export const dateSchema = z.date();
export const statusSchema = z.enum(['active', 'inactive', 'pending', 'archived']);
export const sortOrderSchema = z.enum(['asc', 'desc']).default('desc');

export const fileTypeSchema = z.enum([
  'image/jpeg',
  'image/jpg',
  'image/png',
  'image/gif',
  'image/webp',
]);

export function fileSizeSchema(maxSizeMB = 10) {
  return z
    .number()
    .max(maxSizeMB * 1024 * 1024, `File size must be less than ${maxSizeMB}MB`)
    .positive();
}
