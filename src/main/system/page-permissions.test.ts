import type { Session } from 'electron';
import { expect, test, vi } from 'vitest';
import { limitPermissions } from './page-permissions';

const OWN = 'https://brevane.test';

test.each([
  ['media', `${OWN}/tools/`, false],
  ['openExternal', `${OWN}/tools/`, false],
  ['clipboard-read', `${OWN}/tools/`, true],
  ['clipboard-read', 'https://ads.example/', false],
  ['clipboard-read', 'file:///app/index.html', false],
  ['clipboard-sanitized-write', 'file:///app/index.html', true],
])('%s for %s: %s', (permission, asker, granted) => {
  const site = { setPermissionCheckHandler: vi.fn(), setPermissionRequestHandler: vi.fn() };
  limitPermissions(site as unknown as Session, OWN);
  const answer = vi.fn();
  site.setPermissionRequestHandler.mock.lastCall?.[0](null, permission, answer, {
    requestingUrl: asker,
  });
  expect(answer).toHaveBeenCalledExactlyOnceWith(granted);
  expect(site.setPermissionCheckHandler.mock.lastCall?.[0](null, permission, asker)).toBe(granted);
});
