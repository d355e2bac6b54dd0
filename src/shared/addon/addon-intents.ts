import {
  boolean,
  byKind,
  either,
  ifGiven,
  list,
  made,
  matching,
  maybe,
  named,
  number,
  oneOf,
  only,
  or,
  type Read,
  type Reader,
  record,
  text,
  where,
  whole,
  words,
} from '../readers';
import { isRecord, isWholeBetween } from '../value-rules';
import { calendarEventId, realmClock, utcOffset } from './wow-calendar';

const CONVEX_ID = /^[a-z0-9]{1,64}$/;
const LFG_KEY = /^[a-z0-9_-]{1,64}$/;
/** Of an item code. */
export const MAX_CODE_LENGTH = 8192;
const MARKET_CODE = /^BVM1:[0-9A-Fa-f:]+$/;
const MAX_COPPER = 2_147_483_647;
const MAX_EPOCH_SECONDS = 4_102_444_800;
const MAX_LFG_SIZE = 40;
const MAX_LFG_ROLES = 8;
const MAX_MESSAGE_LENGTH = 200;

export const intentId = matching(/^[A-Za-z0-9_-]{2,40}$/);
export const backendId = matching(CONVEX_ID);

// A request with anything out of order is refused: it must not do something else than was asked for.

const upTo = (most: number, pattern = /./) =>
  where(words, (given) => given.length <= most && pattern.test(given));
const idField = upTo(64, CONVEX_ID);
const moment = whole(1, MAX_EPOCH_SECONDS);

/** Null when the player left it out. */
const note = (most: number) =>
  made(ifGiven(either(oneOf(''), upTo(most))), (given) => given || null);

const roleComposition = made(
  where(only(isRecord), (roles) => {
    const entries = Object.entries(roles);
    return (
      entries.length <= MAX_LFG_ROLES &&
      entries.every(([role, count]) => LFG_KEY.test(role) && isWholeBetween(count, 0, MAX_LFG_SIZE))
    );
  }),
  (roles) => ({ ...roles }) as Record<string, number>,
);

const calendarEvent = record({
  guildId: idField,
  characterId: idField,
  calendarEventId,
  title: upTo(100),
  realmOffset: utcOffset,
  observedAt: moment,
});

/** What a player can ask for inside the game, and what each request carries. */
const FIELDS = {
  eventResponse: record({
    activityId: idField,
    response: oneOf('signed_up', 'tentative', 'declined'),
  }),
  marketOffer: where(
    record({
      code: upTo(MAX_CODE_LENGTH, MARKET_CODE),
      offer: oneOf('sale', 'trade', 'gift'),
      price: maybe(made(whole(0, MAX_COPPER), (price) => price || null)),
      note: made(note(300), (given) => given ?? ''),
    }),
    ({ offer, price }) => (offer === 'sale') === (price !== null),
  ),
  marketInterest: record({ listingId: idField, interested: boolean }),
  craftingRequest: record({
    itemName: upTo(255),
    itemId: ifGiven(whole(1, MAX_COPPER)),
    quantity: whole(1, 999),
    profession: note(60),
    notes: note(1000),
  }),
  marketClose: record({ listingId: idField, status: oneOf('delivered', 'withdrawn') }),
  craftingClaim: record({ requestId: idField }),
  craftingCancel: record({ requestId: idField }),
  lfgCreate: record({
    activityId: upTo(64, LFG_KEY),
    note: note(200),
    maxSize: ifGiven(whole(1, MAX_LFG_SIZE)),
    roleComposition: ifGiven(roleComposition),
    startTime: ifGiven(moment),
  }),
  lfgJoin: record({ groupId: idField, roleType: upTo(40, LFG_KEY) }),
  lfgLeave: record({ groupId: idField }),
  lfgClose: record({ groupId: idField }),
  calendarImport: (value, at) => ({
    ...calendarEvent(value, at),
    realmClock: realmClock(value, at),
  }),
} satisfies Record<string, Reader<object>>;

export type AddonIntentKind = keyof typeof FIELDS;
export type IntentFields = { [Kind in AddonIntentKind]: Read<(typeof FIELDS)[Kind]> };

/** A request made in the game, to be applied once. `at` is in epoch seconds. */
const request = record({ id: intentId, at: made(number, Math.floor) });
const requestFields = byKind(FIELDS);
export type AddonIntent = Read<typeof request> & Read<typeof requestFields>;

/** A saved request with the fields of its kind, or null when one of them is wrong. */
export const addonIntent = maybe(
  named(
    'in-game request',
    (saved, at): AddonIntent => ({
      ...request(saved, at),
      ...requestFields(saved, at),
    }),
  ),
);

const intentResult = record({
  id: intentId,
  ok: boolean,
  message: made(or(text, ''), (message) => message.trim().slice(0, MAX_MESSAGE_LENGTH)),
});
export type AddonIntentResult = Read<typeof intentResult>;
export const intentResults = list(intentResult);

/** The character that the main window keeps in step with the game. */
export const addonCharacter = record({
  characterName: where(text, (name) => name !== ''),
  guildId: backendId,
  characterId: backendId,
});
export type AddonCharacter = Read<typeof addonCharacter>;
