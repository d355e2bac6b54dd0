import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { flag, forgiving, json, or, text } from '@/shared/readers';
import { storedRecord, storedValue } from './stored-value';

const KEY = 'test:stored';
const DEFAULTS = { bold: false, accent: 'gold' };
const look = () => storedRecord(KEY, json(forgiving({ bold: flag, accent: or(text, 'gold') })));

/** What a window hears when another one has changed the storage. */
function elsewhere(key: string | null) {
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

beforeEach(() => localStorage.clear());
afterEach(() => vi.restoreAllMocks());

test('with a full storage, a change keeps the ones before it', () => {
  const record = look();
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  record.change({ bold: true });
  record.change({ accent: 'blue' });
  expect(record.current()).toEqual({ bold: true, accent: 'blue' });

  full.mockRestore();
  record.change({ accent: 'red' });
  expect(look().current()).toEqual({ bold: true, accent: 'red' });
});

test('two windows change different fields of one record', () => {
  const [one, other] = [look(), look()];
  expect([one.current(), other.current()]).toEqual([DEFAULTS, DEFAULTS]);
  one.change({ bold: true });
  other.change({ accent: 'blue' });
  elsewhere(KEY);
  expect(one.current()).toEqual({ bold: true, accent: 'blue' });
});

test('what was cleared is as it was at first', () => {
  const choice = storedValue(KEY, or(text, 'none'));
  choice.set('one');
  localStorage.clear();
  elsewhere(null);
  expect(choice.current()).toBe('none');
});
