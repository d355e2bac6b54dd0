/*
 * Keeps the allowance readings of an account's game characters and the list of those it has
 * hidden. Both recording mutations end in record, which finds a character by allowanceKey and
 * merges what is new into the row. The query returns the same key with each character, and the
 * hidden list holds such keys as plain strings without checking that a character has them.
 */
import { z } from 'zod';
import {
  type AllowanceProfile,
  type AllowanceReadings,
  mergeAllowanceReadings,
} from '@/shared/readings/aion2-allowances';
import { type MutationContext, mutation, query } from '../../define';
import { allowanceCharacters, allowanceKey, hiddenAllowances } from '../../world/readings';

const count = z.number().int().nonnegative();
/**
 * Times follow the same rule as counts: whole numbers from zero up.
 */
const time = count;

const profile = z.strictObject({
  serverId: count.min(1).max(65_535),
  name: z.string().min(1).max(71),
  classId: z
    .string()
    .regex(/^[a-z]{1,32}$/)
    .optional(),
  level: count.min(1).max(99).optional(),
  itemLevel: count.min(1).max(100_000).optional(),
  lastOnlineAt: time.optional(),
});

/**
 * Every group is optional and carries its own readAt, so an upload may tell of some allowances and
 * leave out the rest.
 */
const readings = z.strictObject({
  tickets: z
    .array(
      z.strictObject({
        id: count,
        count,
        bonus: count,
        timeLeftMs: count.optional(),
        readAt: time,
      }),
    )
    .max(1000)
    .optional(),
  daevaPass: z
    .array(z.strictObject({ passId: count, weekXp: count, totalXp: count, readAt: time }))
    .max(8)
    .optional(),
  shopPurchases: z
    .array(z.strictObject({ id: count, bought: count, resetAt: time, readAt: time }))
    .max(1000)
    .optional(),
  kinahToday: z.strictObject({ amount: count, readAt: time }).optional(),
  abyssPointsWeek: z.strictObject({ points: count, limit: count, readAt: time }).optional(),
  dailyMissions: z.strictObject({ taken: count, readAt: time }).optional(),
  membership: z.strictObject({ endsAt: time.nullable(), readAt: time }).optional(),
});

function record(ctx: MutationContext, known: AllowanceProfile, read?: AllowanceReadings) {
  const table = ctx.table(allowanceCharacters);
  const key = allowanceKey(known);
  // The key is computed from the profile and not stored, so the account's rows are searched for
  // it.
  const old = table
    .where({ accountId: ctx.user.id })
    .find((row) => allowanceKey(row.profile) === key);
  if (!old) {
    table.insert({ accountId: ctx.user.id, profile: known, readings: read ?? {} });
    return;
  }
  // Fields missing from the new profile keep their old value: a stored level of 45 survives an
  // upload that names no level.
  table.update(old.id, {
    profile: { ...old.profile, ...known },
    // Another computer may have told of later readings, and this one only of some.
    readings: mergeAllowanceReadings(old.readings, read ?? {}),
  });
}

export const mine = query({
  handler: (ctx) => ({
    characters: ctx
      .table(allowanceCharacters)
      .where({ accountId: ctx.user.id })
      .map((row) => ({
        key: allowanceKey(row.profile),
        profile: row.profile,
        readings: row.readings,
      })),
    hidden: ctx.table(hiddenAllowances).get(ctx.user.id)?.keys ?? [],
  }),
});

export const recordCharacter = mutation({
  args: { profile, readings },
  handler: (ctx, args) => record(ctx, args.profile, args.readings),
});

export const recordRoster = mutation({
  args: { characters: z.array(profile).min(1).max(40) },
  handler(ctx, { characters }) {
    // A roster has profiles but no readings, so known characters keep theirs and new ones start
    // with none.
    for (const character of characters) record(ctx, character);
  },
});

export const setHidden = mutation({
  args: { key: z.string().min(1), hidden: z.boolean() },
  handler(ctx, { key, hidden }) {
    // The row's id is the account's id, so there is one row for each account and no search is
    // needed.
    const table = ctx.table(hiddenAllowances);
    const old = table.get(ctx.user.id);
    // Taking the key out first means that hiding it twice still lists it once.
    const others = old?.keys.filter((other) => other !== key) ?? [];
    const keys = hidden ? [...others, key] : others;
    if (old) table.update(old.id, { keys });
    else table.insert({ id: ctx.user.id, keys });
  },
});
