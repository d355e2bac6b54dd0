import { expect, test, vi } from 'vitest';
import type { AddonIntent } from '@/shared/addon/addon-intents';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { reservations } from '../../backend/functions/addon';
import { inGameAdmission } from '../../backend/functions/admission';
import type { MemberDetails, MemberProfile } from '../../backend/functions/guild-panel';
import { backendClient } from '../../backend/page-clients';
import { type AddonPanelSource, detailedProfile, guildPanel } from './addon-guild-panel';
import { currentMemberDetails, memberDetailsCache, memberDetailsDue } from './addon-member-details';
import { applyIntent } from './apply-addon-intents';
import { isLocked, raidsAround, timeStep } from './reservation-raids';
import { savedLocations } from './use-location-upload';
import { rosterPublishSummary } from './use-roster-publish';

const HOUR = 3_600_000;

test('the details of a member complete what the roster says', () => {
  const profile: MemberProfile = {
    fetchedAt: 5999,
    itemLevel: null,
    talents: [{ name: 'Frost', points: 3 }],
    gear: [{ slot: 'HEAD', itemId: 1, enchantId: null, bonusIds: [] }],
    professions: [
      { name: 'Alchemy', skill: 1, max: 300, primary: true, recipeCount: 1, recipes: ['Old'] },
    ],
  };
  const row: MemberDetails = {
    name: 'ZOË',
    characterId: null,
    characterClass: null,
    avatarUrl: null,
    gear: null,
    recipes: [{ profession: 'ALCHEMY', names: ['New'] }],
    talentPicks: [
      { tree: 'Frost', name: 'Chill', rank: 3, spellId: null },
      { tree: 'Fire', name: 'Burn', rank: 1, spellId: null },
    ],
  };
  const details = memberDetailsCache('s', 1, 0, [row]);
  expect(detailedProfile('zoe\u0308', profile, details)).toMatchObject({
    profileAt: 5,
    talents: [{ picks: [{ name: 'Chill' }] }],
    gear: [{ itemId: 1 }],
    professions: [{ recipes: ['New'] }],
  });
  expect(detailedProfile('Zoë', profile, null)).toMatchObject({
    talents: [{ picks: [] }],
    professions: [{ recipes: ['Old'] }],
  });
});

test('the game gets whole seconds, and only what the guild has', () => {
  const source = {
    guildName: 'Guild',
    battleNetLinked: false,
    viewer: { characterName: 'Zoë', canCreateActivities: false },
    lfgChannel: null,
    members: [{ name: 'Pip', linked: true, isMain: true }],
    events: [{ id: 'e', name: 'Raid', startsAt: 1999 }],
    announcements: [],
    offers: [],
    craftingRequests: [],
    lfgActivities: [{ id: 'cave', name: 'The Cave' }],
    lfgGroups: [
      {
        title: ' ',
        activityId: 'cave',
        startTime: 2000,
        createdAt: 1000,
        host: 'Mira',
        members: [{ name: 'Pip', roleType: 'tank' }],
        roleComposition: { tank: 1 },
      },
    ],
    rankings: null,
  } as unknown as AddonPanelSource;
  const payload = guildPanel(source, null, 7999, { guildId: 'g', characterId: 'c' });
  expect(payload).toMatchObject({
    generatedAt: 7,
    guild: { id: 'g', inGameName: 'Guild', lfgPostsToDiscord: false, lfgChannelName: null },
    viewer: { characterId: 'c', canCreateActivities: false },
    events: [{ startsAt: 1 }],
    lfgGroups: [
      {
        title: 'The Cave',
        startsAt: 2,
        host: 'Mira',
        members: [{ name: 'Pip' }],
        roles: [{ key: 'tank', count: 1 }],
      },
    ],
  });
  expect(payload.members[0]).not.toHaveProperty('profile');
  expect(payload).not.toHaveProperty('taxBalance');
});

test('member details are read for a new revision, and at most every six hours', async () => {
  expect(memberDetailsDue(null, null, 0)).toBe(false);
  const query = vi.spyOn(backendClient, 'query').mockRejectedValueOnce(new Error('offline'));
  const read = (revision: number, now: number) =>
    currentMemberDetails('g', 'c', 's', revision, now);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect((await read(1, 0))?.byName.size).toBe(0);
  const page = { page: [{ name: 'Pip' }], isDone: false, continueCursor: 'next' };
  query.mockResolvedValue(page);
  await read(1, 6 * HOUR - 1);
  expect(query).toHaveBeenCalledTimes(1);
  expect((await read(1, 6 * HOUR))?.byName.size).toBe(1);
  expect(query).toHaveBeenCalledTimes(21);
  await read(1, 99 * HOUR);
  expect(query).toHaveBeenCalledTimes(21);
});

const scope = { accountId: 'a', guildId: 'g', characterId: 'c', characterName: 'Zoë' };
const hex = (text: string) => Buffer.from(text).toString('hex');

