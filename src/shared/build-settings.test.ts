import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.resetModules();
});

test('a start replaces addresses, and its pages are told', async () => {
  vi.stubEnv('BV_BACKEND_URL', 'https://backend.test');
  vi.stubEnv('BV_WEB_APP_ORIGIN', 'https://web.test');
  const { buildSettings } = await import('./build-settings');
  const { pageQuery } = await import('./page-settings');
  expect(buildSettings.backendUrl).toBe('https://backend.test');
  expect(buildSettings.cdnOrigin).toBe('http://localhost:4180');
  // What the web app serves is where the web app is.
  expect(buildSettings.publicSite).toBe('https://web.test/');
  expect(buildSettings.discordInvitation).toBe('https://web.test/links/discord');

  const search = pageQuery({
    ...buildSettings,
    publicSite: 'https://site.test',
    analyticsOrigin: 'https://analytics.test',
    cdnOrigin: 'javascript:alert(1)',
  });
  vi.stubEnv('BV_BACKEND_URL', '');
  vi.stubGlobal('location', { search });
  vi.resetModules();
  const { pageSettings } = await import('./page-settings');
  expect(pageSettings()).toEqual({
    backendUrl: 'https://backend.test',
    webAppOrigin: 'https://web.test',
    publicSite: 'https://site.test',
    cdnOrigin: 'http://localhost:4180',
    analyticsOrigin: 'https://analytics.test',
  });
});
