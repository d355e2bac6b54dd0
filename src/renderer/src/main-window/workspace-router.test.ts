import { expect, test } from 'vitest';
import type { WorkspaceLocation, WorkspacePage } from './places';
import { workspaceLocation } from './workspace-location';
import {
  createWorkspaceRouter,
  openWorkspacePage,
  openWorkspacePlace,
  rememberedSections,
  rememberSections,
} from './workspace-router';

test.each<[string, WorkspaceLocation]>([
  ['/nowhere', { place: 'home', sections: {}, page: null }],
  ['/guild/map', { place: 'guild', sections: { guild: 'map' }, page: null }],
  ['/guild/dungeon', { place: 'guild', sections: { guild: 'roster' }, page: null }],
  [
    '/character/pages/diary',
    { place: 'character', sections: { character: 'overview' }, page: null },
  ],
  [
    '/armory?from=character&name=Éloïse',
    {
      place: 'character',
      sections: { character: 'details' },
      page: { kind: 'armory', character: { name: 'Éloïse', serverId: null } },
    },
  ],
  ['/armory?from=guild&serverId=7', { place: 'home', sections: {}, page: { kind: 'armory' } }],
])('%s is an address', (address, location) => {
  expect(workspaceLocation(address)).toEqual(location);
});

test.each<WorkspacePage>([
  { kind: 'leave-request' },
  { kind: 'raid-report', reportId: 'a/b?c=ü' },
  { kind: 'character', page: 'rewards', metricId: 'd&k p' },
  { kind: 'character', page: 'wishlist' },
  { kind: 'armory', character: { name: '月見里 & Pip', serverId: 1301 } },
])('a page is found again at its address: %j', (page) => {
  const router = createWorkspaceRouter();
  openWorkspacePage(router, page, 'home');
  expect(router.location().page).toEqual(page);
});

test('back and forward lead through places, sections and pages', () => {
  const router = createWorkspaceRouter();
  const shown = () => {
    const { place, sections, page } = router.location();
    return [place, ...Object.values(sections), ...(page ? [page.kind] : [])].join(' ');
  };
  router.back();
  expect(shown()).toBe('home');

  openWorkspacePlace(router, 'activities', { activities: 'time-off' });
  openWorkspacePage(router, { kind: 'leave-request' }, 'activities');
  openWorkspacePlace(router, 'today', {});
  openWorkspacePlace(router, 'today', {});
  router.back();
  expect(shown()).toBe('activities time-off leave-request');
  router.back();
  expect(shown()).toBe('activities time-off');
  router.forward();
  openWorkspacePlace(router, 'overlay', {});
  router.forward();
  expect(shown()).toBe('overlay');
  router.back();
  expect(shown()).toBe('activities time-off leave-request');
});

test('a place is left and found again with its section', () => {
  const router = createWorkspaceRouter();
  rememberSections(router, { ...rememberedSections(router), guild: 'map' });
  openWorkspacePlace(router, 'loot', { loot: 'history' });
  expect(rememberedSections(router)).toMatchObject({ guild: 'map', loot: 'history' });
});
