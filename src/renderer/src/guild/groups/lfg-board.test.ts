import { expect, test } from 'vitest';
import { guildPanel } from '../../backend/functions/guild-panel';
import { calendarDateTime } from '../../ui/time';
import {
  channelLabel,
  groupName,
  joinBlocker,
  joinRoles,
  lfgBoard,
  roleLabel,
  seatsSummary,
  startsText,
} from './lfg-board';

const ROLES = [
  { key: 'tank', label: 'Tank' },
  { key: 'healer', label: 'Healer' },
  { key: 'dps', label: 'DPS' },
];
const FIVE = { tank: 1, healer: 1, dps: 3 };

const boardOf = (answer: unknown) => lfgBoard(guildPanel.data.read(answer));

function boardWith(group: object, answer: object = {}) {
  const board = boardOf({
    lfgActivities: [{ id: 'cave', name: 'The Cave', category: 'dungeons' }],
    lfgRoles: ROLES,
    lfgGroups: [{ id: 'a', title: ' ', maxSize: 5, startTime: 0, ...group }],
    viewer: { characterId: 'me' },
    ...answer,
  });
  return { board, group: board.groups[0]! };
}

const as = (...roleTypes: string[]) => ({ members: roleTypes.map((roleType) => ({ roleType })) });

test('what is malformed is left out, and the rest stays', () => {
  expect(boardOf({ lfgGroups: 'none', viewer: 3, lfgChannel: null })).toEqual({
    activities: [],
    roles: [],
    groups: [],
    channel: null,
    characterId: null,
  });
  const { board, group } = boardWith(
    { activityId: 'cave', host: {}, members: [{ userName: 'Ysolde', roleType: 3 }, 'x'] },
    { lfgActivities: [{ id: 'cave', name: 'The Cave', category: 'dungeons' }, { id: 'b' }] },
  );
  expect(board.activities).toEqual([
    { id: 'cave', name: 'The Cave', category: 'dungeons', size: 5 },
  ]);
  expect(group).toMatchObject({
    status: 'forming',
    host: 'Unknown',
    members: [{ name: 'Ysolde', roleType: 'flex' }],
  });
  expect(groupName(group, board)).toBe('The Cave');
  expect(boardWith({ maxSize: undefined }).board.groups).toEqual([]);
});

test.each([
  [{}, 'Any role', ['tank', 'healer', 'dps', 'flex']],
  [
    { roleComposition: FIVE, ...as('tank') },
    'Tank 1/1 · Healer 0/1 · DPS 0/3',
    ['healer', 'dps', 'flex'],
  ],
  [{ roleComposition: { tank: 1 }, ...as('tank', 'tank') }, 'Tank 1/1', ['flex']],
  [{ roleComposition: { support: 2, tank: 0, dps: 'x' } }, 'Support 0/2', ['support', 'flex']],
  [{ roleComposition: { flex: 2, dps: 2.5 } }, 'Flex 0/2', ['flex']],
  [{ ...as('tank', 'dps', 'dps', 'dps', 'flex') }, 'Any role', []],
  [{ status: 'started' }, 'Any role', []],
])('the seats of %j', (group, summary, roles) => {
  const { board, group: read } = boardWith(group);
  expect(seatsSummary(read, board.roles)).toBe(summary);
  expect(joinRoles(read, board.roles)).toEqual(roles);
});

test('the first reason not to join is the one that is told', () => {
  const full = { maxSize: 1, ...as('tank') };
  const reason = (group: object, answer = {}, inGroup = false) => {
    const { board, group: read } = boardWith(group, answer);
    return joinBlocker(read, board, inGroup);
  };
  expect(reason({ ...full, mine: true }, { viewer: null })).toBeNull();
  expect(reason(full, { viewer: {} }, true)).toBe('Follow your own character to join a group.');
  expect(reason(full, {}, true)).toBe('Leave your group to join another.');
  expect(reason({ ...full, status: 'over' })).toBe("This group isn't taking players.");
  expect(reason(full)).toBe('Every seat is taken.');
  expect(reason({})).toBeNull();
});

test.each([
  [-3_600_000, 'Starting now'],
  [60_000, 'Starting now'],
  [61_000, 'Starts in 2m'],
  [86_340_000, 'Starts in 23h 59m'],
  [86_400_000, `Starts ${calendarDateTime(86_400_000)}`],
])('a start %i ms ahead', (ahead, text) => {
  expect(startsText(ahead, 0)).toBe(text);
});

test('names and labels', () => {
  expect(roleLabel([{ key: 'flex', label: 'Anything' }], 'flex')).toBe('Flex');
  expect(channelLabel({ name: '' })).toBe("the guild's LFG channel");
  expect(channelLabel({ name: 'lfg' })).toBe('#lfg');
});
