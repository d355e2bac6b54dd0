import type { AddonWriteResult } from '@/shared/addon/addon-guild-data';
import type { AddonInstallResult, InstalledAddon } from '@/shared/addon/addon-install';
import type { AddonIntent } from '@/shared/addon/addon-intents';
import type { AddonInstallLocation } from '@/shared/addon/addon-location';
import type { ReservationsResult } from '@/shared/addon/addon-reservations';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { GuildTaxUploads } from '@/shared/addon/guild-tax';
import type { RaidLogUpload } from '@/shared/addon/raid-logs';
import type { WowForeverSession } from '@/shared/addon/wow-forever-session';
import { boolean, orSay } from '../readers';
import { appWindows, asGiven, mainPage, request } from './channel';

export const addonRequests = {
  'wow-forever:session': request<[], WowForeverSession | null>(
    appWindows('The WoW Forever session belongs to Vantor.'),
    [],
  ),
  'addon:detect-install': request<[], AddonInstallLocation>(mainPage, []),
  'addon:choose-folder': request<[], AddonInstallLocation | null>(mainPage, []),
  'addon:get-installed-status': request<[], InstalledAddon>(mainPage, []),
  'addon:install': request<[], AddonInstallResult>(mainPage, []),
  'addon:location-sharing': request<[], boolean>(mainPage, []),
  'addon:choose-location-sharing': request<[on: boolean], boolean>(mainPage, [
    orSay(boolean, 'Choose on or off.'),
  ]),
  'addon:get-saved-snapshot': request<[], AddonSavedSnapshot>(mainPage, []),
  'addon:write-reservations': request<[payload: unknown, accountId: unknown], ReservationsResult>(
    mainPage,
    [asGiven, asGiven],
  ),
  'addon:write-guild-data': request<[payload: unknown, accountId: unknown], AddonWriteResult>(
    mainPage,
    [asGiven, asGiven],
  ),
  'addon:claim-intents': request<[character: unknown, accountId: unknown], AddonIntent[]>(
    mainPage,
    [asGiven, asGiven],
  ),
  'addon:record-intent-results': request<[results: unknown, accountId: unknown], void>(mainPage, [
    asGiven,
    asGiven,
  ]),
  'addon:raid-log-uploads': request<[], { segments: RaidLogUpload[] }>(mainPage, []),
  'addon:mark-raid-log-upload': request<
    [segmentId: unknown, endedAt: unknown, state: unknown],
    { ok: boolean }
  >(mainPage, [asGiven, asGiven, asGiven]),
  'addon:guild-tax-uploads': request<[guildId: unknown], GuildTaxUploads>(mainPage, [asGiven]),
  'addon:mark-guild-tax-upload': request<[clientId: unknown, outcome: unknown], { ok: boolean }>(
    mainPage,
    [asGiven, asGiven],
  ),
};

export interface AddonPushes {
  'wow-forever:session': [session: WowForeverSession | null];
}
