/*
 * Runs the backend functions by path against a freshly started world and checks both their answers
 * and the rows they leave behind. The tests cover activities, leaves, followed characters, fights,
 * allowances, field bosses and PvP sessions. Most calls go through run, which acts for one default
 * account, and the tests often change tables directly to reach a state such as a full activity or
 * a full set of backups. Expected failures are compared through refused, by code and, where it
 * matters, by reason.
 */
import type { Value } from 'convex/values';
import { beforeEach, expect, test } from 'vitest';
import { startWorld, type World } from '../start-world';
import { activities, signUps } from '../world/activities';
import { characters } from '../world/characters';
import { bossSightings } from '../world/field-bosses';
import { fightBackups, sampleFight } from '../world/fights';
import { metricChanges } from '../world/loot';
import { AION_MONSTERS } from '../world/names';
import { createRandom } from '../world/random';

let world: World['world'];

beforeEach(async () => {
  const local = await startWorld();
  await local.stop();
  world = local.world;
});

/**
 * Answer is only a type assertion by the caller; nothing checks the shape at run time.
 */
function run<Answer = Value>(path: string, args: object = {}, account = 'mira') {
  return world.run(path, args as Record<string, Value>, account) as Promise<Answer>;
}

/**
 * Builds a fight for the owner, joined by two fixed companions unless alone is set, against the
 * first monster whose boss flag matches. The name also seeds the random source. The result is a
 * deep copy, so a test can break a field without changing anything shared.
 */
function fight(name: string, { boss = true, alone = false, owner = 'aion0' } = {}) {
  const table = world.table(characters);
  const group = [table.get(owner)!, ...(alone ? [] : [table.get('aion5')!, table.get('aion6')!])];
  const monster = AION_MONSTERS.find((row) => row.boss === boss)!;
  return structuredClone(sampleFight(name, group, monster, Date.now(), createRandom(name)));
}

/**
 * Without a reason only the code is compared, so such a test passes whatever the metadata says.
 */
const refused = (code: string, reason?: string) => ({
  data: expect.objectContaining(reason ? { code, meta: { reason } } : { code }),
});

test('an answer to an activity shows on the dashboard', async () => {
  interface Row {
    id: string;
    myStatus: string | null;
    currentParticipants: number;
    maxParticipants: number | null;
    status: string;
  }
  const rows = () =>
    run<Row[]>('playerDashboard:guildActivitiesAt', { now: Date.now(), windowMs: 3_600_000 });
  // The activity must still be unanswered, so that the counts read here don't yet include the
  // character.
  const open = (await rows()).find((row) => row.myStatus === null && row.status === 'scheduled')!;
  const answer = (responseType: string) =>
    run('activities/lifecycle:updateActivityResponse', {
      guildId: 'lanterns',
      activityId: open.id,
      targetCharacterId: 'aion0',
      input: JSON.stringify({ responseType }),
      requestId: responseType,
    });
  const after = async () => (await rows()).find(({ id }) => id === open.id)!;

  // Leaves exactly one free place. With 4 participants the limit becomes 5, and the sign-up brings
  // the count to 5.
  world.table(activities).update(open.id, { maxParticipants: open.currentParticipants + 1 });
  await answer('signed_up');
  expect(await after()).toMatchObject({
    myStatus: 'signed_up',
    currentParticipants: open.currentParticipants + 1,
  });
  await answer('declined');
  expect(await after()).toMatchObject({ myStatus: 'declined' });
  // The limit now equals the count from before the first sign-up. Having declined, the character
  // no longer holds a place, so signing up again finds the activity full.
  world.table(activities).update(open.id, { maxParticipants: open.currentParticipants });
  await answer('signed_up');
  expect(await after()).toMatchObject({ myStatus: 'waitlisted' });
  // Three answers leave one row, so a new answer has to replace the old one and not be added
  // beside it.
  expect(world.table(signUps).where({ activityId: open.id, characterId: 'aion0' })).toHaveLength(1);
});

