/*
 * Checks the calls that carry data from the game into a guild: calendar events, rosters, locations
 * and raid logs. Such data can come twice, late or out of order, so the tests repeat and reorder
 * calls and then look at the tables for duplicates or lost updates. run fills in the guild and
 * character of one officer, while the test about a newcomer calls the world directly under another
 * account.
 */
import type { Value } from 'convex/values';
import { beforeEach, expect, test } from 'vitest';
import { startWorld, type World } from '../start-world';
import { activities } from '../world/activities';
import { characters } from '../world/characters';
import { gameGuilds } from '../world/game-guilds';
import { GAMES } from '../world/games';
import { memberLocations } from '../world/locations';
import { raidLogSegments } from '../world/raid-logs';

let world: World['world'];

beforeEach(async () => {
  const local = await startWorld();
  await local.stop();
  world = local.world;
});

const officer = { guildId: 'longway', characterId: 'wow0' };

function run<Answer = Value>(path: string, args: object) {
  // The officer's ids are spread first, so a test can override them through args.
  return world.run(
    path,
    { ...officer, ...args } as Record<string, Value>,
    'mira',
  ) as Promise<Answer>;
}

test('an event of the game becomes one activity, at the time on the realm', async () => {
  // Next year keeps the event in the future whenever the test runs.
  const year = new Date().getUTCFullYear() + 1;
  // The event id has twenty digits, more than a JavaScript number holds exactly, so it has to stay
  // a string.
  const event = {
    calendarEventId: '18446744073709551615',
    title: 'Fishing contest',
    realmClock: { year, month: 3, day: 1, hour: 0, minute: 30 },
    realmOffset: 3600,
    observedAt: Date.now(),
  };
  expect(await run('gameAddon/calendar:importEvent', event)).toEqual({ created: true });
  expect(await run('gameAddon/calendar:importEvent', event)).toEqual({ created: false });
  const made = world.table(activities).where({ name: 'Fishing contest' });
  // Half past midnight on 1 March with an offset of 3600 seconds is 23:30 UTC the day before.
  // Date.UTC counts months from 0, so month 2 with day 0 is the last day of February, in leap
  // years too.
  expect(made.map(({ scheduledAt }) => scheduledAt)).toEqual([Date.UTC(year, 2, 0, 23, 30)]);
});

test('a published roster brings in who is new in the game', async () => {
  world.table(gameGuilds).update('longway', { battleNetLinked: false });
  const seen = { class: '', classFile: 'ROGUE', rankName: '', rankIndex: 1, online: true };
  // The guild name differs in case and has a double space, and one member is written in lower
  // case. Both must still match what is stored, or the sync would miss the guild or add a second
  // Mirawen.
  const roster = {
    guildName: 'the long  way home',
    reporterName: 'Mirawen',
    members: [
      { ...seen, name: 'mirawen', level: 61 },
      { ...seen, name: 'Freshface', level: 12 },
    ],
  };
  const counts = { syncedCount: 2, matchedCount: 1, unlinkedCount: 1 };
  expect(await run('guildRoster/snapshot:syncRosterSnapshot', roster)).toEqual(counts);
  // Publishing again gives the same counts, and the next line makes sure that the newcomer wasn't
  // added twice.
  expect(await run('guildRoster/snapshot:syncRosterSnapshot', roster)).toEqual(counts);
  expect(world.table(characters).where({ name: 'Freshface' })).toHaveLength(1);
  expect(world.table(characters).get('wow0')?.level).toBe(61);
});