async function applied(intent: object, answer: unknown = null) {
  const mutation = vi.spyOn(backendClient, 'mutation').mockResolvedValue(answer);
  const message = await applyIntent({ id: '1', at: 0, ...intent } as AddonIntent, scope);
  return { message, args: mutation.mock.lastCall![1] };
}

test('a request from the game carries what the player gave, and no more', async () => {
  const craft = { kind: 'craftingRequest', itemName: 'Bag', quantity: 1, notes: null };
  expect((await applied({ ...craft, itemId: null, profession: null })).args).toEqual({
    guildId: 'g',
    characterId: 'c',
    itemName: 'Bag',
    quantity: 1,
  });
  expect((await applied({ ...craft, itemId: 7, profession: 'Tailoring' })).args).toMatchObject({
    itemId: '7',
    requiredProfession: 'Tailoring',
  });
  const group = { kind: 'lfgCreate', activityId: 'x', note: null, maxSize: null, startTime: 5 };
  expect(await applied({ ...group, roleComposition: null }, { needsDiscordChannel: true })).toEqual(
    {
      message: expect.stringContaining('Not on Discord'),
      args: {
        guildId: 'g',
        characterId: 'c',
        requestId: 'addon-1',
        activityId: 'x',
        startTime: 5000,
      },
    },
  );
  // Nothing that could be read, but no refusal.
  expect((await applied({ ...group, roleComposition: null })).message).toBe('Group posted.');
});

test('what belongs to somebody else never reaches the backend', async () => {
  const code = ['BVM1', hex('Pip'), hex('R'), 7, 1, hex('item:7'), hex('Bag')].join(':');
  const offer = { kind: 'marketOffer', code, offer: 'gift', price: null, note: '' };
  await expect(applied(offer)).rejects.toThrow('This item was copied by Pip.');
  const event = { kind: 'calendarImport', guildId: 'g', characterId: 'other' };
  await expect(applied(event)).rejects.toThrow('Pick this event again');
});

test('what an answer leaves out is no reason to give up on it', () => {
  const guild = { id: 'g', name: 'Guild' };
  expect(inGameAdmission.check.read({ status: 'follow', guild })).toMatchObject({
    character: { id: null, name: '' },
    roleNames: [],
  });
  const exported = reservations.export.read({
    raidId: 'r',
    revision: 1,
    reserves: [{ name: 'Pip' }],
  });
  expect(exported).toEqual({
    raidId: 'r',
    revision: 1,
    reserves: [{ name: 'Pip', characterName: '', itemIds: [] }],
    hardReserves: [],
  });
});

test('the raids around now are those of half a day back and one ahead', () => {
  const step = timeStep(Date.UTC(2027, 0, 1, 12, 4, 59));
  expect(new Date(step).getUTCMinutes()).toBe(0);
  const raid = (scheduledAt: number | null, status = 'scheduled') => ({
    id: `${scheduledAt}`,
    name: '',
    status,
    scheduledAt,
  });
  const all = [step - 12 * HOUR - 1, step - 12 * HOUR, step + 24 * HOUR, step + 24 * HOUR + 1];
  const found = raidsAround(
    [...all.map((at) => raid(at)), raid(null), raid(step, 'cancelled')],
    step,
  );
  expect(found.map(({ scheduledAt }) => scheduledAt)).toEqual(all.slice(1, 3));
  const session = { id: '', title: '', status: 'locked', revision: 1 };
  expect(isLocked(session)).toBe(true);
  expect(isLocked({ ...session, revision: 0 })).toBe(false);
  expect(isLocked({ ...session, status: 'open' })).toBe(false);
});

test('locations are taken as the addon heard them', () => {
  const spot = { at: 5, map: 1411, x: 0, y: 1 };
  const locations = {
    a: { name: 'Pip', ...spot },
    b: { name: 'Dorn', at: 6, stopped: true, map: 0 },
    c: { name: ' ', ...spot },
    d: { name: 'n'.repeat(65), ...spot },
    e: { name: 'Far', ...spot, x: 1.5 },
    f: 'noise',
  };
  const snapshot = (db: object) => ({ db }) as unknown as AddonSavedSnapshot;
  expect(savedLocations(snapshot({ locations }))).toEqual([
    { name: 'Pip', heardAt: 5, spot: { uiMapId: 1411, x: 0, y: 1 } },
    { name: 'Dorn', heardAt: 6, spot: null },
  ]);
  const many = Array.from({ length: 600 }, () => locations.a);
  expect(savedLocations(snapshot({ locations: many }))).toHaveLength(500);
  expect(savedLocations(null)).toEqual([]);
});

test('a published roster is summed up in one sentence', () => {
  expect(rosterPublishSummary('automatic', '7:05 PM', 1, 1, 0)).toEqual({
    message: 'Published automatically at 7:05 PM: 1 character on the guild roster, all linked.',
  });
  expect(rosterPublishSummary('manual', '7:05 PM', 3, 2, 1).message).toBe(
    'Published at 7:05 PM: 3 characters on the guild roster, 2 linked and 1 Not linked.',
  );
});
