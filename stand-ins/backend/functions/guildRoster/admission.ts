/*
 * Decides whether a character seen in the game can enter the guild it was seen with, and carries
 * out the entry. admissionOf turns the observed names into one status. The query returns that
 * answer as it is, while joining and adopting a name work it out again and refuse if it no longer
 * fits what the caller sends. Names are compared by their rosterNameKey, and a guild is looked for
 * in the guilds table before the neighbours.
 */
import { z } from 'zod';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { guildOf, ownCharacter } from '../../access';
import { action, mutation, type QueryContext, query, refuse } from '../../define';
import { accounts } from '../../world/accounts';
import { type Character, characters, WOW_REALM } from '../../world/characters';
import { classLabel } from '../../world/classes';
import { guilds, memberships } from '../../world/guilds';
import { WOW_CLASSES } from '../../world/names';
import { neighbourApplications, neighbours } from '../../world/neighbours';

const GAME = 'wow-forever';

const seen = {
  characterName: z.string().min(1).max(50),
  guildName: z.string().min(1).max(100),
  classFile: z.string().nullable(),
  level: z.number().int().nullable(),
  faction: z.enum(['alliance', 'horde', 'neutral']).nullable(),
};

type Seen = z.output<z.ZodObject<typeof seen>>;

const sameName = (one: string, other: string) => rosterNameKey(one) === rosterNameKey(other);

/**
 * The class file is put in lower case first, so "WARRIOR" finds the id warrior. Null and an
 * unknown class both give undefined, which callers have to handle.
 */
function classOf({ classFile }: Seen) {
  return WOW_CLASSES.find(({ id }) => id === classFile?.toLowerCase());
}

/**
 * May return several characters, since one account can hold the same name more than once;
 * admissionOf then asks for a choice.
 */
function charactersNamed(ctx: QueryContext, name: string, accountId: string | null) {
  return ctx
    .table(characters)
    .where(
      (row) => row.gameSlug === GAME && row.accountId === accountId && sameName(row.name, name),
    );
}

function choice(ctx: QueryContext, { id, level, classId, realm }: Character) {
  return {
    characterId: id,
    level,
    className: classLabel(GAME, classId),
    region: 'EU',
    realm: realm ?? '',
    guildName: guildOf(ctx, id)?.name ?? null,
  };
}

/** A member of the guild that was probably renamed: one of the caller's, and of the same class. */
function likelyMatch(ctx: QueryContext, observed: Seen, guildId: string) {
  // Without a known class, job is undefined and equals no character's class, so nobody is
  // suggested.
  const job = classOf(observed);
  const match = ctx
    .table(memberships)
    .where({ guildId, accountId: ctx.user.id })
    .map(({ characterId }) => ctx.table(characters).get(characterId))
    .find((character) => character && character.classId === job?.id);
  return match ? { characterId: match.id, name: match.name } : null;
}

function neighbourAdmission(ctx: QueryContext, guildId: string, character: { name: string }) {
  // The id has to be a neighbour's. admissionOf ensures this by coming here only when the guilds
  // table had no guild of that name.
  const { name, admission } = ctx.table(neighbours).get(guildId)!;
  const applied = ctx.table(neighbourApplications).find({ guildId, accountId: ctx.user.id });
  return {
    status: applied ? 'pending' : admission,
    guild: { id: guildId, name },
    character,
    message: {
      apply: 'An officer reads every application.',
      closed: "The guild isn't taking anyone in.",
      full: 'Every place is taken.',
    }[admission],
  };
}

function admissionOf(ctx: QueryContext, observed: Seen, characterId?: string) {
  const { characterName, guildName } = observed;
  const named = (guild: { name: string }) => sameName(guild.name, guildName);
  // A guild in the guilds table wins over a neighbour of the same name. For a neighbour, guild
  // stays undefined, which is how the later steps tell the two apart.
  const guild = ctx.table(guilds).find((row) => row.gameSlug === GAME && named(row));
  const found = guild ?? ctx.table(neighbours).find(named);
  if (!found) return { status: 'none', guild: null, character: { name: characterName } };

  const own = charactersNamed(ctx, characterName, ctx.user.id);
  const at = { guild: { id: found.id, name: found.name }, character: { name: characterName } };
  // With one character of that name, the characterId sent doesn't matter. With two, it has to be
  // the id of one of them, or the caller gets both back as choices.
  const character = own.length > 1 ? own.find(({ id }) => id === characterId) : own[0];
  if (own.length > 1 && !character) {
    return {
      ...at,
      status: 'chooseCharacter',
      characterChoices: own.map((row) => choice(ctx, row)),
    };
  }
  // From here on the answer has the character's stored name and id, or the observed name and a
  // null id if the caller has no such character.
  const known = {
    ...at,
    character: { id: character?.id ?? null, name: character?.name ?? characterName },
    ...(own.length > 1 && { characterChoices: own.map((row) => choice(ctx, row)) }),
  };
  // The character's present guild is settled before the neighbour's admission, so someone who is
  // in another guild gets 'elsewhere' even if the guild seen is a neighbour.
  const current = character && guildOf(ctx, character.id);
  if (current?.id === found.id) {
    const pending = ctx.table(memberships).find({ characterId: character!.id, status: 'pending' });
    return { ...known, status: pending ? 'pending' : 'follow' };
  }
  if (current) {
    const message = `${character!.name} is in ${current.name}.`;
    return { ...known, status: 'elsewhere', message };
  }
  if (!guild) return { ...known, ...neighbourAdmission(ctx, found.id, known.character) };

  // Looks for a member of this guild with the observed name who isn't the caller's. The accountId
  // is null if the roster lists the character but nobody has claimed it.
  const namesake = ctx.table(memberships).find(({ guildId, accountId, characterId: id }) => {
    const row = ctx.table(characters).get(id);
    const another = guildId === guild.id && accountId !== ctx.user.id;
    return another && !!row && sameName(row.name, characterName);
  });
  // A namesake with an account blocks the join; one without an account is what makes the automatic
  // join below possible.
  if (namesake?.accountId) {
    return { ...known, status: 'taken', message: 'Another account plays this character.' };
  }
  // A likely match is looked for only if the caller has no character of this name and the roster
  // doesn't list one either, because then the name may be a new one for a character they already
  // have.
  return {
    ...known,
    status: 'join',
    roleNames: ['Member'],
    syncsDiscordRoles: true,
    likelyMatch: character || namesake ? null : likelyMatch(ctx, observed, guild.id),
    // Only whom the guild's roster already lists is let in without being asked.
    automatic: namesake ? { userId: ctx.user.id, characterId: namesake.characterId } : null,
  };
}

