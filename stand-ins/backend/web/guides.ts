/*
 * Lets an account find an Armory profile, link it to a character and copy its nodes into a guide.
 * Search yields the ids that profile needs, profile yields the key that link needs, and refresh
 * works only once a link exists. Each route first turns the bearer token into an account, and
 * throws a Refusal with a status and reason when it can't go on.
 */
import { type Call, jsonBody, Refusal } from '../server/http';
import { TokenError, type Tokens } from '../server/tokens';
import { armoryLinks, armoryProfiles, guideSessions } from '../world/armory';
import { characters } from '../world/characters';
import { AION_CLASSES } from '../world/names';
import type { Store } from '../world/store';
import { MINUTE } from '../world/time';
import type { Routes } from './web-app';

const SEPARATE_REGIONS = ['kr', 'tw'];

/**
 * 'global' means every region except the separate ones: with 'global' a 'kr' profile is left out,
 * and it is found only by asking for 'kr' itself.
 */
function inRegion(region: unknown, actual: string) {
  return region === 'global' ? !SEPARATE_REGIONS.includes(actual) : region === actual;
}

/** The armory requests of the Daevanion guides, made with a backend token instead of a cookie. */
export function guideRoutes(options: {
  store: Store;
  tokens: Tokens;
  clock: () => number;
}): Routes {
  const { store, tokens, clock } = options;

  function caller(call: Call): string {
    try {
      return tokens.verify((call.headers.authorization ?? '').replace(/^Bearer /, '')).accountId;
    } catch (error) {
      // Only a token problem becomes a 401. Other errors go on unchanged, so that they aren't
      // mistaken for a missing sign-in.
      if (error instanceof TokenError) throw new Refusal(401, 'Sign in before using Armory.');
      throw error;
    }
  }

  return {
    'POST /api/aion-guides/search'(call) {
      caller(call);
      const { name, region, serverId } = jsonBody(call);
      const wanted = String(name).trim().toLowerCase();
      // An empty name matches every profile, and leaving out serverId searches all servers. The id
      // is compared strictly, so the text "1301" doesn't match the number 1301.
      const found = store.table(armoryProfiles).where((row) => {
        const onServer = serverId === undefined || row.serverId === serverId;
        return row.name.toLowerCase().includes(wanted) && onServer && inRegion(region, row.region);
      });
      // The characterId given here is the id of an Armory profile. The one that link takes and
      // returns is the id of a row in characters.
      return {
        body: {
          status: 'ok',
          characters: found.map(({ id, ...row }) => ({
            characterId: id,
            name: row.name,
            region: row.region,
            serverId: row.serverId,
            serverName: row.serverName,
            classId: row.classId,
          })),
        },
      };
    },

    'POST /api/aion-guides/profile'(call) {
      caller(call);
      const { characterId, region, serverId } = jsonBody(call);
      const profile = store.table(armoryProfiles).get(String(characterId));
      // A profile on another server or in another region is answered like one that doesn't exist.
      if (!profile || profile.serverId !== serverId || !inRegion(region, profile.region)) {
        throw new Refusal(404, 'The Armory has no such character.');
      }
      return { body: { status: 'ok', key: profile.id } };
    },

    'POST /api/aion-guides/link'(call) {
      const accountId = caller(call);
      const { key, characterId } = jsonBody(call);
      const profile = store.table(armoryProfiles).get(String(key));
      if (!profile) throw new Refusal(404, 'The Armory has no such character.');
      const links = store.table(armoryLinks);
      const taken = links.find({ profileId: profile.id });
      // A profile belongs to one account at a time. The same account may pass again, so a client
      // that lost the answer can repeat the request.
      if (taken && taken.accountId !== accountId) {
        throw new Refusal(409, 'This character is linked to another account.');
      }
      // The new character, the removal of old links and the new link belong to one transaction.
      return store.transact(() => {
        // Linked once more, a character isn't created once more.
        const wanted = (characterId as string | undefined) ?? taken?.characterId;
        const known = store.table(characters).get(wanted);
        // An id from the request or from the earlier link must name a character of this account.
        // With no id at all, a new character is inserted below.
        if (wanted !== undefined && known?.accountId !== accountId) {
          throw new Refusal(404, 'You have no such character.');
        }
        // A profile without a class finds no job here, so its new character becomes a 'gladiator'
        // with the role 'dps'.
        const job = AION_CLASSES.find(({ id }) => id === profile.classId);
        const character =
          known ??
          store.table(characters).insert({
            accountId,
            gameSlug: 'aion-2',
            name: profile.name,
            serverId: profile.serverId,
            realm: null,
            classId: profile.classId ?? 'gladiator',
            role: job?.role ?? 'dps',
            level: profile.level,
            itemLevel: profile.itemLevel,
            combatPower: profile.combatPower,
            createdAt: clock(),
          });
        // The character gives up its earlier link, so it never has two.
        for (const old of links.where({ accountId, characterId: character.id }))
          links.remove(old.id);
        // The loop above has already removed this link if it was for the same character. It is
        // still there when the profile moves to another character.
        if (taken && links.get(taken.id)) links.remove(taken.id);
        links.insert({ accountId, characterId: character.id, profileId: profile.id });
        return { body: { characterId: character.id } };
      });
    },

    'POST /api/aion-guides/refresh'(call) {
      const accountId = caller(call);
      const session = store.table(guideSessions).get(String(jsonBody(call).sessionId));
      // A missing session and one of another account get the same answer.
      if (session?.accountId !== accountId) throw new Refusal(404, 'This guide is gone.');
      // A guide observed less than a MINUTE ago is left alone, which is no error. One never
      // observed counts as observed at 0 and so is due at once.
      if (clock() - (session.detailsObservedAt ?? 0) < MINUTE) return { body: { updated: false } };
      const link = store.table(armoryLinks).find({ accountId, characterId: session.characterId });
      const profile = store.table(armoryProfiles).get(link?.profileId);
      if (!profile) throw new Refusal(404, 'Link this character in the Armory first.');
      // Storing the time together with the nodes starts the next wait.
      store.table(guideSessions).update(session.id, {
        observedNodeIds: profile.nodeIds,
        detailsObservedAt: clock(),
      });
      return { body: { updated: true } };
    },
  };
}
