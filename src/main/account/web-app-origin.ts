import { buildSettings } from '@/shared/build-settings';

/** The local world, or a server that is being worked on. */
export function isLocalServer(address: string): boolean {
  const url = URL.canParse(address) ? new URL(address) : null;
  return url?.protocol === 'http:' && ['localhost', '127.0.0.1'].includes(url.hostname);
}

/**
 * The origin of the web app. Sessions and tokens go there, so nothing but the origin this build was
 * made for, or a server on this machine, will do.
 */
export function webAppOrigin(value: string = buildSettings.webAppOrigin): string {
  const production = buildSettings.productionWebAppOrigin;
  if (!isLocalServer(value) && value !== production)
    throw new Error(`Vantor web app origin must be local development or ${production}.`);
  return new URL(value).origin;
}
