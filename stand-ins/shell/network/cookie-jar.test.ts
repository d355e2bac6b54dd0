/*
 * Checks which cookies a jar sends to which address, what a removal leaves, and when cookies reach
 * the file. Each row of the table gives the address that sets a cookie, its Set-Cookie line, the
 * address asked next and the header expected there.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CookieJar } from './cookie-jar';

// Without a Path, the folder of the setting address counts: /x/y gives /x, which covers /x/z but
// not /.
test.each([
  ['https://a.example/x/y', 'n=1; Path=/x', 'https://a.example/x/z', 'n=1'],
  ['https://a.example/x/y', 'n=1; Path=/x', 'https://a.example/xy', ''],
  ['https://a.example/x/y', 'n=1', 'https://a.example/x/z', 'n=1'],
  ['https://a.example/x/y', 'n=1', 'https://a.example/', ''],
  ['https://a.example/', 'n=1', 'https://b.a.example/', ''],
  ['https://a.example/', 'n=1; Domain=a.example', 'https://b.a.example/', 'n=1'],
  ['https://a.example/', 'n=1; Domain=other.example', 'https://other.example/', ''],
  ['https://a.example/', 'n=1; Secure', 'http://a.example/', ''],
  ['http://127.0.0.1:5000/', 'n=1; Secure', 'http://127.0.0.1:6000/', 'n=1'],
  ['http://a.example/', 'n=1; Secure', 'https://a.example/', ''],
  ['https://a.example/', 'n=1; Max-Age=0', 'https://a.example/', ''],
  ['https://a.example/', 'n=a=b; HttpOnly', 'https://a.example/', 'n=a=b'],
])('from %s "%s" goes to %s as "%s"', (from, line, to, header) => {
  const jar = new CookieJar(null);
  jar.storeHeaders([line], from);
  expect(jar.header(to)).toBe(header);
});

test('a removed cookie is gone, others stay', async () => {
  const jar = new CookieJar(null);
  jar.storeHeaders(['a=1', 'b=2'], 'https://a.example/');
  await jar.remove('https://a.example/', 'a');
  expect(await jar.get({})).toMatchObject([{ name: 'b', value: '2' }]);
});

test('an app that is killed before it has written its cookies takes them along', () => {
  const folder = mkdtempSync(join(tmpdir(), 'cookies-'));
  vi.useFakeTimers();
  onTestFinished(() => {
    vi.useRealTimers();
    rmSync(folder, { recursive: true });
  });
  // Each call makes a new jar on the same file, as a restart of the app would.
  const start = () => new CookieJar(() => join(folder, 'cookies.json'));
  start().storeHeaders(['account=mira; Max-Age=600'], 'https://a.example/');
  expect(start().all()).toEqual([]);
  // Reaches the delay of the write. The faked clock moves along, but only 30 of the cookie's 600
  // seconds pass, so it is still live.
  vi.advanceTimersByTime(30_000);
  expect(start().all()).toMatchObject([{ name: 'account', value: 'mira' }]);
});
