import { startWorld, type World } from 'stand-ins/backend/start-world';
import { fightBackups } from 'stand-ins/backend/world/fights';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { combatSummary, type StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { accountCombat } from './aion2-account-fight';
import { backUpCombat, type SingleBackupAccess } from './aion2-combat-backup';

let local: World;
beforeAll(async () => {
  local = await startWorld();
});
afterAll(() => local.stop());

const sample = sampleFight({ durationMs: 40_000 });
let count = 0;

function savedFight(scope: 'own' | 'party' = 'party'): StoredCombat {
  const snapshot = scope === 'own' ? sample.own() : sample.party();
  const sourceKey = String(++count).padStart(64, '0');
  return { version: 1, scope, sourceKey, adapterVersion: '1.2.3', snapshot } as StoredCombat;
}

const pause = vi.fn(async () => {});

function access(change: Partial<SingleBackupAccess> = {}): SingleBackupAccess {
  pause.mockClear();
  const token = async () => local.world.tokenFor('mira');
  return { url: local.url, token, current: () => true, pause, ...change };
}

/** Answers the first calls itself and lets the others through. */
function answering(...answers: (() => Response)[]) {
  return vi.fn<typeof fetch>(async (...call) => answers.shift()?.() ?? fetch(...call));
}

const failing = (status: number) => () => new Response('{}', { status });
const refusing = (code: string, reason?: string) => () =>
  new Response(
    JSON.stringify({
      status: 'error',
      errorMessage: 'refused',
      errorData: { code, ...(reason && { meta: { reason } }) },
    }),
    { status: 560 },
  );

test.each(['own', 'party'] as const)('the backend keeps an %s fight', async (scope) => {
  const fight = savedFight(scope);
  const result = await backUpCombat(fight, access());
  expect(result).toEqual({ uploadId: expect.stringMatching(/^[a-z0-9]+$/), replaced: false });
  const { fight: kept } = local.world.table(fightBackups).get(result.uploadId)!;
  expect(kept.snapshot.detail?.actors).toHaveLength(scope === 'own' ? 1 : 8);
  expect(await backUpCombat(fight, access())).toEqual(result);
});

test('the account copy has less in it and is still a fight', () => {
  for (const scope of ['own', 'party'] as const) {
    const copy = accountCombat(savedFight(scope));
    expect(combatSummary(copy)).toEqual(copy);
    const text = JSON.stringify(copy);
    for (const field of ['hps', 'healing', 'active', 'itemLevel', 'dungeonId', 'replay']) {
      expect(text).not.toContain(`"${field}":`);
    }
  }
});

test('a backend in trouble is asked again after a while', async () => {
  const request = answering(failing(503), () => {
    throw new TypeError('fetch failed');
  });
  await expect(backUpCombat(savedFight(), access({ request }))).resolves.toBeTruthy();
  expect(pause.mock.calls).toEqual([[1000], [2000]]);
});

test.each([
  ['three failures', [failing(503), failing(429), failing(500)], 'Check your connection and retry'],
  ['a failure that lasts', [failing(400)], 'Check your connection and retry'],
  ['another fight', [refusing('CONFLICT')], 'conflicts with an existing backup'],
  ['no room', [refusing('BAD_REQUEST', 'backupFull')], 'slots are protected favorites'],
  ['a refused summary', [refusing('BAD_REQUEST', 'odd')], 'its summary was rejected'],
  [
    'a summary refused after its detail',
    [
      refusing('BAD_REQUEST', 'invalidCombatDetail'),
      refusing('BAD_REQUEST', 'invalidCombatDetail'),
    ],
    'its summary was rejected',
  ],
  [
    'a detail refused at last',
    [failing(503), failing(503), refusing('BAD_REQUEST', 'invalidCombatDetail')],
    'Could not back up this fight. Your local copy is kept.',
  ],
  ['a refused account', [refusing('FORBIDDEN')], 'could not authorize this backup'],
] as const)('%s has a sentence for the player', async (_what, answers, sentence) => {
  const request = answering(...answers);
  await expect(backUpCombat(savedFight(), access({ request }))).rejects.toThrow(sentence);
  expect(request).toHaveBeenCalledTimes(answers.length);
});

test('a refused detail stays at home, the fight does not', async () => {
  const request = answering(refusing('BAD_REQUEST', 'invalidCombatDetail'));
  const { uploadId } = await backUpCombat(savedFight(), access({ request }));
  const { fight } = local.world.table(fightBackups).get(uploadId)!;
  expect(fight.snapshot.detail).toBeUndefined();
  expect(pause).not.toHaveBeenCalled();
});

test('nothing is sent for a session that ended', async () => {
  const request = vi.fn<typeof fetch>();
  let signedIn = true;
  const token = async () => {
    signedIn = false;
    return 'token';
  };
  const ended = access({ request, token, current: () => signedIn });
  await expect(backUpCombat(savedFight(), ended)).rejects.toThrow(
    'Your Brevane session changed. Reopen your fight history.',
  );
  await expect(
    backUpCombat(savedFight(), access({ request, token: async () => null })),
  ).rejects.toThrow('Reconnect your Brevane account to back up this fight.');
  expect(request).not.toHaveBeenCalled();
});
