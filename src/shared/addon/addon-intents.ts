import { isRecord, isWholeBetween } from '../value-rules';
import { calendarEventId, type RealmClock, realmClock, utcOffset } from './wow-calendar';

const INTENT_ID = /^[A-Za-z0-9_-]{2,40}$/;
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

/** What a player can ask for inside the game, and what each request carries. */
export interface IntentFields {
  eventResponse: { activityId: string; response: 'signed_up' | 'tentative' | 'declined' };
  marketOffer: {
    code: string;
    offer: 'sale' | 'trade' | 'gift';
    price: number | null;
    note: string;
  };
  marketInterest: { listingId: string; interested: boolean };
  craftingRequest: {
    itemName: string;
    itemId: number | null;
    quantity: number;
    profession: string | null;
    notes: string | null;
  };
  marketClose: { listingId: string; status: 'delivered' | 'withdrawn' };
  craftingClaim: { requestId: string };
  craftingCancel: { requestId: string };
  lfgCreate: {
    activityId: string;
    note: string | null;
    maxSize: number | null;
    roleComposition: Record<string, number> | null;
    startTime: number | null;
  };
  lfgJoin: { groupId: string; roleType: string };
  lfgLeave: { groupId: string };
  lfgClose: { groupId: string };
  calendarImport: {
    guildId: string;
    characterId: string;
    calendarEventId: string;
    title: string;
    realmClock: RealmClock;
    realmOffset: number;
    observedAt: number;
  };
}

export type AddonIntentKind = keyof IntentFields;

/** A request made in the game, to be applied once. `at` is in epoch seconds. */
export type AddonIntent = {
  [Kind in AddonIntentKind]: { id: string; at: number; kind: Kind } & IntentFields[Kind];
}[AddonIntentKind];

export interface AddonIntentResult {
  id: string;
  ok: boolean;
  message: string;
}

/** The character that the main window keeps in step with the game. */
export interface AddonCharacter {
  characterName: string;
  guildId: string;
  characterId: string;
}

type Saved = Record<string, unknown>;
/** Undefined refuses the request; null is a field that was left out. */
type Readings<Fields> = { [Name in keyof Fields]: Fields[Name] | undefined };

export function isIntentId(value: unknown): value is string {
  return typeof value === 'string' && INTENT_ID.test(value);
}

export function isBackendId(value: unknown): value is string {
  return typeof value === 'string' && CONVEX_ID.test(value);
}

function text(value: unknown, most: number): string | undefined {
  const trimmed = typeof value === 'string' ? value.trim() : '';
  return trimmed !== '' && trimmed.length <= most ? trimmed : undefined;
}

function textLike(pattern: RegExp, value: unknown, most: number): string | undefined {
  const given = text(value, most);
  return given !== undefined && pattern.test(given) ? given : undefined;
}

const backendId = (value: unknown) => textLike(CONVEX_ID, value, 64);

function positive(value: unknown, most: number): number | undefined {
  return isWholeBetween(value, 1, most) ? value : undefined;
}

function optional<Value>(value: unknown, read: (value: unknown) => Value | undefined) {
  return value === undefined || value === null ? null : read(value);
}

function optionalText(value: unknown, most: number): string | null | undefined {
  return value === '' ? null : optional(value, (given) => text(given, most));
}

function oneOf<const Choice>(choices: readonly Choice[], value: unknown): Choice | undefined {
  return choices.find((choice) => choice === value);
}

function roleComposition(value: unknown): Record<string, number> | undefined {
  if (!isRecord(value)) return undefined;
  const roles = Object.entries(value);
  const fits = roles.every(
    ([role, count]) => LFG_KEY.test(role) && isWholeBetween(count, 0, MAX_LFG_SIZE),
  );
  return fits && roles.length <= MAX_LFG_ROLES
    ? (Object.fromEntries(roles) as Record<string, number>)
    : undefined;
}

const READ: { [Kind in AddonIntentKind]: (saved: Saved) => Readings<IntentFields[Kind]> } = {
  eventResponse: (saved) => ({
    activityId: backendId(saved.activityId),
    response: oneOf(['signed_up', 'tentative', 'declined'], saved.response),
  }),
  marketOffer(saved) {
    const offer = oneOf(['sale', 'trade', 'gift'], saved.offer);
    const price = positive(saved.price, MAX_COPPER) ?? null;
    const note = optionalText(saved.note, 300);
    return {
      code: textLike(MARKET_CODE, saved.code, MAX_CODE_LENGTH),
      offer,
      price: (offer === 'sale') === (price !== null) ? price : undefined,
      note: note === null ? '' : note,
    };
  },
  marketInterest: (saved) => ({
    listingId: backendId(saved.listingId),
    interested: oneOf([true, false], saved.interested),
  }),
  craftingRequest: (saved) => ({
    itemName: text(saved.itemName, 255),
    itemId: optional(saved.itemId, (id) => positive(id, MAX_COPPER)),
    quantity: positive(saved.quantity, 999),
    profession: optionalText(saved.profession, 60),
    notes: optionalText(saved.notes, 1000),
  }),
  marketClose: (saved) => ({
    listingId: backendId(saved.listingId),
    status: oneOf(['delivered', 'withdrawn'], saved.status),
  }),
  craftingClaim: (saved) => ({ requestId: backendId(saved.requestId) }),
  craftingCancel: (saved) => ({ requestId: backendId(saved.requestId) }),
  lfgCreate: (saved) => ({
    activityId: textLike(LFG_KEY, saved.activityId, 64),
    note: optionalText(saved.note, 200),
    maxSize: optional(saved.maxSize, (size) => positive(size, MAX_LFG_SIZE)),
    roleComposition: optional(saved.roleComposition, roleComposition),
    startTime: optional(saved.startTime, (time) => positive(time, MAX_EPOCH_SECONDS)),
  }),
  lfgJoin: (saved) => ({
    groupId: backendId(saved.groupId),
    roleType: textLike(LFG_KEY, saved.roleType, 40),
  }),
  lfgLeave: (saved) => ({ groupId: backendId(saved.groupId) }),
  lfgClose: (saved) => ({ groupId: backendId(saved.groupId) }),
  calendarImport: (saved) => ({
    guildId: backendId(saved.guildId),
    characterId: backendId(saved.characterId),
    calendarEventId: calendarEventId(saved.calendarEventId) ?? undefined,
    title: text(saved.title, 100),
    realmClock: realmClock(saved) ?? undefined,
    realmOffset: utcOffset(saved.realmOffset) ?? undefined,
    observedAt: positive(saved.observedAt, MAX_EPOCH_SECONDS),
  }),
};

const KINDS = Object.keys(READ) as AddonIntentKind[];

/** A saved request with the fields of its kind, or null when one of them is wrong. */
export function addonIntent(id: string, at: number, saved: Saved): AddonIntent | null {
  const kind = oneOf(KINDS, saved.kind);
  if (!kind) return null;
  const fields = READ[kind](saved);
  if (Object.values(fields).includes(undefined)) return null;
  return { id, at: Math.floor(at), kind, ...fields } as AddonIntent;
}

/** The results in a list that are some; what else it holds is left out. */
export function intentResults(value: unknown): AddonIntentResult[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((result) => {
    if (!isRecord(result) || !isIntentId(result.id) || typeof result.ok !== 'boolean') return [];
    const message = typeof result.message === 'string' ? result.message : '';
    return { id: result.id, ok: result.ok, message: message.trim().slice(0, MAX_MESSAGE_LENGTH) };
  });
}
