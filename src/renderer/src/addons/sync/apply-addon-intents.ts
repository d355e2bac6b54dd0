import type { ConvexReactClient } from 'convex/react';
import { type DefaultFunctionArgs, makeFunctionReference } from 'convex/server';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import type {
  AddonIntent,
  AddonIntentKind,
  AddonIntentResult,
  IntentFields,
} from '@/shared/addon/addon-intents';
import { sameCharacter } from '../../guild/crafting/crafting-guild';
import { claimedRequests } from './claimed-requests';

export interface IntentScope {
  accountId: string;
  guildId: string;
  characterId: string;
  characterName: string;
}

type Backend = Pick<ConvexReactClient, 'mutation'>;

interface Request<Kind extends AddonIntentKind> {
  /** Calls a mutation for the character that the request was made with. */
  call: <Answer = unknown>(path: string, args: DefaultFunctionArgs) => Promise<Answer>;
  fields: IntentFields[Kind];
  /** Lets the backend recognise the request when it comes again. */
  requestId: string;
  scope: IntentScope;
}

const RESPONSES = {
  signed_up: 'Signed up.',
  tentative: 'Marked tentative.',
  declined: 'Declined.',
} as const;

/** Without the fields that the player left out. */
function given(fields: DefaultFunctionArgs): DefaultFunctionArgs {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null));
}

