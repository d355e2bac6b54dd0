import { type AccountPushes, accountRequests } from './channels/account';
import { type AddonPushes, addonRequests } from './channels/addon';
import { type Aion2Pushes, aion2Requests, aion2Sends } from './channels/aion2';
import { type AppPushes, appRequests, appSends } from './channels/app';
import type { Request, Send } from './channels/channel';
import { type OverlayPushes, overlayRequests, overlaySends } from './channels/overlay';

/**
 * Every message between the pages and the main process. Pages and bridges import the types alone:
 * the checks on arguments run where the messages arrive.
 */
export const REQUESTS = {
  ...appRequests,
  ...accountRequests,
  ...aion2Requests,
  ...addonRequests,
  ...overlayRequests,
};

export const SENDS = { ...appSends, ...aion2Sends, ...overlaySends };

export interface Pushes extends AppPushes, AccountPushes, Aion2Pushes, AddonPushes, OverlayPushes {}

export type RequestChannel = keyof typeof REQUESTS;
export type SendChannel = keyof typeof SENDS;
export type PushChannel = keyof Pushes;

export type RequestArgs<Channel extends RequestChannel> =
  (typeof REQUESTS)[Channel] extends Request<infer Args, unknown> ? Args : never;

export type Answer<Channel extends RequestChannel> = (typeof REQUESTS)[Channel] extends {
  otherwise?: infer Value;
}
  ? Value
  : never;

export type SendArgs<Channel extends SendChannel> =
  (typeof SENDS)[Channel] extends Send<infer Args> ? Args : never;
