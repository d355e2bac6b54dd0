/*
 * Checks in which order diagnostic entries are given up. Each row of the table lists entries and
 * the places they should be removed from, first to last. The shared body runs both mostTelling and
 * discardDiagnosticEntry on it, so the two must agree on which entry survives.
 */
import { expect, test } from 'vitest';
import type { DiagnosticEntry } from '@/shared/capture/aion2-diagnostics';
import { discardDiagnosticEntry, mostTelling } from './diagnostic-entries';

type Fields = Record<string, unknown>;

let clock = 0;
/**
 * The session comes before the spread so that a row can move an entry to an earlier run.
 */
const entry = (event: string, fields: Fields = {}): DiagnosticEntry => ({
  at: clock++,
  event,
  fields: { sessionId: 'now', ...fields },
});

/** The places of the entries in the order in which they are given up. */
function discarded(entries: DiagnosticEntry[]) {
  // Removal empties the list it is given, so places are looked up in this copy. The lookup goes by
  // identity, which tells entries with equal fields apart.
  const all = [...entries];
  return all.map(() => all.indexOf(discardDiagnosticEntry(entries)));
}

// In the second row, place 2 repeats the active state and goes first. Places 0 and 1 are outdated
// but new states, so they follow. Place 4 repeats as well, yet it is the newest encounter and
// stays to the end.
test.each<[string, DiagnosticEntry[], number[]]>([
  [
    'earlier runs go first, whatever they tell',
    [entry('party'), entry('auth-sign-in', { sessionId: 'then' }), entry('party')],
    [1, 0, 2],
  ],
  [
    'a repeated state goes before a new one, and the newest of each event stays longest',
    [
      entry('encounter', { state: 'waiting' }),
      entry('encounter', { state: 'active' }),
      entry('encounter', { state: 'active' }),
      entry('auth-sign-in'),
      entry('encounter', { state: 'active' }),
    ],
    [2, 0, 1, 3, 4],
  ],
  [
    'readings on both sides of a new fight are kept before others like them',
    [
      entry('meter-reading', { ownDamage: 5000 }),
      entry('meter-reading', { ownDamage: 0 }),
      entry('meter-reading', { ownDamage: 0 }),
      entry('meter-reading', { ownDamage: 0 }),
    ],
    [2, 0, 1, 3],
  ],
  [
    'of the packets only the first counts as a change',
    [
      entry('party-diagnostic', { packets: 0 }),
      entry('party-diagnostic', { packets: 1 }),
      entry('party-diagnostic', { packets: 900 }),
      entry('party-diagnostic', { packets: 901 }),
    ],
    [2, 0, 1, 3],
  ],
])('%s', (_, entries, order) => {
  // Has to run before discarded, which leaves the list empty.
  const [last] = mostTelling(entries, 1);
  expect(entries.indexOf(last!)).toBe(order.at(-1));
  expect(discarded(entries)).toEqual(order);
});
