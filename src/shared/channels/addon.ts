import { appWindows, asGiven, flag, mainPage, request } from './channel';

export const addonRequests = {
  'wow-forever:session': request<[], unknown>(
    appWindows('The WoW Forever session belongs to Vantor.'),
    [],
  ),
  'addon:detect-install': request<[], unknown>(mainPage, []),
  'addon:choose-folder': request<[], unknown>(mainPage, []),
  'addon:get-installed-status': request<[], unknown>(mainPage, []),
  'addon:install': request<[], unknown>(mainPage, []),
  'addon:location-sharing': request<[], boolean>(mainPage, []),
  'addon:choose-location-sharing': request<[on: boolean], boolean>(mainPage, [
    flag('Choose on or off.'),
  ]),
  'addon:get-saved-snapshot': request<[], unknown>(mainPage, []),
  'addon:write-reservations': request<[payload: unknown, accountId: unknown], unknown>(mainPage, [
    asGiven,
    asGiven,
  ]),
  'addon:write-guild-data': request<[payload: unknown, accountId: unknown], unknown>(mainPage, [
    asGiven,
    asGiven,
  ]),
  'addon:claim-intents': request<[character: unknown, accountId: unknown], unknown[]>(mainPage, [
    asGiven,
    asGiven,
  ]),
  'addon:record-intent-results': request<[results: unknown, accountId: unknown], void>(mainPage, [
    asGiven,
    asGiven,
  ]),
  'addon:raid-log-uploads': request<[], { segments: unknown[] }>(mainPage, []),
  'addon:mark-raid-log-upload': request<
    [segmentId: unknown, endedAt: unknown, state: unknown],
    { ok: boolean }
  >(mainPage, [asGiven, asGiven, asGiven]),
  'addon:guild-tax-uploads': request<[guildId: unknown], { batches: unknown[]; held: number }>(
    mainPage,
    [asGiven],
  ),
  'addon:mark-guild-tax-upload': request<[clientId: unknown, outcome: unknown], { ok: boolean }>(
    mainPage,
    [asGiven, asGiven],
  ),
};

export interface AddonPushes {
  'wow-forever:session': [session: unknown];
}
