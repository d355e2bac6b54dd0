import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { Aion2SupportLog } from './aion2-support-log';
import { registerSupportChannels } from './support-channels';

const { electron } = vi.hoisted(() => ({
  electron: {
    BrowserWindow: { fromWebContents: () => channels.mainWindow },
    clipboard: { writeText: vi.fn() },
    dialog: { showSaveDialog: vi.fn() },
    shell: { showItemInFolder: vi.fn(), openPath: vi.fn() },
  },
}));
vi.mock('electron', () => electron);

const folder = mkdtempSync(join(tmpdir(), 'support-'));
afterAll(() => rmSync(folder, { recursive: true }));
const log = new Aion2SupportLog(join(folder, 'aion2-debug.log'), {
  vantorVersion: '1.2.3',
  platform: 'linux',
  arch: 'x64',
});
const frames = { ndjson: '{"frame":1}\n', frames: 1, truncated: false };
const profile = { schemaVersion: 1 } as never;
const channels = testChannels();
const account = testAccount();
let history: Aion2CombatHistory;
let captureSupported = true;

beforeAll(() => {
  registerSupportChannels(channels, {
    account,
    requireHistoryWindow: () => history,
    log,
    updates: {
      state: () => ({ status: 'unavailable', reason: 'development' }),
      channel: () => 'stable',
    },
    recordMeter: () => log.recordDiagnosticEvent('meter-reading', { enabled: true }),
    captureSupported: () => captureSupported,
    performance: () => profile,
    combatLog: async () => frames,
  });
});
beforeEach(() => {
  account.updateSession(sessionOf('mira'));
  captureSupported = true;
});

const file = join(folder, 'report.json');
const problem = 'The meter shows nothing.';
const saveReport = (description: unknown = problem) =>
  channels.request('fights', 'app:save-bug-report', description);

test('a bug report holds what support needs, in a file for its owner alone', async () => {
  electron.dialog.showSaveDialog.mockResolvedValue({ canceled: false, filePath: file });
  // The player replaces a file that everybody may read.
  writeFileSync(file, 'x'.repeat(100_000), { mode: 0o644 });
  expect(await saveReport(`  ${problem} `)).toBe('saved');
  const today = new Date().toISOString().slice(0, 10);
  expect(electron.dialog.showSaveDialog.mock.lastCall?.[1]).toMatchObject({
    title: 'Save bug report',
    defaultPath: `brevane-bug-report-${today}.json`,
  });
  const report = JSON.parse(readFileSync(file, 'utf8'));
  expect(report).toMatchObject({
    version: 1,
    problem,
    diagnostics: { game: 'aion-2', fightDiagnostics: 'recent-session' },
    performance: profile,
    combatLog: frames,
  });
  if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600);

  account.updateSession(SIGNED_OUT);
  log.recordDiagnosticEvent('auth-sign-in', { phase: 'started', state: 'waiting' });
  await saveReport();
  expect(JSON.parse(readFileSync(file, 'utf8'))).toMatchObject({
    diagnostics: { version: '1.2.3', channel: 'stable', signIn: [{ event: 'auth-sign-in' }] },
    performance: null,
    combatLog: null,
  });
});

test('a report that cannot be told to whom it belongs, or of what, is not written', async () => {
  rmSync(file, { force: true });
  for (const description of [null, ` ${'a'.repeat(9)} `, `${'a'.repeat(2000)} `]) {
    await expect(saveReport(description)).rejects.toThrow('10 to 2000 characters');
  }
  electron.dialog.showSaveDialog.mockResolvedValueOnce({ canceled: true, filePath: '' });
  expect(await saveReport()).toBe('cancelled');

  let choose = (_: object) => {};
  electron.dialog.showSaveDialog.mockReturnValueOnce(
    new Promise((resolve) => {
      choose = resolve;
    }),
  );
  const report = saveReport();
  await expect(saveReport()).rejects.toThrow('A report is already being saved.');
  account.updateSession(SIGNED_OUT);
  choose({ canceled: false, filePath: file });
  await expect(report).rejects.toThrow('Account changed.');
  expect(existsSync(file)).toBe(false);

  electron.dialog.showSaveDialog.mockResolvedValueOnce({ canceled: false, filePath: folder });
  await expect(saveReport()).rejects.toThrow('EISDIR');
});

test('a support report tells of the running session or of a saved fight', async () => {
  const ask = async (sourceKey?: unknown) =>
    JSON.parse((await channels.request('fights', 'aion2:support-report', sourceKey)) as string);
  log.recordDiagnosticEvent('own-identity', { serverId: 1101 });
  const session = await ask();
  expect(session).toMatchObject({ client: 'global', region: 'nae', fight: null });
  expect(session.context.entries.at(-1).event).toBe('meter-reading');

  history = new Aion2CombatHistory({
    directory: folder,
    appVersion: '1.0.0',
    userId: 'mira',
    supportContext: (firstHitAt) =>
      firstHitAt === party.firstHitAt ? log.supportDiagnostics() : null,
  });
  const fight = sampleFight({ durationMs: 20_000 });
  const party = { ...fight.party(), firstHitAt: 1000, lastHitAt: 1000 + fight.party().elapsedMs };
  await history.remember(fight.own());
  await history.rememberParty(party);
  const combats = await history.combats();
  const keyOf = (scope: string) => combats.find((combat) => combat.scope === scope)?.sourceKey;

  const recorded = await ask(keyOf('party'));
  expect(recorded).toMatchObject({ fightDiagnostics: 'recorded', fight: { scope: 'party' } });
  expect(recorded.fight.members).toHaveLength(party.members.length);
  expect(Object.keys(recorded.fight.members[0])).toEqual(['classId', 'membership', 'damage']);
  expect(await ask(keyOf('own'))).toMatchObject({
    fightDiagnostics: 'not-recorded-for-this-fight',
    client: 'unknown',
    limits: { contextTruncated: true },
    context: { entries: [], metadata: { vantorVersion: '1.0.0' } },
  });

  await expect(ask('A'.repeat(64))).rejects.toThrow('Invalid fight key.');
  await expect(ask('a'.repeat(64))).rejects.toThrow('This fight is no longer on this PC.');
  const late = ask(keyOf('own'));
  // The same account comes back.
  account.updateSession(SIGNED_OUT);
  account.updateSession(sessionOf('mira'));
  await expect(late).rejects.toThrow('Your Brevane session changed.');
});

test('the log shows in the app, to those who are signed in', async () => {
  const tail = () => channels.request('main', 'app:debug-log-tail');
  expect(await tail()).toMatchObject({ enabled: true, path: log.path });
  expect(((await tail()) as { lines: string[] }).lines.length).toBeGreaterThan(1);
  captureSupported = false;
  expect(await tail()).toEqual({ enabled: false, path: log.path, lines: [] });

  await channels.request('meter', 'app:reveal-debug-log');
  expect(electron.shell.showItemInFolder).toHaveBeenCalledExactlyOnceWith(log.path);
  rmSync(log.path);
  await channels.request('meter', 'app:reveal-debug-log');
  expect(electron.shell.openPath).toHaveBeenCalledExactlyOnceWith(folder);

  account.updateSession(SIGNED_OUT);
  await expect(tail()).rejects.toThrow('Sign in to Brevane');
  await channels.request('main', 'app:copy-support-report');
  const copied = JSON.parse(electron.clipboard.writeText.mock.lastCall?.[0]);
  expect(copied).toMatchObject({ version: '1.2.3', update: { reason: 'development' } });
});
