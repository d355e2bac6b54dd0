import { expect, test } from 'vitest';
import { gradeTones, itemGradeClasses } from '@/lib/item-database/item-grades';
import { type LootRecord, loot } from '../backend/functions/loot';
import { calendarDateTime } from '../ui/time';
import { recordDetail } from './loot-feed';
import {
  actionLabel,
  gradeClass,
  isOpenForActing,
  lifecycleBadge,
  minimumBid,
  participationLabel,
} from './loot-records';

test('each priority has its least bid, and the starting bid counts without one', () => {
  const startingBid = 10;
  const minimumBids = [{ tierId: 'main', amount: 0 }];
  expect(minimumBid({ startingBid, minimumBids }, 'main')).toBe(0);
  expect(minimumBid({ startingBid, minimumBids }, 'off')).toBe(10);
  expect(minimumBid({ startingBid, minimumBids }, null)).toBe(10);
  expect(minimumBid({ startingBid, minimumBids: [] }, 'main')).toBe(10);
});

test('figures that the backend leaves out are none', () => {
  const character = { id: 'a', name: 'Ada' };
  const record = { id: 'b', lifecycle: 'live', opensAt: 1, closesAt: 2, item: { name: 'Axe' } };
  const participants = [{ character }, { name: 'Nobody' }];
  expect(loot.detail.read({ kind: 'auction', record: { ...record, participants } })).toMatchObject({
    publicValue: null,
    winner: null,
    participants: [{ character, value: null }],
  });
});

test.each([
  ['Epic', 'aion-2', gradeTones.legend.text],
  ['Epic', 'wow-forever', itemGradeClasses.epic],
  ['Constructor', 'aion-2', undefined],
  [null, null, undefined],
])('an item of the grade %s in %s', (grade, game, color) => {
  expect(gradeClass({ grade }, game)).toBe(color);
});

test.each([
  ['live', 99, false],
  ['live', 100, true],
  ['live', 199, true],
  ['live', 200, false],
  ['upcoming', 150, false],
])('%s at %i is open: %s', (lifecycle, now, open) => {
  expect(isOpenForActing({ lifecycle, opensAt: 100, closesAt: 200 }, now)).toBe(open);
});

test('a word that is new here stands for itself', () => {
  expect(participationLabel('outbid_by_guest')).toBe('Outbid by guest');
  expect(lifecycleBadge('terminal').label).toBe('Closed');
  expect(lifecycleBadge('on_hold')).toEqual({ tone: 'neutral', label: 'On hold' });
  expect(lifecycleBadge('constructor').label).toBe('Constructor');
  expect(actionLabel('ask_officer')).toBe('Ask officer');
});

const closes = `Closes ${calendarDateTime(200)}`;
const closed = `Closed ${calendarDateTime(100)}`;

test.each([
  [{}, `${closes} · Place a bid`],
  [{ myParticipation: { status: 'active' } }, `${closes} · Active`],
  [{ lifecycle: 'distributed', closesAt: 100 }, closed],
  [{ closesAt: 120 }, `Closed ${calendarDateTime(120)}`],
  [{ lifecycle: 'cancelled', myParticipation: { status: 'refunded' } }, 'Refunded'],
  [{ lifecycle: 'upcoming' }, `Opens ${calendarDateTime(100)}`],
  [{ actionDisabledReason: 'Not yet.', myParticipation: { status: 'won' } }, 'Not yet.'],
])('the detail of %j', (fields, text) => {
  const record = { lifecycle: 'live', opensAt: 100, closesAt: 200, availableAction: 'place_bid' };
  expect(recordDetail({ ...record, ...fields } as unknown as LootRecord, 150)).toBe(text);
});
