/*
 * Keeps one cookie jar per partition and uses it for two kinds of traffic. Requests made with
 * fetch take their cookies from the jar and follow redirects by hand, so that each hop can read
 * and fill it. Pages are tied to the jar by follow, which feeds it from their network events and
 * passes its changes on to the browser. The exported getters hand out sessions only after
 * needReady has been called.
 */
import { join } from 'node:path';
import type Electron from 'electron';
import { getPath } from '../app/app-paths';
import { needReady } from '../app/ready';
import type { Chromium } from '../browser/chromium';
import type { DevTools } from '../browser/devtools-pipe';
import { CookieJar, type StoredCookie } from './cookie-jar';

type RealSession = Pick<
  Electron.Session,
  'clearStorageData' | 'fetch' | 'setPermissionCheckHandler' | 'setPermissionRequestHandler'
>;

const MAX_REDIRECTS = 20;

function browserCookie(cookie: StoredCookie) {
  const sites = { strict: 'Strict', lax: 'Lax', no_restriction: 'None', unspecified: undefined };
  // A domain like '.example.com' loses its dot to make a valid URL. The domain itself is passed on
  // only for cookies that are not host-only; the others are bound to the host of the URL.
  const host = cookie.domain.replace(/^\./, '');
  return {
    name: cookie.name,
    value: cookie.value,
    path: cookie.path,
    secure: cookie.secure,
    httpOnly: cookie.httpOnly,
    sameSite: sites[cookie.sameSite],
    expires: cookie.expirationDate,
    url: `${cookie.secure ? 'https' : 'http'}://${host}${cookie.path}`,
    ...(cookie.hostOnly ? {} : { domain: cookie.domain }),
  };
}

/** The network identity of a partition: its cookies, and requests that carry them. */
export class Session implements RealSession {
  readonly cookies: CookieJar;
  /**
   * Kept as a promise so that the jar is joined to the browser once, however many pages follow,
   * and later pages wait for the same start.
   */
  #shared: Promise<void> | null = null;
  /** Clears what the pages of a server have stored. */
  #forget = async (_origin: string) => {};
  /**
   * Origins that followed pages have sent requests to, which clearStorageData goes through.
   */
  readonly #visited = new Set<string>();

  constructor(name: string) {
    const folder = name.replace(/^persist:/, '').replace(/[^\w.-]/g, '_');
    // The path is worked out only when the jar asks for it, since the default session is built
    // while this module loads.
    this.cookies = new CookieJar(
      name.startsWith('persist:')
        ? () => join(getPath('sessionData'), 'Partitions', folder, 'cookies.json')
        : null,
    );
  }

  /** The browser asks its user itself. */
  setPermissionCheckHandler() {}
  setPermissionRequestHandler() {}

