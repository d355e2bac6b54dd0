/*
 * Keeps cookies in memory and picks those that an address may get by domain, path and security.
 * storeHeaders parses Set-Cookie lines for store, which replaces the list, starts the write timer
 * and emits the change; remove goes through store too, with an expired copy. Reading goes through
 * all, which hides expired cookies, and matching narrows that to one address. The file is read on
 * first use and written by the timer, flushStore or the exit of the process.
 */
import { EventEmitter } from 'node:events';
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type Electron from 'electron';

export type StoredCookie = Electron.Cookie & { domain: string; path: string; hostOnly: boolean };

type RealCookies = Pick<Electron.Cookies, 'get' | 'remove' | 'flushStore'>;

const WRITTEN_AFTER_MS = 30_000;

const isLocal = (host: string) => host === 'localhost' || host === '127.0.0.1' || host === '[::1]';
/**
 * expirationDate counts seconds and Date.now() milliseconds. A cookie without a date doesn't
 * expire while the jar lives.
 */
const isLive = ({ expirationDate }: StoredCookie) =>
  expirationDate === undefined || expirationDate * 1000 > Date.now();

function hostMatches(host: string, { domain, hostOnly }: StoredCookie) {
  const name = domain.replace(/^\./, '');
  // The dot in front keeps whole labels together: a.example covers b.a.example but not ba.example.
  return host === name || (!hostOnly && host.endsWith(`.${name}`));
}

function pathMatches(path: string, cookiePath: string) {
  // /x and /x/ both become /x/ here, so they cover /x/z but not /xy.
  return path === cookiePath || path.startsWith(cookiePath.replace(/\/?$/, '/'));
}

/** The cookie of a Set-Cookie line, as the server at that address may set it; else null. */
function parseSetCookie(line: string, url: URL): StoredCookie | null {
  const [pair = '', ...attributes] = line.split(';').map((part) => part.trim());
  const split = pair.indexOf('=');
  // No = gives -1 and an empty name gives 0; both are refused.
  if (split < 1) return null;
  const given = new Map(
    attributes.map((attribute) => {
      const [name = '', ...value] = attribute.split('=');
      return [name.toLowerCase(), value.join('=')] as const;
    }),
  );
  const domain = given.get('domain')?.replace(/^\./, '').toLowerCase();
  // A host may name itself or a parent: b.a.example may set a cookie for a.example, but not the
  // other way round.
  if (domain && url.hostname !== domain && !url.hostname.endsWith(`.${domain}`)) return null;
  const secure = given.has('secure');
  if (secure && url.protocol !== 'https:' && !isLocal(url.hostname)) return null;
  const maxAge = given.get('max-age');
  const expires = Date.parse(given.get('expires') ?? '');
  // Max-Age goes before Expires. It is still text here, so "0" is truthy and makes the cookie
  // expire now.
  const expirationDate = maxAge
    ? Date.now() / 1000 + Number(maxAge)
    : Number.isNaN(expires)
      ? undefined
      : expires / 1000;
  // A missing or relative path falls back to the folder of the address: /x/y gives /x, and /x
  // gives /.
  const path = given.get('path');
  const sameSite = given.get('samesite')?.toLowerCase();
  return {
    name: pair.slice(0, split),
    value: pair.slice(split + 1),
    domain: domain ? `.${domain}` : url.hostname,
    hostOnly: !domain,
    path: path?.startsWith('/') ? path : url.pathname.replace(/\/[^/]*$/, '') || '/',
    secure,
    httpOnly: given.has('httponly'),
    sameSite: sameSite === 'strict' ? 'strict' : sameSite === 'none' ? 'no_restriction' : 'lax',
    session: expirationDate === undefined,
    ...(expirationDate === undefined ? {} : { expirationDate }),
  };
}

/**
 * The cookies of one partition. Those with an expiry date outlive the app in a file, which is written
 * late: an app that is killed before takes its newest cookies with it.
 */
export class CookieJar extends EventEmitter implements RealCookies {
  readonly #file: (() => string) | null;
  #cookies: StoredCookie[] | null = null;
  #unwritten: NodeJS.Timeout | null = null;

  constructor(file: (() => string) | null) {
    super();
    this.#file = file;
    // An exit handler can't wait for anything, so the write has to be synchronous.
    if (file) process.once('exit', () => this.#write());
  }

  #read() {
    if (this.#cookies) return this.#cookies;
    let stored: StoredCookie[] = [];
    try {
      if (this.#file) stored = JSON.parse(readFileSync(this.#file(), 'utf8'));
    } catch {
      // No cookies yet, or none that can be read: the user signs in again.
    }
    this.#cookies = stored;
    return stored;
  }

  #write() {
    // Without a pending timer nothing new was stored, so flushStore and exit leave the file alone.
    if (!this.#file || !this.#unwritten) return;
    clearTimeout(this.#unwritten);
    this.#unwritten = null;
    const file = this.#file();
    mkdirSync(dirname(file), { recursive: true });
    const lasting = this.#read().filter((cookie) => !cookie.session && isLive(cookie));
    // Writing beside the file and then renaming keeps the old one whole if the write breaks off.
    writeFileSync(`${file}.tmp`, JSON.stringify(lasting), { mode: 0o600 });
    renameSync(`${file}.tmp`, file);
  }

  store(cookie: StoredCookie) {
    const isSame = (other: StoredCookie) =>
      other.name === cookie.name && other.domain === cookie.domain && other.path === cookie.path;
    const others = this.#read().filter((other) => !isSame(other));
    const removed = !isLive(cookie);
    this.#cookies = removed ? others : [...others, cookie];
    // Later changes join the running timer, so a stream of them can't put off the write. unref
    // lets the process end without waiting for it.
    this.#unwritten ??= setTimeout(() => this.#write(), WRITTEN_AFTER_MS).unref();
    this.emit('changed', {}, cookie, removed ? 'expired' : 'explicit', removed);
  }

  all() {
    return this.#read().filter(isLive);
  }

  matching(address: string) {
    const url = new URL(address);
    return this.all()
      .filter(
        (cookie) =>
          hostMatches(url.hostname, cookie) &&
          pathMatches(url.pathname, cookie.path) &&
          (!cookie.secure || url.protocol === 'https:' || isLocal(url.hostname)),
      )
      .sort((one, other) => other.path.length - one.path.length);
  }

  header(address: string) {
    return this.matching(address)
      .map(({ name, value }) => `${name}=${value}`)
      .join('; ');
  }

  storeHeaders(lines: string[], address: string) {
    for (const line of lines) {
      const cookie = parseSetCookie(line, new URL(address));
      if (cookie) this.store(cookie);
    }
  }

  async get({ url, ...wanted }: Electron.CookiesGetFilter): Promise<Electron.Cookie[]> {
    // Fields other than url must be equal exactly: the domain a.example doesn't find a cookie
    // stored under .a.example.
    const fields = Object.entries(wanted) as [keyof Electron.Cookie, unknown][];
    const found = url ? this.matching(url) : this.all();
    return found.filter((cookie) => fields.every(([field, value]) => cookie[field] === value));
  }

  async flushStore() {
    this.#write();
  }

  async remove(url: string, name: string) {
    for (const cookie of this.matching(url)) {
      // Date 0 is long past, so store drops the cookie and reports it as expired.
      if (cookie.name === name) this.store({ ...cookie, session: false, expirationDate: 0 });
    }
  }
}
