import { buildSettings } from '@/shared/build-settings';

/**
 * The origin of the web app. Sessions and tokens go there, so nothing but the origin this build was
 * made for, or a server on this machine, will do.
 */
export function webAppOrigin(value: string = buildSettings.webAppOrigin): string {
  const production = buildSettings.productionWebAppOrigin;
  const url = URL.canParse(value) ? new URL(value) : null;
  const local = url?.protocol === 'http:' && ['localhost', '127.0.0.1'].includes(url.hostname);
  if (!url || !(local || value === production))
    throw new Error(`Vantor web app origin must be local development or ${production}.`);
  return url.origin;
}
