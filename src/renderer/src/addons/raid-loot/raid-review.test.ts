import { expect, test } from 'vitest';
import type {
  LoggedPickup,
  ObservedRollOutcome,
  RaidReportDetail,
  RaidReportMatch,
} from '../../backend/functions/raid-reports';
import { closestActivity } from '../sync/closest-activity';
import { attendanceWindow, proposedAttendance } from './raid-attendance';
import { raidLootRows, rollClassification } from './raid-loot-rows';

const MINUTE = 60_000;
const START = Date.UTC(2027, 0, 1, 20);
const at = (minutes: number) => START + minutes * MINUTE;

const raid: RaidReportDetail = {
  startedAt: at(0),
  endedAt: at(180),
  instanceName: null,
  difficulty: null,
  encounters: [],
  members: [],
  loot: [],
  recorders: [{ name: 'Kestra', realm: 'Silver Vale' }],
  hiddenLootLines: 0,
  rawRollsTruncated: false,
};

test.each([
  ['on time', [0, 180], [15, 180], 'attended'],
  ['late', [0, 180], [16, 180], 'late'],
  ['gone early', [0, 180], [0, 164], 'left_early'],
  ['late, but the log is later', [20, 180], [40, 180], 'attended'],
  ['never online', [0, 180], [null, null], 'skip'],
] as const)('%s', (_, [from, to], [first, last], expected) => {
  const logged = { startedAt: at(from), endedAt: at(to) };
  const { span, coverage } = attendanceWindow(logged, {
    scheduledAt: at(0),
    durationMinutes: 180,
  });
  const member = {
    name: 'Pip',
    presentSeconds: 60,
    observedBy: 1,
    firstPresent: first === null ? null : at(first),
    lastPresent: last === null ? null : at(last),
  };
  expect(proposedAttendance(member, span, coverage)).toBe(expected);
});

const pickup = (fields: Partial<LoggedPickup>): LoggedPickup => ({
  index: 0,
  itemId: 1,
  name: null,
  quality: 4,
  quantity: 1,
  recipient: 'Pip',
  at: at(30),
  observedBy: 1,
  reservedBy: [],
  rollOutcome: null,
  ...fields,
});

const member = (loggedName: string, id: string | null) => ({
  loggedName,
  characterId: loggedName,
  match: 'matched' as const,
  participantStatus: null,
  reservationParticipantId: id,
});

const match: RaidReportMatch = {
  activity: { scheduledAt: at(0), durationMinutes: null },
  members: [member('Pip', 'p1'), member('Dorn', 'p2'), member('Dorn-SilverVale', 'p3')],
  absentSignups: [],
  managedLootReview: null,
  lootReview: null,
  reservation: {
    sessionId: 's',
    title: '',
    revision: 4,
    revisionFromGame: true,
    existingAwards: [],
    verifiedItemIds: [1],
  },
  lootUnavailable: null,
};

function rows(loot: LoggedPickup[], existing: { awardedAt: number; participantId?: null }[] = []) {
  const existingAwards = existing.map((award) => ({
    sourceId: 'web',
    itemId: 1,
    participantId: 'p1',
    revision: null,
    ...award,
  }));
  const reservation = { ...match.reservation!, existingAwards };
  return raidLootRows({ ...raid, loot }, { ...match, reservation }, {});
}

test('each pickup of a reserved item is a result of its own, the rest is only observed', () => {
  const twice = pickup({ recipient: ' PIP', reservedBy: ['Pip-Silver-Vale'] });
  const found = rows([twice, pickup({ itemId: 2 }), { ...twice, at: twice.at + 1 }]);
  const minute = Math.floor(at(30) / MINUTE);
  expect(found.rows.map(({ sourceId }) => sourceId)).toEqual([
    `bv-raid-log:s:1:pip:${minute}:1`,
    `bv-raid-log:s:1:pip:${minute}:2`,
  ]);
  expect(found.rows[0]).toMatchObject({
    included: true,
    choice: { classification: 'main_spec' },
  });
  expect(found.observed).toHaveLength(1);
});

test('two players of one name are nobody in particular', () => {
  const [row] = rows([pickup({ recipient: 'Dorn' })]).rows;
  expect(row).toMatchObject({ participantId: null, recordable: false, included: false });
});

test('an award within a quarter of an hour is the same one', () => {
  const recorded = (awardedAt: number) => rows([pickup({})], [{ awardedAt }]).rows[0];
  expect(recorded(at(45))).toMatchObject({ alreadyRecorded: true, recordable: false });
  expect(recorded(at(45) + 1)).toMatchObject({ alreadyRecorded: false, included: true });
  const strangers = rows(
    [pickup({ recipient: 'Bob' })],
    [{ awardedAt: at(30), participantId: null }],
  );
  expect(strangers.rows[0]).toMatchObject({ participantId: null, alreadyRecorded: false });
});

test.each([
  ['need', {}, 'main_spec'],
  ['need', { offSpec: true }, 'off_spec'],
  ['greed', {}, 'off_spec'],
  ['disenchant', {}, 'disenchant'],
  ['pass', {}, null],
] as const)('%s %j counts as %s', (kind, more, expected) => {
  const outcome = (fields: Partial<ObservedRollOutcome>): ObservedRollOutcome => ({
    source: 'group',
    exact: true,
    entries: [{ player: 'Pip-SilverVale', kind, offSpec: false, roll: null, ...more }],
    ...fields,
  });
  expect(rollClassification(outcome({}), 'pip', 'Silver Vale')).toBe(expected);
  expect(rollClassification(outcome({ source: 'called' }), 'pip', 'Silver Vale')).toBeNull();
  if (kind === 'need') {
    expect(rollClassification(outcome({ exact: false }), 'pip', 'Silver Vale')).toBeNull();
  }
});

test('a raid was probably the activity that was to begin with it', () => {
  const activity = (id: string, minutes: number | null, status = 'completed') => ({
    id,
    name: id,
    status,
    scheduledAt: minutes === null ? null : at(minutes),
  });
  const around = [activity('a', -40), activity('b', 20), activity('c', 0, 'cancelled')];
  expect(closestActivity(around, at(0))?.id).toBe('b');
  expect(closestActivity([activity('x', 20), activity('y', -20)], at(0))?.id).toBe('x');
  expect(closestActivity([activity('z', null)], at(0))).toBeNull();
});
