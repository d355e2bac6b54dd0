import { DAEVANION_REGIONS } from '@/shared/aion2-guides/snapshot';

export const GUIDE_DESKTOP_SCHEME = 'brevane-desktop';

/** A guide chosen on the web app, on its way to the pages that import it. */
export interface GuideHandoff {
  kind: 'daevanion';
  region: (typeof DAEVANION_REGIONS)[number];
  code: string;
  sourceBuildId?: string;
  sourceVersion?: number;
}

const MAX_LINK_LENGTH = 8400;
const PARAMETERS = ['kind', 'region', 'code', 'sourceBuildId', 'sourceVersion'];

/** Whether a text is meant as a link of the app, whole or cut. */
export function guideDesktopLink(value: unknown): value is string {
  return typeof value === 'string' && value.toLowerCase().startsWith(`${GUIDE_DESKTOP_SCHEME}:`);
}

export function guideHandoff(value: unknown): GuideHandoff | null {
  if (typeof value !== 'string' || value.length > MAX_LINK_LENGTH) return null;
  const url = URL.canParse(value) ? new URL(value) : null;
  if (!url || url.protocol !== `${GUIDE_DESKTOP_SCHEME}:` || url.host !== 'follow') return null;
  if (url.username || url.password || url.hash) return null;
  if (url.pathname !== '' && url.pathname !== '/') return null;

  const names = [...url.searchParams.keys()];
  if (names.length < 3 || new Set(names).size !== names.length) return null;
  if (!names.every((name) => PARAMETERS.includes(name))) return null;

  const region = DAEVANION_REGIONS.find((known) => known === url.searchParams.get('region'));
  const code = url.searchParams.get('code');
  if (url.searchParams.get('kind') !== 'daevanion' || !region) return null;
  if (!code || !/^[\w-]{1,8192}$/.test(code)) return null;

  const sourceBuildId = url.searchParams.get('sourceBuildId');
  const sourceVersion = url.searchParams.get('sourceVersion');
  if (sourceBuildId !== null && !/^[\w-]{1,100}$/.test(sourceBuildId)) return null;
  if (sourceVersion !== null && (sourceBuildId === null || !/^[1-9]\d{0,8}$/.test(sourceVersion)))
    return null;
  return {
    kind: 'daevanion',
    region,
    code,
    ...(sourceBuildId !== null && { sourceBuildId }),
    ...(sourceVersion !== null && { sourceVersion: Number(sourceVersion) }),
  };
}