test('whoever signs up gets a place in a party, and gives it up again', async () => {
  interface Details {
    participantCount: number;
    responseCount: number;
    parties: { isActiveCharacterParty: boolean; members: { isLeader: boolean }[] }[];
  }
  // Takes the earliest activity of the guild that is still to come, so the test doesn't depend on
  // the order of rows in the table.
  const next = world
    .table(activities)
    .where(({ guildId, scheduledAt }) => guildId === 'lanterns' && scheduledAt > Date.now())
    .toSorted((one, other) => one.scheduledAt - other.scheduledAt)[0]!;
  const place = { guildId: 'lanterns', activityId: next.id };
  const details = () =>
    run<Details>('activities/participation:activityDetails', { ...place, characterId: 'aion0' });
  const answer = (responseType: string) =>
    run('activities/lifecycle:updateActivityResponse', {
      ...place,
      targetCharacterId: 'aion0',
      input: JSON.stringify({ responseType }),
      requestId: responseType,
    });
  const own = ({ parties }: Details) => parties.filter((party) => party.isActiveCharacterParty);

  const before = await details();
  expect(own(before)).toEqual([]);
  await answer('signed_up');
  const after = await details();
  expect(after.participantCount).toBe(before.participantCount + 1);
  expect(own(after)).toHaveLength(1);
  // Holds both when the character joins an existing party and when a new one is made: the party
  // has one leader, not none or two.
  expect(own(after)[0]!.members.filter(({ isLeader }) => isLeader)).toHaveLength(1);
  await answer('declined');
  // Declining gives back the place and the party, but the answer itself stays on record. That is
  // why everything equals the first reading except for one more response.
  expect(await details()).toEqual({
    ...before,
    responseCount: before.responseCount + 1,
    response: { checkedInAt: null },
  });
});

test('a leave is asked for by the rules of the guild, and ended early', async () => {
  const hour = 3_600_000;
  // By default the leave began an hour ago and ends in an hour, so it is already running when it
  // is asked for. A test overrides single fields through the last argument.
  const ask = (guildId: string, targetCharacterId: string, fields: object = {}) =>
    run('guildLeaveOfAbsence:create', {
      guildId,
      targetCharacterId,
      startDate: Date.now() - hour,
      endDate: Date.now() + hour,
      ...fields,
    });
  const list = (characterId: string) =>
    run<{ loas: { id: string; status: string }[] }>('guildLeaveOfAbsence:getMyLoAs', {
      characterId,
      perPage: 50,
      sortBy: 'startDate',
      sortOrder: 'desc',
    });
  await expect(ask('lanterns', 'aion0')).rejects.toMatchObject(refused('BAD_REQUEST'));
  // With the start moved to now, the next two calls differ only in their reason, so the refusal of
  // the first can be put down to that text alone.
  const startDate = Date.now();
  await expect(ask('lanterns', 'aion0', { startDate, reason: 'Rain' })).rejects.toMatchObject(
    refused('BAD_REQUEST'),
  );
  await ask('lanterns', 'aion0', { startDate, reason: 'Exams' });
  // The leave just asked for joins one pending and one completed leave that the character already
  // had.
  expect((await list('aion0')).loas.map(({ status }) => status)).toEqual([
    'pending',
    'pending',
    'completed',
  ]);

  // The same default dates that the other guild refused are accepted here without a reason, and
  // the leave is active at once with no approval step.
  await ask('longway', 'wow0');
  const [leave] = (await list('wow0')).loas;
  expect(leave?.status).toBe('active');
  const stats = () => run('guildLeaveOfAbsence:getMyLoAStats', { characterId: 'wow0' });
  expect(await stats()).toEqual({ pending: 0, active: 1 });
  // Only the active count may drop; the leave must not fall back to pending.
  await run('guildLeaveOfAbsence:endEarly', { guildId: 'longway', loaId: leave!.id });
  expect(await stats()).toEqual({ pending: 0, active: 0 });
});

