/*
 * Plays through guild features against a world started anew for each test. The tests call
 * functions by path as a chosen account, then check the answers, the refusal codes and the tables
 * behind them. Some also change a row directly, to bring a deadline forward for example, and wait
 * for the world to react. They depend on the ids, roles and times of the data the world starts
 * with.
 */
import type { Value } from 'convex/values';
import { beforeEach, expect, test, vi } from 'vitest';
import { startWorld, type World } from '../start-world';
import { activities } from '../world/activities';
import { recruitment } from '../world/applications';
import { memberships } from '../world/guilds';
import { lfgGroups } from '../world/lfg';
import { lootEntries, lootSessions, metricChanges } from '../world/loot';
import { MINUTE } from '../world/time';

let local: World;
let world: World['world'];

beforeEach(async () => {
  local = await startWorld();
  world = local.world;
  // Vitest calls a function returned from beforeEach after the test, so each world is stopped
  // before the next one starts.
  return local.stop;
});

/**
 * Acts as mira unless told otherwise. The Answer type is only a cast, so a wrong shape shows up in
 * the expectations and not here.
 */
function run<Answer = Value>(path: string, args: object, account = 'mira') {
  return world.run(path, args as Record<string, Value>, account) as Promise<Answer>;
}

/**
 * Matches a rejection by the code in its data and ignores the rest, so a reworded message doesn't
 * break a test.
 */
const refused = (code: string) => ({ data: expect.objectContaining({ code }) });
const MIRA = { guildId: 'lanterns', characterId: 'aion0' };
const TAMSIN = { guildId: 'lanterns', characterId: 'aion14' };

/**
 * Covers just a part of what getDetail answers, namely the auction fields of interest here.
 */
interface Detail {
  record: {
    isHighBidder: boolean;
    canUpdateBid: boolean;
    publicValue: number | null;
    minimumBids: { tierId: string; amount: number }[];
    participants: { valuesHidden: boolean }[];
    myParticipation: { bidId: string; status: string } | null;
    lifecycle: string;
  };
}

test('a bid outbids another, for everybody to see', async () => {
  const auctionId = 'lanterns-loot3';
  const see = async (who: typeof MIRA, account: string) => {
    const args = { ...who, kind: 'auction', id: auctionId };
    return (await run<Detail>('nativeLoot:getDetail', args, account)).record;
  };
  // Asks for the minimum right before bidding, so the amount follows from the bids made so far.
  // With more at -1 the bid falls one short: a minimum of 50 gives 49. The amount is returned for
  // later comparison.
  const bid = async (who: typeof MIRA, account: string, more = 0) => {
    const { minimumBids } = await see(who, account);
    const { tierId: priorityTierId, amount } = minimumBids[0]!;
    const args = { ...who, auctionId, priorityTierId, bidAmount: amount + more };
    await run('auctions:placeBid', args, account);
    return amount + more;
  };
  await bid(MIRA, 'mira');
  expect(await see(MIRA, 'mira')).toMatchObject({ isHighBidder: true, canUpdateBid: false });
  // Mira already leads, so a further bid of her own is a conflict even though it meets the minimum
  // she is shown.
  await expect(bid(MIRA, 'mira')).rejects.toMatchObject(refused('CONFLICT'));
  await expect(bid(TAMSIN, 'tamsin', -1)).rejects.toMatchObject(refused('BAD_REQUEST'));
  const best = await bid(TAMSIN, 'tamsin');
  // Read again as Mira, after Tamsin's bid: she has lost the lead, may bid again, and sees the
  // amount that beat her.
  const outbid = await see(MIRA, 'mira');
  expect(outbid).toMatchObject({ isHighBidder: false, canUpdateBid: true, publicValue: best });

  const { bidId } = outbid.myParticipation!;
  // Somebody else's bid is reported as not found, not as forbidden. Mira's own withdrawal
  // afterwards proves that the id was right and the bid still there.
  await expect(
    run('auctions:withdrawAuctionBid', { ...TAMSIN, auctionId, bidId }, 'tamsin'),
  ).rejects.toMatchObject(refused('NOT_FOUND'));
  await run('auctions:withdrawAuctionBid', { ...MIRA, auctionId, bidId });
  expect((await see(MIRA, 'mira')).myParticipation).toBeNull();
});

test('an auction ends by itself, and the winner pays', async () => {
  const id = 'lanterns-loot3';
  // Nothing is called to end the auction; only its closing time moves to now. The outcome has to
  // change by itself within three seconds, which is why the check is polled.
  world.table(lootSessions).update(id, { closesAt: Date.now() });
  await vi.waitFor(
    () => expect(world.table(lootSessions).get(id)?.outcome).toBe('awaiting_distribution'),
    3000,
  );
  // Exactly one entry may be marked as won, and its value must be the highest of the session.
  const [winner, ...others] = world.table(lootEntries).where({ sessionId: id, won: true });
  expect(others).toEqual([]);
  const values = world.table(lootEntries).where({ sessionId: id });
  expect(winner!.value).toBe(Math.max(...values.map(({ value }) => value)));
  const { characterId, value } = winner!;
  // The winner's payment is a negative change: a winning value of 55 must appear as -55 with the
  // item as its reason.
  const price = { characterId, amount: -value, reason: 'Ashen Veil Hood' };
  expect(world.table(metricChanges).find(price)).toBeDefined();
});

