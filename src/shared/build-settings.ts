const LOCAL = 'http://localhost:4180';
/** The release of the local world. */
const SAMPLE_MAP_DIGEST = 'a1ec06ea799b0e6612b79586ee84fc4a0b92479c76445785fd40fe7ba0312ed3';

/**
 * The addresses of everything outside the app. A build can replace each of them by its name in the
 * environment, and so can a single start unless the app is packaged; a fresh checkout talks to the
 * local world.
 */
const ADDRESSES = {
  backendUrl: ['BV_BACKEND_URL', import.meta.env.BV_BACKEND_URL],
  webAppOrigin: ['BV_WEB_APP_ORIGIN', import.meta.env.BV_WEB_APP_ORIGIN],
  publicSite: ['BV_PUBLIC_SITE_URL', import.meta.env.BV_PUBLIC_SITE_URL, '/'],
  cdnOrigin: ['BV_CDN_ORIGIN', import.meta.env.BV_CDN_ORIGIN],
  analyticsOrigin: ['BV_ANALYTICS_ORIGIN', import.meta.env.BV_ANALYTICS_ORIGIN],
  gameHelpSite: ['BV_GAME_HELP_URL', import.meta.env.BV_GAME_HELP_URL],
  discordInvitation: ['BV_DISCORD_URL', import.meta.env.BV_DISCORD_URL, '/links/discord'],
  pennonMeterSource: [
    'BV_PENNON_METER_URL',
    import.meta.env.BV_PENNON_METER_URL,
    '/links/pennon-meter',
  ],
  sorrelMeterSource: [
    'BV_SORREL_METER_URL',
    import.meta.env.BV_SORREL_METER_URL,
    '/links/sorrel-meter',
  ],
  quillonSource: ['BV_QUILLON_URL', import.meta.env.BV_QUILLON_URL, '/links/quillon'],
  corvelSource: ['BV_CORVEL_URL', import.meta.env.BV_CORVEL_URL, '/links/corvel'],
} satisfies Record<string, [name: string, built: string | undefined, webAppPath?: string]>;

type Address = keyof typeof ADDRESSES;

/** Addresses that pages use too, by the parameter of a page's own address that carries them. */
export const PAGE_PARAMETERS = {
  backendUrl: 'backend',
  webAppOrigin: 'web',
  publicSite: 'site',
  cdnOrigin: 'cdn',
  analyticsOrigin: 'analytics',
} as const;

export interface BuildSettings extends Record<Address, string> {
  /** The web app that this build was made for, whatever this start was told to use. */
  productionWebAppOrigin: string;
  /** The folder with the app's releases. */
  updateFeed: string;
  /** Serves the game's own icons; without a server of theirs, the app's CDN has them. */
  gameIconOrigin: string;
  analyticsKey: string;
  /** The damage meter is tried on its own: captures run without an account, and nothing else does. */
  localMeterTest: boolean;
  /** The SHA-256 digest of the release of the game's world maps, and the name of its folder. */
  petMapDigest: string;
  npcapSite: string;
  npcapDownloadPage: string;
  /** The company names under which the capture driver's maker signs its installers. */
  npcapSigners: readonly [current: string, former: string];
}

type Replacements = Record<string, string | null | undefined>;

/** Whether this is the main process of an app as players install it. */
function isPackaged() {
  const { type, versions, defaultApp } = globalThis.process ?? {};
  return type === 'browser' && Boolean(versions.electron) && !defaultApp;
}

/** What this start replaces: the main process reads its environment, a page its own address. */
function replacements(): Replacements {
  // Every program of the player can set his environment, and the app may have more rights than they.
  if (isPackaged()) return {};
  if (!globalThis.location) return process.env;
  const query = new URLSearchParams(globalThis.location.search);
  const given = Object.entries(PAGE_PARAMETERS).map(([address, parameter]) => [
    ADDRESSES[address as Address][0],
    query.get(parameter),
  ]);
  return Object.fromEntries(given.filter(([, value]) => /^https?:\/\//.test(value ?? '')));
}

function addresses(replaced: Replacements): Record<Address, string> {
  const given = ([name, built]: (typeof ADDRESSES)[Address]) => replaced[name] || built;
  const webApp = given(ADDRESSES.webAppOrigin) || LOCAL;
  const entries = Object.entries(ADDRESSES).map(([address, known]) => {
    const [, , webAppPath] = known;
    return [address, given(known) || (webAppPath ? new URL(webAppPath, webApp).href : LOCAL)];
  });
  return Object.fromEntries(entries);
}

const current = addresses(replacements());

/**
 * Only addresses can be replaced when the app starts: who may sign an installer that runs with all
 * rights is settled when the app is built.
 */
export const buildSettings: BuildSettings = {
  ...current,
  productionWebAppOrigin: addresses({}).webAppOrigin,
  updateFeed:
    import.meta.env.BV_UPDATE_FEED_URL || new URL('/Brevane/desktop/', current.cdnOrigin).href,
  gameIconOrigin: import.meta.env.BV_GAME_ICON_ORIGIN || current.cdnOrigin,
  localMeterTest: import.meta.env.BV_LOCAL_METER_TEST === '1',
  analyticsKey: import.meta.env.BV_ANALYTICS_KEY || `local_${'0'.repeat(41)}`,
  petMapDigest: import.meta.env.BV_PET_MAP_DIGEST || SAMPLE_MAP_DIGEST,
  npcapSite: 'https://npcap.com/',
  npcapDownloadPage: 'https://npcap.com/#download',
  npcapSigners: ['Nmap Software LLC', 'Insecure.Com LLC'],
};

const [insecure] = Object.entries(buildSettings).find(([, value]) => /^http:/.test(value)) ?? [];
if (insecure && isPackaged()) throw new Error(`This app was built without https for ${insecure}.`);

export const CDN_ORIGIN = buildSettings.cdnOrigin;
