import { boundedJson } from '@/main/system/bounded-reads';
import { webAppOrigin } from './web-app-origin';

const REGIONS = ['global', 'kr', 'tw', 'naw', 'nae', 'eu', 'la', 'as'] as const;
type Region = (typeof REGIONS)[number];

export type ArmoryRequest =
  | { action: 'refresh'; sessionId: string }
  | { action: 'link'; key: string; characterId?: string }
  | { action: 'search'; region: Region; name: string; serverId?: number }
  | { action: 'profile'; region: Region; characterId: string; serverId: number };

const REQUEST_TIMEOUT_MS = 60_000;
const FAILURE = 'Armory request failed. Try again later.';

function isBounded(value: unknown) {
  return typeof value === 'string' && /^[^\u0000-\u001f]{1,200}$/.test(value);
}

function isRegion(value: unknown) {
  return REGIONS.some((region) => region === value);
}

export function guideArmoryRequest(value: unknown): value is ArmoryRequest {
  const request = Object(value) as Record<string, unknown>;
  const { characterId, serverId } = request;
  switch (request.action) {
    case 'refresh':
      return isBounded(request.sessionId);
    case 'link':
      return isBounded(request.key) && (characterId === undefined || isBounded(characterId));
    case 'search':
      return (
        isRegion(request.region) &&
        isBounded(request.name) &&
        (serverId === undefined || Number.isInteger(serverId))
      );
    case 'profile':
      return isRegion(request.region) && isBounded(characterId) && Number.isInteger(serverId);
    default:
      return false;
  }
}

/** Has the web app's guide service do what a guide page asks for. */
export async function askArmory(
  { action, ...request }: ArmoryRequest,
  token: string,
): Promise<unknown> {
  const response = await fetch(new URL(`/api/aion-guides/${action}`, webAppOrigin()), {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: JSON.stringify(request),
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  });
  if (response.ok) return boundedJson(response);
  // A server that is down answers with a web page instead of its reason.
  const reason: unknown = Object(await boundedJson(response).catch(() => null)).error;
  throw new Error(typeof reason === 'string' ? reason : FAILURE);
}
