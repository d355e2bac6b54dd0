const TOKEN = /^[A-Za-z0-9_-]{1,80}$/;
const TARGET_FORM = /^t\d{1,2}$/;
const ENTITY_KEY = /^e[1-9]\d{0,2}$/;

/** The key of a party member. */
export function isMemberKey(value: unknown): value is string {
  return typeof value === 'string' && TOKEN.test(value);
}

/** The key of a player in a fight's detail; it can never be taken for a target's. */
export function isActorKey(value: unknown): value is string {
  return isMemberKey(value) && !TARGET_FORM.test(value);
}

/** The key of an entity of the experimental event stream. */
export function isEntityKey(value: unknown): value is string {
  return typeof value === 'string' && ENTITY_KEY.test(value);
}

/** Targets are keyed by their place in the list: t1, t2 and so on. */
export function targetKey(position: number) {
  return `t${position + 1}`;
}