export const inGameAdmission = query({
  args: { ...seen, characterId: z.string().optional() },
  handler: (ctx, { characterId, ...observed }) => admissionOf(ctx, observed, characterId),
});

export const joinInGameGuild = action({
  args: {
    ...seen,
    guildId: z.string(),
    characterId: z.string().optional(),
    automatic: z.strictObject({ userId: z.string(), characterId: z.string() }).optional(),
  },
  handler: (ctx, { guildId, characterId, automatic, ...observed }) =>
    ctx.transact(() => {
      // The answer the client got earlier may be out of date, so it is worked out again in the
      // same transaction as the writes.
      const admission = admissionOf(ctx, observed, characterId);
      if (admission.status !== 'join' || admission.guild?.id !== guildId) {
        refuse('CONFLICT', "The guild can't take this character in.");
      }
      const listed = 'automatic' in admission ? admission.automatic : null;
      // A caller who wants the automatic join has to name the very character that is listed.
      // Without automatic the check is skipped, but a listed character is still used below.
      if (automatic && automatic.characterId !== listed?.characterId) {
        refuse('CONFLICT', 'This character has to join by hand.');
      }
      const own = 'id' in admission.character ? admission.character.id : null;
      const accountId = ctx.user.id;
      // The caller's own character comes first, then a listed one, which is given to the account.
      // Otherwise a new one is made from what was seen, falling back to warrior, dps and level 1
      // where the class or level is unknown.
      const { id } = own
        ? ownCharacter(ctx, own)
        : listed
          ? ctx.table(characters).update(listed.characterId, { accountId })
          : ctx.table(characters).insert({
              accountId,
              gameSlug: GAME,
              name: observed.characterName,
              serverId: null,
              realm: WOW_REALM,
              classId: classOf(observed)?.id ?? 'warrior',
              role: classOf(observed)?.role ?? 'dps',
              level: observed.level ?? 1,
              itemLevel: 1,
              combatPower: null,
              createdAt: ctx.now,
            });
      const membership = { accountId, status: 'active', lastActiveAt: ctx.now } as const;
      // The game's roster may list the character already, without knowing whose it is.
      const place =
        listed && ctx.table(memberships).find({ guildId, characterId: listed.characterId });
      // A listed membership keeps its rank and joining date. It gets the account, the active
      // status and the character, which can be the caller's own instead of the listed one.
      if (place) ctx.table(memberships).update(place.id, { ...membership, characterId: id });
      else {
        // The new membership becomes the main one only if the account has no main in this guild
        // yet.
        const main = !ctx.table(memberships).find({ guildId, accountId, isMain: true });
        ctx.table(memberships).insert({
          ...membership,
          guildId,
          characterId: id,
          rankId: `${guildId}-member`,
          isMain: main,
          joinedAt: ctx.now,
        });
      }
      // Joining by hand makes the account follow the new character. An automatic join does so only
      // if the account follows nobody yet, so it doesn't switch characters unasked.
      if (!automatic || !ctx.user.followedCharacterId) {
        ctx.table(accounts).update(accountId, { followedCharacterId: id });
      }
    }),
});

export const adoptInGameName = mutation({
  args: { ...seen, guildId: z.string(), memberCharacterId: z.string() },
  handler(ctx, { guildId, memberCharacterId, ...observed }) {
    // Only a 'join' answer has a likelyMatch, so with any other status match is null and the name
    // is refused below.
    const admission = admissionOf(ctx, observed);
    const match = 'likelyMatch' in admission ? admission.likelyMatch : null;
    if (admission.guild?.id !== guildId || match?.characterId !== memberCharacterId) {
      refuse('CONFLICT', "This character can't take the name any more.");
    }
    // The class needs no update, as the match already required it to be the same. A level of null
    // or 0 is left out and the stored one stays.
    ctx.table(characters).update(memberCharacterId, {
      name: observed.characterName,
      ...(observed.level && { level: observed.level }),
    });
  },
});