test('following another character moves the whole dashboard', async () => {
  const options = await run<{ characterId: string; guild: object | null }[]>(
    'characters/following:followable',
  );
  expect(options.map(({ characterId }) => characterId)).toEqual(['aion0', 'wow0', 'aionalt']);
  // The third character has no guild, which makes the loop below cover the empty case as well.
  expect(options[2]!.guild).toBeNull();
  // After each switch the shell must name the new character, and both the guild and the metric
  // balance must be missing exactly when that character has no guild.
  for (const { characterId, guild } of options) {
    await run('characters/following:follow', { characterId });
    const shell = await run<Record<string, object>>('playerDashboard:dashboardShell');
    expect(shell.activeCharacter).toMatchObject({ characterId });
    expect(Boolean(shell.guild)).toBe(Boolean(guild));
    const metrics = await run<{ metricBalance: unknown }>('playerDashboard:metricData');
    expect(metrics.metricBalance === null).toBe(guild === null);
  }
  // A character outside the list above is reported as not found, not as forbidden.
  await expect(run('characters/following:follow', { characterId: 'aion1' })).rejects.toMatchObject(
    refused('NOT_FOUND'),
  );
});

test('an officer may what a member may not, and a stranger nothing', async () => {
  const rights = (account: string) =>
    run<{ permissions: string[] }>(
      'memberships:getMyGuildPermissions',
      { guildId: 'lanterns' },
      account,
    );
  expect((await rights('mira')).permissions).toContain('manage_activities');
  expect((await rights('tamsin')).permissions).not.toContain('manage_activities');
  // For somebody outside the guild the call fails, where an ordinary member gets a list that
  // merely lacks the permission.
  await expect(rights('newcomer')).rejects.toMatchObject(refused('NOT_A_MEMBER'));
});

test('attendance is rewarded once, however often it is corrected', async () => {
  const [raid] = world.table(activities).where({ guildId: 'longway', status: 'completed' });
  const record = (characterId: string, status: string) =>
    run('activities:bulkUpdateParticipantStatus', {
      guildId: 'longway',
      activityId: raid!.id,
      characterIds: [characterId],
      status,
    });
  // Adds up the changes instead of counting rows, so the test holds whether a correction writes an
  // offsetting amount or leaves the earlier one alone.
  const points = () =>
    world
      .table(metricChanges)
      .where({ characterId: 'wow5' })
      .reduce((sum, { amount }) => sum + amount, 0);
  // Recording no_show first gives a known starting point, whatever was recorded for this character
  // before.
  await record('wow5', 'no_show');
  const before = points();
  // Three of the four statuses count as having come, but the total may end only 10 above the
  // start, not 20 or 30.
  for (const status of ['attended', 'no_show', 'late', 'attended']) await record('wow5', status);
  expect(points()).toBe(before + 10);
  await expect(record('aion5', 'attended')).rejects.toMatchObject(refused('NOT_FOUND'));
});

test('the history lists past activities, newest first', async () => {
  const { activities: rows, hasMore } = await run<{
    activities: { scheduledAt: number; response?: { status: string } }[];
    hasMore: boolean;
  }>('activities/participation:listHistory', {
    guildId: 'longway',
    characterId: 'wow0',
    now: Date.now(),
  });
  const times = rows.map(({ scheduledAt }) => scheduledAt);
  // Comparing with a sorted copy proves the order. Since the first time is then the latest,
  // checking that one against now covers the rest.
  expect(times).toEqual(times.toSorted((one, other) => other - one));
  expect(times[0]).toBeLessThan(Date.now());
  expect(rows.some(({ response }) => response?.status === 'attended')).toBe(true);
  expect(hasMore).toBe(false);
});