  async clearStorageData({ storages }: Electron.ClearStorageDataOptions = {}) {
    for (const cookie of !storages || storages.includes('cookies') ? this.cookies.all() : [])
      this.cookies.store({ ...cookie, session: false, expirationDate: 0 });
    await Promise.all([...this.#visited].map(this.#forget));
  }

  async fetch(input: string | GlobalRequest, init: RequestInit = {}): Promise<GlobalResponse> {
    let request = new Request(input as string, init as globalThis.RequestInit);
    // Read once from a clone, because a body stream can't be read twice and a redirect such as 307
    // must send the same bytes again.
    const body = request.body ? await request.clone().arrayBuffer() : undefined;
    // Taken from the first request, as those built for later hops carry only a method and headers.
    const { redirect, credentials, signal } = request;
    for (let hops = 0; ; hops++) {
      const headers = new Headers(request.headers);
      const cookies = this.cookies.header(request.url);
      // Set on the copy, so that the cookies for one address don't travel on to the next hop,
      // which looks up its own.
      if (cookies && credentials !== 'omit') headers.set('cookie', cookies);
      const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
      const response = await fetch(request.url, {
        method: request.method,
        headers,
        signal,
        redirect: 'manual',
        ...(hasBody ? { body } : {}),
      });
      if (credentials !== 'omit') {
        // Stored before the redirect is looked at, so that a cookie set by a redirecting answer is
        // already sent with the next hop.
        this.cookies.storeHeaders(response.headers.getSetCookie(), request.url);
      }
      const location = response.headers.get('location');
      if (redirect === 'manual' || response.status < 300 || response.status > 399 || !location) {
        // Each hop is a manual fetch, which leaves this flag false, so it is overridden on the
        // response itself.
        if (hops > 0) Object.defineProperty(response, 'redirected', { value: true });
        return response as unknown as GlobalResponse;
      }
      await response.body?.cancel();
      if (redirect === 'error') throw new TypeError('net::ERR_FAILED');
      // The first request has hops 0, so 20 redirects are followed and the 21st throws.
      if (hops >= MAX_REDIRECTS) throw new TypeError('net::ERR_TOO_MANY_REDIRECTS');
      const target = new URL(location, request.url);
      const kept = new Headers(request.headers);
      if (target.origin !== new URL(request.url).origin) kept.delete('authorization');
      // A POST answered with 302 goes on as a GET without a body, while 307 keeps both method and
      // body. A PUT stays a PUT after 302.
      const becomesGet =
        response.status === 303 || (response.status < 303 && request.method === 'POST');
      if (becomesGet) kept.delete('content-type');
      request = new Request(target, {
        method: becomesGet ? 'GET' : request.method,
        headers: kept,
      });
    }
  }

  /** Gives a page of this partition its cookies, and takes over those that its servers set. */
  async follow(chromium: Chromium, page: DevTools) {
    if (this === defaultSession) return;
    const urls = new Map<string, string>();
    page.on<{ requestId: string; request: { url: string } }>(
      'Network.requestWillBeSent',
      ({ requestId, request }) => {
        urls.set(requestId, request.url);
        if (/^https?:/.test(request.url)) this.#visited.add(new URL(request.url).origin);
      },
    );
    page.on<{ headers: Record<string, string>; requestId: string }>(
      'Network.responseReceivedExtraInfo',
      ({ headers, requestId }) => {
        const lines = Object.entries(headers).find(([name]) => name.toLowerCase() === 'set-cookie');
        // This event carries no address, so it comes from the request seen earlier under the same
        // id.
        const url = urls.get(requestId);
        if (lines && url) this.cookies.storeHeaders(lines[1].split('\n'), url);
      },
    );
    for (const end of ['Network.loadingFinished', 'Network.loadingFailed']) {
      page.on<{ requestId: string }>(end, ({ requestId }) => void urls.delete(requestId));
    }
    // Enabled only after the listeners are in place, so that no early event is missed.
    page.tell('Network.enable');
    this.#shared ??= this.#share(chromium);
    await this.#shared;
  }

  /** All pages of the browser have their cookies from one place, which is kept like this jar. */
  async #share(chromium: Chromium) {
    const give = (cookies: StoredCookie[]) =>
      chromium.browser.send('Storage.setCookies', { cookies: cookies.map(browserCookie) });
    const take = async (cookie: StoredCookie) => {
      const { devtools } = await chromium.stage();
      await devtools.send('Network.deleteCookies', browserCookie(cookie));
    };
    this.cookies.on('changed', (_event, cookie: StoredCookie, _cause, removed: boolean) => {
      // A failure is dropped here because nobody waits for this promise, and it would surface as
      // an unhandled rejection.
      (removed ? take(cookie) : give([cookie])).catch(() => {});
    });
    this.#forget = async (origin) => {
      const { devtools } = await chromium.stage();
      const storageTypes = 'local_storage,indexeddb,cache_storage,service_workers';
      await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes });
    };
    // Given after the listener is attached, so a cookie that changes in the meantime is passed on
    // too.
    await give(this.cookies.all()).catch(() => {});
  }
}

const sessions = new Map<string, Session>();
const defaultSession = new Session('persist:');

export const session = {
  get defaultSession() {
    needReady('The session module cannot be used');
    return defaultSession;
  },
  fromPartition(partition: string) {
    needReady('The session module cannot be used');
    // The same name gets the same object, so that its users share one jar.
    const known = sessions.get(partition) ?? new Session(partition);
    sessions.set(partition, known);
    return known;
  },
};
