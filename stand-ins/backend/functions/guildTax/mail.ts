/*
 * Stores the tax payments that a guild's bank character took from the mail, along with readings of
 * the bank log. Nothing is written before the captured guild has proved to be the one addressed
 * and the character to be among the bank characters in its tax settings. Both writes leave out
 * what is stored already, so a batch can be sent again.
 */
import { z } from 'zod';
import { member } from '../../access';
import { mutation, refuse } from '../../define';
import { gameGuilds } from '../../world/game-guilds';
import { bankLogs, taxPayments } from '../../world/guild-tax';

const record = z.strictObject({
  clientId: z.string(),
  seq: z.number().int(),
  sender: z.string(),
  copper: z.number().int().positive(),
  kind: z.literal('player'),
  matchedSubject: z.string().optional(),
  subjectMismatch: z.literal(true).optional(),
  takenAt: z.number(),
  sentAt: z.number(),
});

const bankLog = z.strictObject({
  readAt: z.number(),
  entries: z.array(
    z.strictObject({
      kind: z.string(),
      name: z.string().nullable(),
      copper: z.number(),
      hoursAgo: z.number(),
    }),
  ),
});

export const submitMailPayments = mutation({
  args: {
    guildId: z.string(),
    bankCharacterName: z.string(),
    inGameGuildName: z.string(),
    capturedGuildId: z.string(),
    records: z.array(record),
    bankLogs: z.array(bankLog).optional(),
  },
  handler(ctx, { guildId, bankCharacterName, capturedGuildId, records, bankLogs: logs = [] }) {
    member(ctx, guildId);
    if (capturedGuildId !== guildId) {
      refuse('BAD_REQUEST', 'These payments belong to another guild.');
    }
    // A guild without tax settings has no bank characters, so every name is refused for it.
    const { bankCharacters = [] } = ctx.table(gameGuilds).get(guildId)?.tax ?? {};
    if (!bankCharacters.includes(bankCharacterName)) {
      refuse('FORBIDDEN', `${bankCharacterName} isn't a bank character of this guild.`);
    }
    const payments = ctx.table(taxPayments);
    // A payment is known by clientId and seq together; its sender and amount aren't compared.
    const fresh = records.filter(({ clientId, seq }) => !payments.find({ clientId, seq }));
    for (const { clientId, seq, sender, copper, takenAt } of fresh) {
      payments.insert({ guildId, clientId, seq, sender, copper, takenAt });
    }
    for (const log of logs) {
      const known = { guildId, bankCharacterName, readAt: log.readAt };
      // A log with the same guild, character and reading time is skipped whole, not merged.
      if (!ctx.table(bankLogs).find(known)) ctx.table(bankLogs).insert({ ...known, ...log });
    }
    return { skipped: records.length - fresh.length };
  },
});