test('a character that was added by hand is in its guild once, as who it is', async () => {
  // Goes around run, which would add the officer's guild and character and act for the wrong
  // account.
  const by = <Answer = Value>(path: string, args: object) =>
    world.run(path, args as Record<string, Value>, 'newcomer') as Promise<Answer>;
  const { id } = await by<{ id: string }>('characters:create', {
    gameId: GAMES['wow-forever'].id,
    name: 'Anselm',
    gameData: {
      'faction.faction': 'alliance',
      'race.race': 'nightelf',
      'class.class': 'rogue',
      'stats.level': 12,
    },
  });
  await by('guildRoster/admission:joinInGameGuild', {
    characterName: 'Anselm',
    guildName: 'The Long Way Home',
    guildId: 'longway',
    classFile: 'ROGUE',
    level: 12,
    faction: 'alliance',
  });
  const listed = await by<{ page: object[] }>('memberDirectory:memberDirectoryPage', {
    guildId: 'longway',
    status: 'all',
    searchQuery: 'Anselm',
    sortKey: 'characterName',
    sortDirection: 'asc',
    paginationOpts: { numItems: 100, cursor: null },
  });
  // The array has to match in length as well, so this fails if joining made a second Anselm
  // instead of using the one created by hand.
  expect(listed.page).toMatchObject([{ characterId: id, status: 'active' }]);
  await by('characters/battleNetSheet:refreshCharacterSheet', { characterId: id });
  const { sheet } = await by<{ sheet: object }>('characters/battleNetSheet:characterSheet', {
    characterId: id,
  });
  expect(sheet).toMatchObject({ race: 'Night Elf' });
});

test('the latest word on where somebody is counts', async () => {
  // The existing location has to go first, because its time could be later than the tiny ones used
  // here and they would then be ignored.
  world.table(memberLocations).remove('wow1');
  const hear = (heardAt: number, spot: object | null) =>
    run('guildMap/locations:reportLocations', {
      locations: [{ name: 'Grumbold', heardAt, spot }],
    });
  const spot = { uiMapId: 1411, x: 0.5, y: 0.5 };
  await hear(10, spot);
  // Heard at 9, before the 10 already stored, so even an empty spot may not clear the location.
  // The one heard at 11 may.
  await hear(9, null);
  expect(world.table(memberLocations).get('wow1')?.spot).toEqual(spot);
  await hear(11, null);
  expect(world.table(memberLocations).get('wow1')?.spot).toBeNull();
});

test('who stops sharing is gone from the map, until they share again here or in the game', async () => {
  const own = { guildId: 'longway', characterId: 'wow0' };
  // An x of null sends no spot at all, which stands for a character that the game shows no place
  // for.
  const hear = (heardAt: number, x: number | null) =>
    run('guildMap/locations:reportLocations', {
      locations: [{ name: 'Mirawen', heardAt, spot: x && { uiMapId: 1411, x, y: 0.5 } }],
    });
  const shown = async () => {
    const all = await run('guildMap/locations:memberLocations', { now: Date.now() });
    return (all as { characterId: string; x: number }[]).find(
      ({ characterId }) => characterId === own.characterId,
    )?.x;
  };
  // heardAt is given in whole seconds here, while Date.now() counts milliseconds.
  const now = Math.floor(Date.now() / 1000);
  await hear(now - 60, 0.1);
  expect(await shown()).toBe(0.1);

  await run('guildMap/locations:stopSharing', own);
  // Heard while sharing is off. It must not turn up once sharing starts again, so the map stays
  // empty until something newer is heard.
  await hear(now - 30, 0.2);
  await run('guildMap/locations:startSharing', own);
  expect(await shown()).toBeUndefined();

  await run('guildMap/locations:stopSharing', own);
  await hear(now + 10, 0.3);
  expect(await shown()).toBeUndefined();
  // A spot alone doesn't undo the stop, as the check above shows. An empty report followed by a
  // new spot does, which is how sharing again in the game is recognised.
  await hear(now + 11, null);
  await hear(now + 12, 0.4);
  expect(await shown()).toBe(0.4);
});

test('the logs of one raid make one report, however often they come', async () => {
  const now = Date.now();
  const log = { recorderName: 'Mirawen', guildName: null, instanceName: 'Keep', members: [] };
  const submit = (segmentId: string, endedAt: number) =>
    run('raidLogs/uploads:submitRaidLogSegment', { segmentId, startedAt: now, endedAt, log });
  // The segment called one arrives with end times 1, 9 and then 1 again. The latest end wins and
  // the late repeat changes nothing, which leaves 9 for it and 2 for the other.
  await submit('one', now + 1);
  await submit('two', now + 2);
  await submit('one', now + 9);
  await submit('one', now + 1);
  const segments = world.table(raidLogSegments).where({ startedAt: now });
  expect(segments.map(({ endedAt }) => endedAt - now)).toEqual([9, 2]);
  // Both segments must point to the same report, so the set of report ids has a single entry.
  expect(new Set(segments.map(({ reportId }) => reportId)).size).toBe(1);
});