test('an activity ends by itself, and whoever signed up has been there', async () => {
  // Finds the activity by its start, within half an hour of now either way, because start times
  // move with the clock and can't be written down here.
  const running = world.table(activities).find(({ guildId, scheduledAt }) => {
    return guildId === 'lanterns' && Math.abs(Date.now() - scheduledAt) < 30 * MINUTE;
  })!;
  // Shortening the duration puts the end in the past: a start ten minutes ago now means an end
  // nine minutes ago.
  world.table(activities).update(running.id, { durationMinutes: 1 });
  // The history is asked for again until the activity comes first with the response attended; a
  // failed expectation inside only leads to another try until three seconds are over.
  await vi.waitFor(async () => {
    const past = await run<{ activities: { id: string; response: { status: string } }[] }>(
      'activities/participation:listHistory',
      { ...MIRA, now: Date.now() },
    );
    const [latest] = past.activities;
    expect(latest).toMatchObject({ id: running.id, response: { status: 'attended' } });
  }, 3000);
});

test('a roll counts once', async () => {
  const args = { ...MIRA, sessionId: 'lanterns-loot0', priorityTierId: 'lanterns-main' };
  const roll = () => run('nativeLoot:submitRollOnce', args);
  // The value is left open, since only the shape of the answer matters here. The second roll with
  // the same arguments must then be refused.
  expect(await roll()).toEqual({
    rollValue: expect.any(Number),
    priorityTier: { name: 'Main spec' },
  });
  await expect(roll()).rejects.toMatchObject(refused('CONFLICT'));
  world.table(lootSessions).update('lanterns-loot2', { entryFee: 100_000 });
  await expect(
    run('nativeLoot:submitRollOnce', { ...args, sessionId: 'lanterns-loot2' }),
  ).rejects.toMatchObject(refused('PRECONDITION_FAILED'));
  world.table(lootSessions).update('lanterns-loot2', { closesAt: Date.now() - MINUTE });
  await expect(
    run('nativeLoot:submitRollOnce', { ...args, sessionId: 'lanterns-loot2' }),
  ).rejects.toMatchObject(refused('PRECONDITION_FAILED'));
});

test('an application is decided once, by officers', async () => {
  const application = { guildId: 'lanterns', applicationId: 'lanterns-application0' };
  const review = (account: string, action = 'approve') =>
    run('applications:reviewApplication', { ...application, action }, account);
  await expect(review('tamsin')).rejects.toMatchObject(refused('FORBIDDEN'));
  // Counted before any decision, so that the last count shows what the approval added.
  const before = world.table(memberships).where({ guildId: 'lanterns' }).length;
  await review('mira', 'waitlist');
  const details = await run('applications:applicationDetails', application);
  expect(details).toMatchObject({ status: 'waitlisted', waitlistRank: 5 });
  // Moving up from the waitlist is the final decision. A rejection after it is a conflict, and the
  // guild has gained exactly one membership, so 30 before would mean 31 now.
  await run('applications:promoteWaitlistedApplication', { ...application, notes: 'Welcome' });
  await expect(review('mira', 'reject')).rejects.toMatchObject(refused('CONFLICT'));
  expect(world.table(memberships).where({ guildId: 'lanterns' })).toHaveLength(before + 1);

  await run('applications:hardDeleteApplication', application);
  await expect(run('applications:applicationDetails', application)).rejects.toMatchObject(
    refused('NOT_FOUND'),
  );
  await expect(
    run(
      'guilds:setRecruitmentEnabled',
      { guildId: 'lanterns', recruitmentEnabled: false },
      'tamsin',
    ),
  ).rejects.toMatchObject(refused('FORBIDDEN'));
  // The refusal alone wouldn't prove that nothing was written, so the setting is read from the
  // table as well.
  expect(world.table(recruitment).get('lanterns')?.enabled).toBe(true);
});

test('a repeated request changes nothing on the board of groups', async () => {
  const guildId = 'longway';
  const create = () =>
    run('gameAddon/lfg:createGroup', {
      guildId,
      characterId: 'wow0',
      requestId: 'vantor-1',
      activityId: 'questing',
      maxSize: 3,
    });
  const groups = () => world.table(lfgGroups).where({ hostCharacterId: 'wow0' });
  // The left call finishes before the right one starts, and both carry the same request id. Equal
  // answers and a single group show that the second call only repeated the first answer.
  expect(await create()).toEqual(await create());
  const [group, ...others] = groups();
  expect(others).toEqual([]);

  const groupId = group!.id;
  const join = (requestId: string) =>
    run(
      'gameAddon/lfg:joinGroup',
      { guildId, groupId, characterId: 'wow14', roleType: 'flex', requestId },
      'tamsin',
    );
  await join('vantor-2');
  await join('vantor-2');
  // A new request id means the join really runs again. The group has three seats and two are
  // taken, so the conflict comes from being seated already and not from a full group.
  await expect(join('vantor-3')).rejects.toMatchObject(refused('CONFLICT'));
  expect(world.table(lfgGroups).get(groupId)?.members).toHaveLength(2);
  // Both accounts close with the same request id. Tamsin's refused attempt must not use it up for
  // Mira, whose call has to remove the group.
  const call = { guildId, groupId, requestId: 'vantor-4' };
  await expect(run('gameAddon/lfg:closeGroup', call, 'tamsin')).rejects.toMatchObject(
    refused('FORBIDDEN'),
  );
  await run('gameAddon/lfg:closeGroup', call);
  expect(groups()).toEqual([]);
});