test('a fight is backed up once, listed and taken off again', async () => {
  // The same object is uploaded each time, so the second upload has to find the first backup and
  // return its id.
  const given = fight('new');
  const upload = () =>
    run<{ uploadId: string; replaced: boolean }>('combat/uploads:uploadFight', {
      game: 'aion-2',
      fight: given,
    });
  const { uploadId, replaced } = await upload();
  expect(uploadId).toMatch(/^[a-z0-9]{1,64}$/);
  expect(replaced).toBe(false);
  expect((await upload()).uploadId).toBe(uploadId);
  expect(await run('combat/parses:publishFight', { uploadId })).toEqual({ state: 'listed' });
  expect(world.table(fightBackups).get(uploadId)?.listing?.state).toBe('listed');
  await run('combat/parses:unpublishFight', { uploadId });
  expect(world.table(fightBackups).get(uploadId)?.listing).toBeNull();
  // Another account gets the answer for a missing upload, although the backup exists.
  await expect(run('combat/parses:publishFight', { uploadId }, 'tamsin')).rejects.toMatchObject(
    refused('NOT_FOUND', 'uploadNotFound'),
  );

  // Changes the stored fight by one point of damage while its key stays the same. Uploading the
  // original again then meets a different fight under that key and must be refused instead of
  // overwriting it.
  const { damage } = given.snapshot;
  world.table(fightBackups).update(uploadId, {
    fight: { ...given, snapshot: { ...given.snapshot, damage: damage + 1 } } as typeof given,
  });
  await expect(upload()).rejects.toMatchObject(refused('CONFLICT'));
});

test('a fight with a broken detail or without a boss is told apart', async () => {
  const broken = fight('broken');
  // One negative count deep inside an otherwise complete fight has to be enough for a refusal, and
  // with a different reason than for an object that is no fight at all.
  broken.snapshot.detail!.actors[0]!.skills[0]!.events = -1;
  const upload = (given: object) =>
    run<{ uploadId: string }>('combat/uploads:uploadFight', { game: 'aion-2', fight: given });
  await expect(upload(broken)).rejects.toMatchObject(refused('BAD_REQUEST', 'invalidCombatDetail'));
  await expect(upload({ version: 1 })).rejects.toMatchObject(
    refused('BAD_REQUEST', 'invalidFight'),
  );

  // Keeping and publishing have different conditions: this fight is backed up without trouble, and
  // only listing it requires a boss.
  const { uploadId } = await upload(fight('training', { boss: false, alone: true }));
  await expect(run('combat/parses:publishFight', { uploadId })).rejects.toMatchObject(
    refused('PRECONDITION_FAILED', 'notABoss'),
  );
});

test('a full account gives up its oldest backup, but never a favourite', async () => {
  const table = world.table(fightBackups);
  const sample = table.all()[0]!;
  // Fills the table up to 100 backups. The added copies are favourites with an upload time of 0,
  // older than real ones, so choosing by age alone would remove a favourite and fail the test.
  // Clearing the id keeps the copies from reusing that of the sample.
  while (table.all().length < 100) {
    table.insert({ ...sample, id: undefined, favorite: true, uploadedAt: 0 });
  }
  const upload = (name: string) =>
    run('combat/uploads:uploadFight', { game: 'aion-2', fight: fight(name) });
  const oldest = table
    .where({ favorite: false })
    .toSorted((one, other) => one.uploadedAt - other.uploadedAt)[0]!;
  expect(await upload('one')).toMatchObject({ replaced: true });
  expect(table.get(oldest.id)).toBeUndefined();
  // With every backup a favourite, including the one just uploaded, there is nothing left to give
  // up and the upload is refused.
  for (const { id } of table.where({ favorite: false })) table.update(id, { favorite: true });
  await expect(upload('two')).rejects.toMatchObject(refused('BAD_REQUEST', 'backupFull'));
});

