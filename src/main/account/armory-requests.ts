import { boundedJson } from '@/main/system/bounded-reads';
import {
  forgiving,
  matching,
  maybe,
  named,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
  undefinedOr,
  where,
} from '@/shared/readers';
import { webAppOrigin } from './web-app-origin';

const REQUEST_TIMEOUT_MS = 60_000;
const FAILURE = 'Armory request failed. Try again later.';

const bounded = matching(/^[^\u0000-\u001f]{1,200}$/);
const region = oneOf('global', 'kr', 'tw', 'naw', 'nae', 'eu', 'la', 'as');
const serverId = where(number, Number.isInteger);

const ACTIONS = {
  refresh: record({ sessionId: bounded }),
  link: record({ key: bounded, characterId: undefinedOr(bounded) }),
  search: record({ region, name: bounded, serverId: undefinedOr(serverId) }),
  profile: record({ region, characterId: bounded, serverId }),
};
type Action = keyof typeof ACTIONS;
const actionOf = record({ action: oneOf(...(Object.keys(ACTIONS) as Action[])) });

export type ArmoryRequest = {
  [Name in Action]: { action: Name } & Read<(typeof ACTIONS)[Name]>;
}[Action];

const readRequest = maybe(
  named('Armory request', (value, at) => ACTIONS[actionOf(value, at).action](value, at)),
);

export function guideArmoryRequest(value: unknown): value is ArmoryRequest {
  return readRequest(value) !== null;
}

const readFailure = forgiving({ error: or(text, FAILURE) });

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
  throw new Error(readFailure(await boundedJson(response).catch(() => null)).error);
}