/** Carries out a request of each kind, and says what the game tells the player. */
const APPLY: { [Kind in AddonIntentKind]: (request: Request<Kind>) => Promise<string> } = {
  async eventResponse({ call, fields: { activityId, response }, requestId, scope }) {
    await call('activities/lifecycle:updateActivityResponse', {
      activityId,
      targetCharacterId: scope.characterId,
      input: JSON.stringify({ responseType: response }),
      requestId,
    });
    return RESPONSES[response];
  },
  async marketOffer({ call, fields: { code, offer, price, note }, requestId, scope }) {
    const { marketTerms, parseMarketImport } = await import('@/lib/guild-market/import');
    const { characterName, realm: _, ...item } = parseMarketImport(code);
    if (!sameCharacter(characterName, scope.characterName)) {
      throw new Error(`This item was copied by ${characterName}.`);
    }
    const terms = marketTerms.parse({ kind: offer, priceCopper: price ?? 0, note });
    const sourceCharacterName = characterName;
    await call('guildMarket/listings:publish', {
      sourceCharacterName,
      ...terms,
      ...item,
      requestId,
    });
    return 'Offer posted.';
  },
  async marketInterest({ call, fields: { listingId, interested } }) {
    await call('guildMarket/listings:setInterest', { listingId, interested });
    return interested ? 'Marked interested.' : 'Interest removed.';
  },
  async craftingRequest({ call, fields: { itemName, itemId, quantity, profession, notes } }) {
    await call('craftingRequests:createRequest', {
      itemName,
      quantity,
      ...given({ itemId: itemId && String(itemId), requiredProfession: profession, notes }),
    });
    return 'Request posted.';
  },
  async marketClose({ call, fields: { listingId, status } }) {
    await call('guildMarket/listings:close', { listingId, status });
    return status === 'delivered' ? 'Marked delivered.' : 'Offer removed.';
  },
  async craftingClaim({ call, fields: { requestId } }) {
    await call('craftingRequests:claimRequest', { requestId });
    return "You're making it.";
  },
  async craftingCancel({ call, fields: { requestId } }) {
    await call('craftingRequests:cancelRequest', { requestId });
    return 'Request cancelled.';
  },
  async lfgCreate({ call, fields, requestId }) {
    const { activityId, note, maxSize, roleComposition, startTime } = fields;
    const { needsDiscordChannel } = await call<{ needsDiscordChannel?: boolean }>(
      'gameAddon/lfg:createGroup',
      {
        requestId,
        activityId,
        ...given({ note, maxSize, roleComposition, startTime: startTime && startTime * 1000 }),
      },
    );
    return needsDiscordChannel
      ? 'Group posted in game. Not on Discord: an officer can pick an LFG channel in Settings > Discord.'
      : 'Group posted.';
  },
  async lfgJoin({ call, fields: { groupId, roleType }, requestId }) {
    await call('gameAddon/lfg:joinGroup', { groupId, roleType, requestId });
    return 'Joined the group.';
  },
  async lfgLeave({ call, fields: { groupId }, requestId }) {
    await call('gameAddon/lfg:leaveGroup', { groupId, requestId });
    return 'Left the group.';
  },
  async lfgClose({ call, fields: { groupId }, requestId }) {
    await call('gameAddon/lfg:closeGroup', { groupId, requestId });
    return 'Group closed.';
  },
  async calendarImport({ call, fields, scope }) {
    const { calendarEventId, title, realmClock, realmOffset, observedAt } = fields;
    if (fields.guildId !== scope.guildId || fields.characterId !== scope.characterId) {
      throw new Error('Pick this event again in the guild it belongs to.');
    }
    const { created } = await call<{ created: boolean }>('gameAddon/calendar:importEvent', {
      calendarEventId,
      title,
      realmClock,
      realmOffset,
      observedAt: observedAt * 1000,
    });
    return created ? 'Added to Brevane.' : 'Already in Brevane.';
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
  backend: Backend,
  { id, at: _, kind, ...fields }: AddonIntent,
  scope: IntentScope,
): Promise<string> {
  const { guildId, characterId } = scope;
  const apply = APPLY[kind] as (request: Request<AddonIntentKind>) => Promise<string>;
  return apply({
    call: (path, args) =>
      backend.mutation(makeFunctionReference<'mutation'>(path), { guildId, characterId, ...args }),
    fields: fields as IntentFields[AddonIntentKind],
    requestId: `addon-${id}`,
    scope,
  });
}

async function resultOf(
  backend: Backend,
  intent: AddonIntent,
  scope: IntentScope,
): Promise<AddonIntentResult> {
  const { id } = intent;
  try {
    return { id, ok: true, message: await applyIntent(backend, intent, scope) };
  } catch (cause) {
    const message = getSafeUserFacingErrorMessage(cause, "Couldn't apply this request.");
    return { id, ok: false, message };
  }
}

async function runCycle(backend: Backend, scope: IntentScope, signal: AbortSignal) {
  const store = claimedRequests(scope.accountId);
  let claimed = store.read();
  if (!claimed) {
    if (signal.aborted) return 0;
    const { accountId, ...character } = scope;
    const intents = await window.bvVantor.claimAddonIntents(character, accountId);
    if (intents.length === 0) return 0;
    claimed = { scope, intents, begun: null, results: [], claimedAt: Date.now() };
    store.write(claimed);
  }

  // From here on nobody else knows of these requests, so they are seen through whatever happens.
  const interrupted = claimed.begun;
  for (const intent of claimed.intents) {
    if (claimed.results.some(({ id }) => id === intent.id)) continue;
    // Nobody can tell whether it was applied, which the bridge tells the player by itself.
    if (intent.id === interrupted && ONCE_ONLY.has(intent.kind)) continue;
    claimed = { ...claimed, begun: intent.id };
    store.write(claimed);
    const result = await resultOf(backend, intent, claimed.scope);
    claimed = { ...claimed, results: [...claimed.results, result] };
    store.write(claimed);
  }
  await window.bvVantor.recordAddonIntentResults(claimed.results, scope.accountId);
  store.write(null);
  return claimed.intents.length;
}

let latestCycle: Promise<unknown> = Promise.resolve();

/**
 * Carries out what the player asked for in the game since the last time, and answers how many
 * requests that were. What an earlier page left unfinished comes first.
 */
export function applyAddonIntents(
  backend: Backend,
  scope: IntentScope,
  signal: AbortSignal,
): Promise<number> {
  const cycle = latestCycle.then(() => runCycle(backend, scope, signal));
  latestCycle = cycle.catch(() => {});
  return cycle;
}
