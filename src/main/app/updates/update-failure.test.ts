import { expect, test } from 'vitest';
import { stopwatch } from '@/shared/clock';
import { updateFailure, updateFailureMessage, updateRetryDelayMs } from './update-failure';
import { errorText } from './update-log';

const withCode = (message: string, extra: object) => Object.assign(new Error(message), extra);

test.each([
  [new Error('HttpError: 404 "method: GET"'), 'no_release', 'no_release', 404],
  [withCode('Cannot download', { statusCode: 503 }), 'http_server', 'network', 503],
  [new Error('server said status code = 429'), 'rate_limited', 'network', 429],
  [new Error('request failed with status 418'), 'http_client', 'other', 418],
  [new Error('net::ERR_CONNECTION_TIMED_OUT'), 'timeout', 'network', null],
  [new Error('net::ERR_NETWORK_CHANGED'), 'offline', 'network', null],
  [new Error('net::ERR_SOMETHING'), 'network', 'network', null],
  [new Error('unable to verify the certificate signature'), 'tls', 'network', null],
  [new Error('New version is not signed by the application owner'), 'signature', 'signature', null],
  [new Error('sha512 checksum mismatch'), 'checksum', 'checksum', null],
  [withCode('write', { code: 'ENOSPC' }), 'disk_full', 'other', null],
  [withCode('rename', { code: 'EPERM' }), 'file_locked', 'other', null],
  [new Error('Canceled'), 'cancelled', 'other', null],
  ['a text', 'unknown', 'other', null],
])('%s is told apart', (error, cause, reason, httpStatus) => {
  expect(updateFailure(error)).toEqual({ cause, reason, httpStatus });
});

test('a blocked connection is named at once, not retried', () => {
  const failure = updateFailure(new Error('net::ERR_PROXY_CONNECTION_FAILED'));
  expect(updateRetryDelayMs(failure, 0, 0.5)).toBeNull();
  expect(updateFailureMessage(failure)).toContain('A proxy, VPN or antivirus may be blocking it.');
});

test('a logged error names neither the user nor a signed address', () => {
  const text = [
    String.raw`open 'C:\Users\Mira Vale\AppData\update.exe'`,
    'and /home/mira/.cache/x from https://cdn.test/a.yml?sig=secret then /Users/mira/Library',
  ].join(' ');
  expect(errorText(withCode(text, { code: 'EBUSY' }))).toBe(
    String.raw`Error EBUSY: open 'C:\Users\…\AppData\update.exe' and /home/…/.cache/x from https://cdn.test/a.yml?… then /Users/…/Library`,
  );
});

test('an error page of the update server holds nothing up', () => {
  const page = new Error('http://a'.repeat(40_000));
  const sinceThen = stopwatch();
  expect(errorText(page)).toHaveLength(600);
  expect(sinceThen()).toBeLessThan(1000);
});