test('the backups of an account are found by each filter, and told apart from those of others', async () => {
  interface Row {
    fightId: string;
    startedAt: number;
    scope: string;
    favorite: boolean;
    targetTemplateId: string;
  }
  // Starts from filters that let everything through and asks for 100 rows, so that a case needs to
  // name only the filter it tests.
  const search = (filters: object, account?: string) =>
    run<{ page: Row[] }>(
      'combat/fights:ownFightHistory',
      {
        search: '',
        favoritesOnly: false,
        sort: 'newest',
        paginationOpts: { cursor: null, numItems: 100 },
        ...filters,
      },
      account,
    ).then(({ page }) => page);

  const all = await search({});
  // Values from a real row in the list make the date and target filters match at least that row.
  const { startedAt, targetTemplateId: target } = all[3]!;
  // Each case pairs a filter with the rule that it should follow, and the unfiltered list supplies
  // the expected rows in order. The start date is inclusive and the end date exclusive, so the row
  // at startedAt passes the first and not the second. The search text has a leading space that
  // must be ignored.
  const cases: [object, (row: Row) => boolean][] = [
    [{ combatScope: 'own' }, (row) => row.scope === 'own'],
    [{ favoritesOnly: true }, (row) => row.favorite],
    [{ targetTemplateId: target }, (row) => row.targetTemplateId === target],
    [{ search: ` ${target}` }, (row) => row.targetTemplateId === target],
    [{ dateFrom: startedAt }, (row) => row.startedAt >= startedAt],
    [{ dateTo: startedAt }, (row) => row.startedAt < startedAt],
    [{ status: 'partial' }, () => false],
  ];
  for (const [filters, passes] of cases) {
    expect(await search(filters)).toEqual(all.filter(passes));
  }
  expect(await search({ sort: 'oldest' })).toEqual(all.toReversed());
  expect(await search({}, 'tamsin')).toEqual([]);
  const { fightId } = all[0]!;
  expect(await run('combat/fights:ownFightDetail', { fightId })).toMatchObject({ fightId });
  // A fight of another account reads as null here, where the publishing call above throws.
  expect(await run('combat/fights:ownFightDetail', { fightId }, 'tamsin')).toBeNull();
});

test('a batch answers for each fight and lists those of a linked character', async () => {
  const broken = fight('broken');
  // The value lies outside the type on purpose, hence the cast, so the fight must fail on its
  // detail.
  broken.snapshot.detail!.truncated = ['nothing' as never];
  const fights = [fight('linked'), fight('stranger', { owner: 'aion3' }), broken];
  const answer = await run<{ fights: object[] }>('combat/uploads:uploadFights', {
    game: 'aion-2',
    fights,
  });
  // Answers come back in the order of the input. The second fight is kept without a refusal yet
  // stays unpublished, and the broken one at the end doesn't undo the two before it.
  expect(answer.fights).toEqual([
    expect.objectContaining({ published: expect.objectContaining({ state: 'listed' }) }),
    expect.objectContaining({ published: null, refusal: null, backup: expect.anything() }),
    expect.objectContaining({ backup: null, refusal: 'invalidCombatDetail' }),
  ]);
});

test('of a character’s readings, the latest of each allowance is kept', async () => {
  const readAt = Date.now();
  const profile = { serverId: 1301, name: 'Miravel', level: 45 };
  // Mixes fresh readings with a very old one. Ticket 4 and the daily missions are new and must be
  // taken over, while the kinah reading from time 1 must lose to the stored one.
  await run('aion2Allowances/board:recordCharacter', {
    profile,
    readings: {
      tickets: [{ id: 4, count: 3, bonus: 0, readAt }],
      kinahToday: { amount: 1, readAt: 1 },
      dailyMissions: { taken: 5, readAt },
    },
  });
  // Reporting the roster adds a character that has no readings yet, and the readings recorded just
  // before must survive it.
  await run('aion2Allowances/board:recordRoster', {
    characters: [profile, { serverId: 1301, name: 'Newborn' }],
  });
  await run('aion2Allowances/board:setHidden', { key: 'nightmare', hidden: true });
  const board = await run<{ characters: object[]; hidden: string[] }>('aion2Allowances/board:mine');
  expect(board.hidden).toEqual(['nightmare']);
  // Tickets are merged by id: number 4 shows the new count of 3, while number 102, which wasn't
  // sent, keeps its 6. The kinah amount is still 640,000 and not 1.
  expect(board.characters[0]).toMatchObject({
    readings: {
      tickets: expect.arrayContaining([
        expect.objectContaining({ id: 4, count: 3 }),
        expect.objectContaining({ id: 102, count: 6 }),
      ]),
      dailyMissions: { taken: 5 },
      kinahToday: { amount: 640_000 },
    },
  });
  expect(board.characters.at(-1)).toMatchObject({ profile: { name: 'Newborn' }, readings: {} });
});

