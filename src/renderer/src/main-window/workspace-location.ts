import { CHARACTER_PAGES } from '../player/character-pages';
import {
  FIRST_SECTIONS,
  isSectioned,
  PLACE_SECTIONS,
  type Place,
  type SectionChoice,
  type SectionedPlace,
  type Sections,
  type WorkspaceLocation,
  type WorkspacePage,
} from './places';

type Params = Readonly<Record<string, string>>;
type Route = (params: Params, search: URLSearchParams) => WorkspaceLocation;

/** The value when the place has such a section, else the place's first one. */
export function section<Name extends SectionedPlace>(place: Name, value?: string): Sections[Name] {
  const known = PLACE_SECTIONS[place].find((option) => option.value === value);
  return (known?.value ?? FIRST_SECTIONS[place]) as Sections[Name];
}

function at(place: Place, sections: SectionChoice = {}, page: WorkspacePage | null = null) {
  return { place, sections, page };
}

function sectionOf(place: SectionedPlace): Route {
  return (params) => at(place, { [place]: section(place, params.section) });
}

/** Every path of the workspace; a segment that begins with "$" stands for a value. */
export const routeTree: Readonly<Record<string, Route>> = {
  '/': () => at('home'),
  '/today': () => at('today'),
  '/combat': () => at('combat'),
  '/market': () => at('market'),
  '/notifications': () => at('notifications'),
  '/overlay': () => at('overlay'),
  '/account/$section': sectionOf('account'),
  '/guild/$section': sectionOf('guild'),
  '/account/addon/raid-report/$reportId': ({ reportId = '' }) =>
    at('account', { account: 'addon' }, { kind: 'raid-report', reportId }),
  '/activities/$section': sectionOf('activities'),
  '/activities/time-off/request': () =>
    at('activities', { activities: 'time-off' }, { kind: 'leave-request' }),
  '/loot/$section': sectionOf('loot'),
  '/character/$section': sectionOf('character'),
  '/character/pages/$page': (params, search) => {
    const page = CHARACTER_PAGES.find((known) => known === params.page);
    const metricId = search.get('metricId');
    return at(
      'character',
      { character: 'overview' },
      page ? { kind: 'character', page, ...(metricId !== null && { metricId }) } : null,
    );
  },
  '/armory': (_params, search) => {
    const name = search.get('name');
    const serverId = Number.parseFloat(search.get('serverId') ?? '');
    const page: WorkspacePage = { kind: 'armory' };
    if (name !== null) {
      page.character = { name, serverId: Number.isFinite(serverId) ? serverId : null };
    }
    return search.get('from') === 'character'
      ? at('character', { character: 'details' }, page)
      : at('home', {}, page);
  },
};

const ROUTES = Object.entries(routeTree).map(([path, locate]) => ({
  pattern: new RegExp(`^${path.replaceAll(/\$(\w+)/g, '(?<$1>[^/]+)')}$`),
  locate,
}));

/** Where an address leads; an unknown one leads home. */
export function workspaceLocation(address: string): WorkspaceLocation {
  const { pathname, searchParams } = new URL(address, 'workspace://brevane');
  for (const { pattern, locate } of ROUTES) {
    const match = pattern.exec(pathname);
    if (!match) continue;
    const values = Object.entries(match.groups ?? {});
    const params = values.map(([name, value]) => [name, decodeURIComponent(value)]);
    return locate(Object.fromEntries(params), searchParams);
  }
  return at('home');
}

export function placeAddress(place: Place, sections: SectionChoice): string {
  if (place === 'home') return '/';
  return isSectioned(place) ? `/${place}/${section(place, sections[place])}` : `/${place}`;
}

export function pageAddress(page: WorkspacePage, from: Place): string {
  const search = new URLSearchParams();
  switch (page.kind) {
    case 'leave-request':
      return '/activities/time-off/request';
    case 'raid-report':
      return `/account/addon/raid-report/${encodeURIComponent(page.reportId)}`;
    case 'character':
      if (page.metricId !== undefined) search.set('metricId', page.metricId);
      return `/character/pages/${page.page}?${search}`;
    case 'armory': {
      const { name, serverId = null } = page.character ?? {};
      search.set('from', from === 'character' ? 'character' : 'home');
      if (name !== undefined) search.set('name', name);
      if (serverId !== null) search.set('serverId', `${serverId}`);
      return `/armory?${search}`;
    }
  }
}
