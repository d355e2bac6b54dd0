import { getSafeUserFacingErrorMessage, refusalCode } from '@/lib/error-message-utils';
import type {
  AddonIntent,
  AddonIntentKind,
  AddonIntentResult,
  IntentFields,
} from '@/shared/addon/addon-intents';
import { currentConnection, send } from '../../backend/door';
import { activities } from '../../backend/functions/activities';
import { addonSync } from '../../backend/functions/addon';
import { crafting } from '../../backend/functions/crafting';
import { groups } from '../../backend/functions/groups';
import { market } from '../../backend/functions/market';
import { Offline, Unanswered } from '../../backend/prompt-writes';
import { sameCharacter } from '../../guild/crafting/crafting-guild';
import { claimedRequests } from './claimed-requests';

export interface IntentScope {
  accountId: string;
  guildId: string;
  characterId: string;
  characterName: string;
}

interface Request<Kind extends AddonIntentKind> {
  /** Whose request it is. */
  member: { guildId: string; characterId: string };
  characterName: string;
  fields: IntentFields[Kind];
  /** Lets the backend recognise the request when it comes again. */
  requestId: string;
}

const RESPONSES = {
  signed_up: 'Signed up.',
  tentative: 'Marked tentative.',
  declined: 'Declined.',
} as const;

/** Without the fields that the player left out. */
function given<Fields extends object>(fields: Fields) {
  const known = Object.entries(fields).filter(([, value]) => value !== null);
  return Object.fromEntries(known) as { [Name in keyof Fields]?: NonNullable<Fields[Name]> };
}

/** Carries out a request of each kind, and says what the game tells the player. */
const APPLY: { [Kind in AddonIntentKind]: (request: Request<Kind>) => Promise<string> } = {
  async eventResponse({ member, fields: { activityId, response }, requestId }) {
    await send(activities.respond, {
      ...member,
      activityId,
      targetCharacterId: member.characterId,
      input: JSON.stringify({ responseType: response }),
      requestId,
    });
    return RESPONSES[response];
  },
  async marketOffer({ member, characterName, fields, requestId }) {
    const { code, offer, price, note } = fields;
    const { marketTerms, parseMarketImport } = await import('@/lib/guild-market/import');
    const { characterName: sourceCharacterName, realm: _, ...item } = parseMarketImport(code);
    if (!sameCharacter(sourceCharacterName, characterName)) {
      throw new Error(`This item was copied by ${sourceCharacterName}.`);
    }
    const terms = marketTerms.parse({ kind: offer, priceCopper: price ?? 0, note });
    await send(market.publish, { ...member, sourceCharacterName, ...terms, ...item, requestId });
    return 'Offer posted.';
  },
  async marketInterest({ member, fields: { listingId, interested } }) {
    await send(market.setInterest, { ...member, listingId, interested });
    return interested ? 'Marked interested.' : 'Interest removed.';
  },
  async craftingRequest({ member, fields: { itemName, itemId, quantity, profession, notes } }) {
    await send(crafting.create, {
      ...member,
      itemName,
      quantity,
      ...given({
        itemId: itemId === null ? null : String(itemId),
        requiredProfession: profession,
        notes,
      }),
    });
    return 'Request posted.';
  },
  async marketClose({ member, fields: { listingId, status } }) {
    await send(market.close, { ...member, listingId, status });
    return status === 'delivered' ? 'Marked delivered.' : 'Offer removed.';
  },
  async craftingClaim({ member, fields: { requestId } }) {
    await send(crafting.claim, { ...member, requestId });
    return "You're making it.";
  },
  async craftingCancel({ member, fields: { requestId } }) {
    await send(crafting.cancel, { ...member, requestId });
    return 'Request cancelled.';
  },
  async lfgCreate({ member, fields, requestId }) {
    const { activityId, note, maxSize, roleComposition, startTime } = fields;
    const posted = await send(groups.create, {
      ...member,
      requestId,
      activityId,
      ...given({ note, maxSize, roleComposition, startTime: startTime && startTime * 1000 }),
    });
    return posted?.needsDiscordChannel
      ? 'Group posted in game. Not on Discord: an officer can pick an LFG channel in Settings > Discord.'
      : 'Group posted.';
  },
  async lfgJoin({ member, fields: { groupId, roleType }, requestId }) {
    await send(groups.join, { ...member, groupId, roleType, requestId });
    return 'Joined the group.';
  },
  async lfgLeave({ member, fields: { groupId }, requestId }) {
    await send(groups.leave, { ...member, groupId, requestId });
    return 'Left the group.';
  },
  async lfgClose({ member, fields: { groupId }, requestId }) {
    await send(groups.close, { ...member, groupId, requestId });
    return 'Group closed.';
  },
  async calendarImport({ member, fields }) {
    const { calendarEventId, title, realmClock, realmOffset, observedAt } = fields;
    if (fields.guildId !== member.guildId || fields.characterId !== member.characterId) {
      throw new Error('Pick this event again in the guild it belongs to.');
    }
    const imported = await send(addonSync.importEvent, {
      ...member,
      calendarEventId,
      title,
      realmClock,
      realmOffset,
      observedAt: observedAt * 1000,
    });
    return imported?.created === false ? 'Already in Brevane.' : 'Added to Brevane.';
  },
};