test('two reports of one kill are one kill, and the newer sighting of a boss counts', async () => {
  const boss = { serverId: 1301, bossCode: 2400017 };
  const kill = (killedAgoMs: number) =>
    run('aion2FieldBosses/kills:reportKill', { ...boss, killedAgoMs });
  // The two reports put the kill 40 seconds apart, which is close enough to count as the same
  // kill.
  expect(await kill(60_000)).toEqual({ accepted: true });
  expect(await kill(20_000)).toEqual({ accepted: false });
  const reading = (seenAgoMs: number) =>
    run('aion2FieldBosses/respawns:reportMapReading', {
      serverId: boss.serverId,
      bosses: [{ bossCode: boss.bossCode, up: false, respawnAt: 5_000_000 }],
      seenAgoMs,
    });
  // This reading was made ten minutes ago, before the reported kill, so it is outdated. The next
  // one is made now and replaces what the kill said.
  expect(await reading(600_000)).toEqual({ accepted: 0 });
  expect(await reading(0)).toEqual({ accepted: 1 });
  // A report that comes late tells nothing new.
  expect(await kill(900_000)).toEqual({ accepted: false });
  // The respawn time from the map reading must still be there after the late kill report.
  expect(world.table(bossSightings).find(boss)).toMatchObject({ respawnAt: 5_000_000 });
});

test('a PvP session is shared with the guild of its character, once', async () => {
  const session = {
    id: '0f8fad5b-d9cb-469f-a165-70867728950e',
    character: { name: 'Miravel', serverId: 1301 },
    mapId: 60,
    startedAt: 1,
    endedAt: 3,
    lastObservedAt: 3,
    partial: false,
    endReason: 'left-map',
    sent: 5,
    incoming: 4,
    healing: 0,
    deaths: 1,
  };
  const share = (characterId: string) =>
    run<{ id: string }>('aion2Pvp/sessions:share', { characterId, session });
  const { id } = await share('aion0');
  // Sharing again with the same session id returns the existing entry, so a repeated call is
  // harmless.
  expect((await share('aion0')).id).toBe(id);
  // The session names Miravel, so offering it for a different character is refused.
  await expect(share('wow0')).rejects.toMatchObject(refused('CONFLICT'));
  await run('aion2Pvp/sessions:revoke', { sessionId: id });
  await expect(run('aion2Pvp/sessions:revoke', { sessionId: id })).rejects.toMatchObject(
    refused('NOT_FOUND'),
  );
});

test('the cards beside the activities have something to show', async () => {
  // These calls run side by side, which works because none of them relies on the result of
  // another.
  const [attendance, rolls, wishes, leaves, alerts, verified] = await Promise.all([
    run('playerDashboard:attendanceAt', { calendarTimezone: 'Europe/Berlin', now: Date.now() }),
    run('lootRolls:getPendingRolls', { guildId: 'lanterns', page: 1, limit: 3 }),
    run('wishlists:getMyWishlist', {
      characterId: 'aion0',
      page: 1,
      limit: 1,
      includePending: true,
    }),
    run('guildLeaveOfAbsence:getMyLoAStats', { characterId: 'aion0' }),
    run('raidAlerts/alerts:status', { guildId: 'lanterns' }),
    run('combat/verification:attestVantorCharacter', { name: 'Miravel', serverId: 1301 }),
  ]);
  expect(attendance).toMatchObject({ attendance: { attendanceTargetPercentage: 75 } });
  expect(rolls).toMatchObject({ data: [{ itemName: 'Ring of Borrowed Hours' }, {}] });
  // The page holds one wish because of the limit, while the total still counts both.
  expect(wishes).toMatchObject({ data: [{}], pendingApprovals: [{}], pagination: { total: 2 } });
  expect(leaves).toEqual({ pending: 1, active: 0 });
  expect(alerts).toMatchObject({ on: true, lastAlert: null });
  expect(verified).toEqual({ verified: true });
});
