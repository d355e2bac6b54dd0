import { expect, test, vi } from 'vitest';
import type { VantorBridge } from '@/bridge/api';
import {
  type ArmoryMatch,
  linkArmoryProfile,
  searchArmory,
  searchRequest,
} from './armory-link-requests';

const guideArmory = vi.fn();
vi.stubGlobal('window', { bvVantor: { guideArmory } as unknown as VantorBridge });

const suggestion = { name: 'Miravel', serverId: 1301 };

test.each([
  ['Miravel', 'global', suggestion, { region: 'eu', serverId: 1301 }],
  ['Miravel', 'eu', suggestion, { region: 'eu', serverId: 1301 }],
  ['Miravel', 'kr', suggestion, { region: 'kr' }],
  ['miravel', 'global', suggestion, { region: 'global' }],
  ['Miravel', 'global', { name: 'Miravel', serverId: 7 }, { region: 'global' }],
  ['Miravel', 'global', null, { region: 'global' }],
] as const)(
  '%s in %s, after a suggestion of %o, is searched for in %o',
  (name, region, offered, place) => {
    expect(searchRequest(name, region, offered)).toEqual({ action: 'search', name, ...place });
  },
);

test('one match that is no character fails the search', async () => {
  const match: ArmoryMatch = {
    characterId: 'a',
    name: 'Miravel',
    region: 'eu',
    serverId: 1301,
    serverName: 'Siel',
    classId: null,
  };
  guideArmory.mockResolvedValueOnce({ status: 'ok', characters: [match] });
  await expect(searchArmory('Miravel', 'eu', null)).resolves.toEqual([match]);
  const characters = [match, { ...match, region: 'global' }];
  guideArmory.mockResolvedValueOnce({ status: 'ok', characters });
  await expect(searchArmory('Miravel', 'eu', null)).rejects.toThrow('Armory search is unavailable');
});

test('a link that was refused is no success', async () => {
  guideArmory.mockResolvedValueOnce({ characterId: 'new' });
  await expect(linkArmoryProfile('key')).resolves.toBe('new');
  expect(guideArmory).toHaveBeenLastCalledWith({ action: 'link', key: 'key' });
  guideArmory.mockResolvedValueOnce({ status: 'taken' });
  await expect(linkArmoryProfile('key', 'mine')).rejects.toThrow('Could not link character.');
  guideArmory.mockRejectedValueOnce(new Error('TypeError: fetch failed'));
  await expect(linkArmoryProfile('key')).rejects.toThrow(
    'Could not link character. Try again in a moment.',
  );
});