/** Applying one of these a second time would do something else than the first time. */
const ONCE_ONLY: ReadonlySet<AddonIntentKind> = new Set([
  'craftingRequest',
  'marketClose',
  'craftingClaim',
  'craftingCancel',
]);

export function applyIntent(
  { id, at: _, kind, ...fields }: AddonIntent,
  { guildId, characterId, characterName }: IntentScope,
): Promise<string> {
  const apply = APPLY[kind] as (request: Request<AddonIntentKind>) => Promise<string>;
  return apply({
    member: { guildId, characterId },
    characterName,
    fields: fields as IntentFields[AddonIntentKind],
    requestId: `addon-${id}`,
  });
}

async function runCycle(scope: IntentScope, signal: AbortSignal) {
  const { accountId, ...character } = scope;
  const store = claimedRequests(accountId);
  let claimed = store.read();
  if (!claimed) {
    // In the game's file a request waits for days, and only for minutes once it is handed out.
    if (signal.aborted || currentConnection() === null) return 0;
    const intents = await window.bvVantor.claimAddonIntents(character, accountId);
    if (intents.length === 0) return 0;
    claimed = { scope, intents, begun: null, results: [], claimedAt: Date.now() };
    store.write(claimed);
  }

  // From here on nobody else knows of these requests, so they are seen through whatever happens.
  const { intents, begun: interrupted } = claimed;
  // Nobody can tell whether that one was applied, which the bridge tells the player by itself.
  const lost = ({ id, kind }: AddonIntent) => id === interrupted && ONCE_ONLY.has(kind);
  claimed = { ...claimed, intents: intents.filter((intent) => !lost(intent)) };
  for (const intent of claimed.intents) {
    const { id } = intent;
    if (claimed.results.some((result) => result.id === id)) continue;
    store.write({ ...claimed, begun: id });
    let result: AddonIntentResult;
    try {
      result = { id, ok: true, message: await applyIntent(intent, claimed.scope) };
    } catch (cause) {
      // The next cycle goes on here.
      if (cause instanceof Unanswered) throw cause;
      if (cause instanceof Offline || refusalCode(cause) === 'UNAUTHORIZED') {
        store.write({ ...claimed, begun: null });
        throw cause;
      }
      const message = getSafeUserFacingErrorMessage(cause, "Couldn't apply this request.");
      result = { id, ok: false, message };
    }
    claimed = { ...claimed, results: [...claimed.results, result] };
    store.write(claimed);
  }
  await window.bvVantor.recordAddonIntentResults(claimed.results, accountId);
  store.write(null);
  return intents.length;
}

let latestCycle: Promise<unknown> = Promise.resolve();

/**
 * Carries out what the player asked for in the game since the last time, and answers how many
 * requests that were. What an earlier page left unfinished comes first.
 */
export function applyAddonIntents(scope: IntentScope, signal: AbortSignal): Promise<number> {
  const cycle = latestCycle.then(() => runCycle(scope, signal));
  latestCycle = cycle.catch(() => {});
  return cycle;
}
