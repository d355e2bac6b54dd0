import type { Destination } from '../app-destination';
import type { UpdateChannel, UpdateState } from '../app-update';
import type { RobRunFrame } from '../capture/rob-run-capture';
import { boolean, flag, matching, number, oneOf, or, orSay } from '../readers';
import { anyone, appWindows, asGiven, mainPage, mainWindow, request, send } from './channel';

const EXTERNAL_LINK_IDS = [
  'website',
  'terms',
  'privacy',
  'discord',
  'create-wow-forever-guild',
  'nc-crash-help',
  'credit-pennon-meter',
  'credit-sorrel-meter',
  'credit-quillon',
  'credit-corvel',
] as const;
export type ExternalLinkId = (typeof EXTERNAL_LINK_IDS)[number];

const CAPTURE_OUTCOMES = ['ready', 'empty', 'unreadable'] as const;
export type CaptureOutcome = (typeof CAPTURE_OUTCOMES)[number];

export type RestartOutcome = 'started' | 'declined' | 'failed' | 'unsupported';

const startup = mainWindow('Windows startup settings belong to the main app window.');
const updates = appWindows('Updates belong to the local Brevane windows.');
const debugLog = appWindows('The debug log opens only from Vantor.');
const adPrivacy = appWindows("Ad privacy belongs to the app's own window.");

export const appRequests = {
  'app:get-version': request<[], string>(anyone, []),
  'app:open-discord': request<[], void>(appWindows('Discord opens only from Vantor.'), []),
  'app:open-link': request<[id: ExternalLinkId], void>(appWindows('Links open only from Vantor.'), [
    orSay(oneOf(...EXTERNAL_LINK_IDS), 'Unknown link'),
  ]),
  'app:open-guild-application': request<[guildId: string], void>(
    appWindows('Applications open only from Vantor.'),
    [orSay(matching(/^[A-Za-z0-9_-]{8,64}$/), 'Unknown guild')],
  ),
  'app:open-characters': request<[], void>(appWindows('Characters open only from Vantor.'), []),
  'app:restart-as-administrator': request<[], RestartOutcome>(
    appWindows('Brevane restarts only from its own windows.'),
    [],
  ),

  'app:debug-log-tail': request<[], { enabled: boolean; path: string; lines: string[] }>(
    debugLog,
    [],
  ),
  'app:reveal-debug-log': request<[], void>(debugLog, []),
  'app:copy-support-report': request<[], void>(
    mainWindow('Authentication belongs to the local Brevane windows.'),
    [],
  ),
  'app:save-bug-report': request<[description: unknown], 'saved' | 'cancelled'>(
    appWindows('Bug reports are only available in Vantor.'),
    [asGiven],
  ),
  'aion2:support-report': request<[sourceKey?: unknown], string>(
    appWindows('Support reports are only available in Vantor.'),
    [asGiven],
  ),

  'usage:get-sharing': request<[], boolean>(anyone, []),
  'usage:set-sharing': request<[enabled: boolean], boolean>(mainWindow(), [flag]),
  'ads:consent-required': request<[], boolean>(adPrivacy, []),
  'ads:open-privacy-settings': request<[tab: 'purposes' | 'vendors'], void>(adPrivacy, [
    or(oneOf('purposes', 'vendors'), 'purposes'),
  ]),

  'startup:get': request<[], boolean | null>(startup, []),
  'startup:set': request<[enabled: boolean], void>(startup, [
    orSay(boolean, 'Invalid startup setting.'),
  ]),

  'app-update:get-state': request<[], UpdateState>(updates, []),
  'app-update:check': request<[], UpdateState>(updates, []),
  'app-update:install': request<[], void>(updates, []),
  'app-update:confirm-install': request<[], boolean>(updates, []),
  'app-update:get-channel': request<[], UpdateChannel>(updates, []),
  'app-update:set-channel': request<[channel: unknown], UpdateChannel>(updates, [asGiven]),

  'vantor:take-pending-destination': request<[], Destination | null>(mainWindow(), []),

  'market:read-clipboard': request<[], string>(
    appWindows('Market imports are only available in Vantor.'),
    [],
  ),
  'loot:read-clipboard': request<[], string>(
    appWindows('Loot imports are only available in Vantor.'),
    [],
  ),
  'market:copy-whisper': request<[line: string], void>(
    appWindows('Market whispers are only available in Vantor.'),
    [orSay(matching(/^\/w [^\r\n]{0,397}$/), 'Only a whisper line can be copied.')],
  ),

  'rob-run:capture-armed': request<
    [armed: boolean],
    { state: 'armed' | 'shortcut_taken' | 'unavailable' | 'signed_out' }
  >(mainPage, [flag]),
  'rob-run:capture-outcome': request<[id: number, outcome: CaptureOutcome], boolean>(
    mainPage,
    [number, oneOf(...CAPTURE_OUTCOMES)],
    false,
  ),
};

export const appSends = {
  'usage:screen': send<[screen: unknown]>(anyone, [asGiven]),
  'usage:feature': send<[use: unknown]>(anyone, [asGiven]),
  'usage:page-shown': send<[shown: boolean]>(mainWindow(), [flag]),
  'vantor:destination-delivered': send<[]>(mainWindow(), []),
  'session-performance:sample': send<[sequence: unknown, sample: unknown]>(anyone, [
    asGiven,
    asGiven,
  ]),
};

export interface AppPushes {
  'app-update:state': [state: UpdateState];
  'vantor:open-destination': [destination: Destination];
  'vantor:tick': [];
  'session-performance:probe': [sequence: number | null];
  'rob-run:capture-frame': [frame: RobRunFrame];
}
