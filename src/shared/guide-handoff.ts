import { DAEVANION_REGIONS } from '@/shared/aion2-guides/snapshot';
import {
  made,
  matching,
  maybe,
  named,
  oneOf,
  type Read,
  record,
  undefinedOr,
  where,
} from './readers';

export const GUIDE_DESKTOP_SCHEME = 'brevane-desktop';

const MAX_LINK_LENGTH = 8400;

const handoff = where(
  record({
    kind: oneOf('daevanion'),
    region: oneOf(...DAEVANION_REGIONS),
    code: matching(/^[\w-]{1,8192}$/),
    sourceBuildId: undefinedOr(matching(/^[\w-]{1,100}$/)),
    sourceVersion: undefinedOr(made(matching(/^[1-9]\d{0,8}$/), Number)),
  }),
  ({ sourceBuildId, sourceVersion }) => sourceVersion === undefined || sourceBuildId !== undefined,
);
/** A guide chosen on the web app, on its way to the pages that import it. */
export type GuideHandoff = Read<typeof handoff>;
const readParameters = maybe(named('guide link', handoff));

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

  const guide = readParameters(Object.fromEntries(url.searchParams));
  // One that is unknown or stands there twice makes the link somebody else's.
  return guide && Object.keys(guide).length === url.searchParams.size ? guide : null;
}
