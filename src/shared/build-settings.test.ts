import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  vi.resetModules();
});

test('a start replaces addresses, and its pages are told', async () => {
  vi.stubEnv('BV_BACKEND_URL', 'https://backend.test');
  const { buildSettings } = await import('./build-settings');
  const { pageQuery } = await import('./page-settings');
  expect(buildSettings.backendUrl).toBe('https://backend.test');
  expect(buildSettings.cdnOrigin).toBe('http://localhost:4180');

  const search = pageQuery({ ...buildSettings, cdnOrigin: 'javascript:alert(1)' });
  vi.stubEnv('BV_BACKEND_URL', '');
  vi.stubGlobal('location', { search });
  vi.resetModules();
  const { pageSettings } = await import('./page-settings');
  expect(pageSettings()).toEqual({
    backendUrl: 'https://backend.test',
    webAppOrigin: 'http://localhost:4180',
    cdnOrigin: 'http://localhost:4180',
  });
});
