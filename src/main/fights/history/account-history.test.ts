import { mkdirSync, mkdtempSync, readFileSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountFile } from '@/main/system/sha256';
import { shutDown, stayOpen } from '@/main/system/shutdown';
import { sessionOf, testAccount } from '../../../../tests/support/account';
import { openAccountHistory } from './account-history';

const fight = sampleFight({ durationMs: 40_000 }).party();
const fightKept = vi.fn();
const token = vi.fn<() => Promise<string | null>>();

let directory: string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'accounts-'));
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  stayOpen();
  rmSync(directory, { recursive: true });
});

function open(mayUpload: boolean) {
  const account = testAccount({ token });
  const { requireHistoryWindow } = openAccountHistory(account, {
    directory,
    appVersion: '1.2.3',
    mayUpload: () => mayUpload,
    fightKept,
    catalog: () => sampleCatalog(''),
    log() {},
  });
  account.updateSession(sessionOf('mira'));
  return { account, history: requireHistoryWindow() };
}

test('a fight that could not be saved before its account left is saved when the app ends', async () => {
  const { account, history } = open(false);
  // Writing to a folder fails like writing to a locked file.
  const file = join(directory, accountFile('aion2-combats', 'mira'));
  const locked = `${file}.recent`;
  mkdirSync(locked);
  await expect(history.rememberParty(fight)).rejects.toThrow('could not be saved');
  account.updateSession(sessionOf('tamsin'));
  await history.flush();
  rmdirSync(locked);
  await shutDown({ final: true });
  expect(history.saving()).toBe(false);
  // An older version of the app reads nothing else.
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(await history.combats());
  expect(await history.listed()).toHaveLength(1);
  // What it tells is the former player's.
  expect(fightKept).not.toHaveBeenCalled();
});

test('the app ends only when the last boss fights are in the account', async () => {
  let answer = (_token: null) => {};
  token.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const { history } = open(true);
  await history.rememberParty(fight);
  const ended = vi.fn();
  const end = shutDown({ final: true })?.then(ended);
  await vi.waitFor(() => expect(token).toHaveBeenCalled());
  expect(ended).not.toHaveBeenCalled();
  answer(null);
  await end;
  expect(ended).toHaveBeenCalled();
});
