import type { Random } from 'stand-ins/backend/world/random';

/** What a broken or hostile sender can put in a field of a message between processes. */
const rubbish = () => [
  undefined,
  null,
  true,
  Number.NaN,
  Number.POSITIVE_INFINITY,
  -1,
  0.5,
  2 ** 53,
  1n,
  '',
  ' ',
  '\u0000',
  '\ud800',
  '__proto__',
  'x'.repeat(5000),
  [],
  new Array(3),
  {},
  Object.create(null),
  new Date(Number.NaN),
  new Map([['key', 'own']]),
];

/** Changes one place in a record or list, found by walking down at random. */
function damageOnce(record: object, random: Random) {
  let holder = record as Record<string, unknown>;
  let key = random.pick(Object.keys(holder));
  while (key !== undefined && !random.chance(0.15)) {
    const inner = holder[key];
    if (typeof inner !== 'object' || inner === null) break;
    const next = random.pick(Object.keys(inner));
    if (next === undefined) break;
    holder = inner as Record<string, unknown>;
    key = next;
  }
  if (key === undefined) return;
  const value = holder[key];
  const choice = random.next();
  if (choice < 0.5) holder[key] = random.pick(rubbish());
  else if (choice < 0.6) delete holder[key];
  else if (choice < 0.7) holder[key] = holder[random.pick(Object.keys(holder))];
  else if (typeof value === 'number') holder[key] = value + random.int(-2, 2);
  else if (Array.isArray(value) && choice < 0.85) value.push(random.pick(value));
  else if (Array.isArray(value)) value.reverse();
  else holder[key] = [value];
}

/** A copy of a valid record with up to three things wrong with it. */
export function damagedRecord(record: object, random: Random): unknown {
  const copy = structuredClone(record);
  const places = random.int(1, 3);
  for (let i = 0; i < places; i++) damageOnce(copy, random);
  return copy;
}
