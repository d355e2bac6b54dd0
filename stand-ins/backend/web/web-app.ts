/*
 * Joins the sign-in, guide and application routes into one table keyed by method and path, and
 * answers calls from it. A call that no route takes may still get a fixed text or a sample page if
 * it is a GET. Null tells the caller to try elsewhere, so it must not be used for a page that
 * exists but refuses.
 */
import type { Call, Reply } from '../server/http';
import type { Tokens } from '../server/tokens';
import type { Store } from '../world/store';
import { applicationRoutes } from './applications';
import { guideRoutes } from './guides';
import { escaped, page } from './page';
import { signInRoutes } from './sign-in';

/** What answers a method and path. */
export type Routes = Record<string, (call: Call) => Reply | Promise<Reply>>;

const TEXTS: Record<string, [title: string, text: string]> = {
  '/': ['Brevane', 'This is the local world. The app that runs beside it talks to nobody else.'],
  '/terms': ['Terms', 'Sample terms of the local world: enjoy yourself.'],
  '/privacy': ['Privacy', 'Sample notice of the local world: nothing leaves this machine.'],
  '/characters': ['Your characters', 'The local world keeps no page for them.'],
  '/onboarding/create-guild': ['Set up a guild', 'The local world founds no new guilds.'],
  '/desktop': ['Download Brevane', 'The local world offers no downloads.'],
};

/**
 * Drops the first part of the path and makes words of the rest: /tools/raid-planner becomes "Raid
 * planner". If nothing is left, the name of the app is used.
 */
function title(path: string) {
  const words = path.split('/').filter(Boolean).slice(1).join(' ').replaceAll('-', ' ');
  return words.replace(/^./, (letter) => letter.toUpperCase()) || 'Brevane';
}

/** The web app: sign-in, sessions, guides and a few pages. Null when it has no such page. */
export function createWebApp(options: { store: Store; tokens: Tokens; clock: () => number }) {
  // With equal keys the later entry would win, so each method and path should appear in one group
  // only.
  const routes: Routes = {
    ...signInRoutes(options),
    ...guideRoutes(options),
    ...applicationRoutes(options),
    'POST /batch/': () => ({ body: { status: 1 } }),
  };

  return async (call: Call): Promise<Reply | null> => {
    const { pathname } = call.url;
    // The key must match exactly, without patterns; the query string is no part of pathname.
    const route = routes[`${call.method} ${pathname}`];
    if (route) return route(call);
    // Texts and sample pages are only for reading, so other methods stop here once no route has
    // matched.
    if (call.method !== 'GET') return null;
    const text = TEXTS[pathname];
    if (text) return page(text[0], `<p>${escaped(text[1])}</p>`);
    // Tool pages and outside links stand in for pages that the local world doesn't have.
    if (/^\/(tools|links)\/[\w/-]+$/.test(pathname)) {
      return page(title(pathname), '<p>A sample page of the local world.</p>');
    }
    return null;
  };
}
