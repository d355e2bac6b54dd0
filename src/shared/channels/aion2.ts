import type { CollectorStatus } from '../capture/aion2-collector-status';
import type { FrameRecordingStatus } from '../capture/aion2-frame-recording';
import type { Aion2GameDetection } from '../capture/aion2-game-detection';
import type { TrafficSample } from '../capture/aion2-traffic-sample';
import type { CaptureInstallState, MeterSetup, NpcapStatus } from '../capture/meter-setup';
import type { CombatCatalogStatus } from '../fights/aion2-combat-catalog';
import {
  type CombatHistoryReply,
  SOURCE_KEY,
  type StoredCombat,
} from '../fights/aion2-combat-summary';
import type { EncounterSnapshot } from '../fights/aion2-encounter';
import type { MeterStatus } from '../fights/aion2-meter-status';
import type { SentMeterStatus } from '../fights/meter-details';
import type { MeterInspection } from '../fights/meter-hud-status';
import { boolean, flag, matching, oneOf, orSay, text, textUpTo, whole } from '../readers';
import type { DaevanionBoards } from '../readings/aion2-daevanion';
import type { OwnFieldBossMap } from '../readings/aion2-field-boss-map';
import type { OwnTimers } from '../readings/aion2-own-timers';
import type { MapRelease } from '../readings/aion2-pet-map';
import type { PetCollection } from '../readings/aion2-pets';
import type { PvpShare } from '../readings/aion2-pvp';
import type { PvpStatus } from '../readings/aion2-pvp-status';
import { FARMING_COMMANDS, type FarmingCommand, type FarmingSession } from '../readings/farming';
import type { HiddenCubeSighting } from '../readings/hidden-cubes';
import { appWindows, asGiven, from, mainWindow, overlayWindows, request, send } from './channel';

const meter = 'Only local Vantor windows can access the meter.';
const petHunting = appWindows('Pet collections belong to Vantor.');
const farming = appWindows('Farming sessions belong to Vantor.');
const history = appWindows('Combat history is only available in Vantor.');
const fightImages = appWindows('Fight images are saved from Vantor.');
const frameRecording = appWindows('Frame recording is only available in Vantor.');
const pvp = from(
  ['meter', 'toolbar', 'fights'],
  'PvP sessions belong to the meter and its session dialog.',
);
const sourceKey = orSay(matching(SOURCE_KEY), 'Invalid combat key');

export const aion2Requests = {
  'aion2:encounter-get': request<[], EncounterSnapshot | null>(appWindows(meter), []),
  'aion2:encounter-start': request<[], EncounterSnapshot>(appWindows(meter), []),
  'aion2:encounter-stop': request<[], null>(appWindows(meter), []),
  'aion2:meter-get': request<[], MeterStatus>(appWindows(meter), []),
  'aion2:meter-inspection': request<[], MeterInspection>(appWindows(meter), []),
  'aion2:meter-show': request<[visible: unknown], MeterStatus>(appWindows(meter), [asGiven]),
  'aion2:meter-presence': request<[present: unknown], null>(appWindows(meter), [asGiven]),
  'aion2:meter-reset': request<[], MeterStatus>(appWindows(meter), []),
  'aion2:meter-restart': request<[], MeterStatus>(appWindows(meter), []),

  'aion2:collector-status': request<[], CollectorStatus>(
    mainWindow('Collector status is only available in Vantor.'),
    [],
  ),
  'aion2:collector-start': request<[], CollectorStatus>(
    mainWindow('Collector check is only available in the main window.'),
    [],
  ),
  'aion2:game-detection': request<[], Aion2GameDetection>(
    mainWindow('Game detection is only available in the main window.'),
    [],
  ),
  'aion2:traffic-sample': request<[damageFrames: boolean, identityWatch: boolean], TrafficSample>(
    mainWindow('Traffic sampling is only available in the main window.'),
    [flag, flag],
  ),
  'aion2:npcap-status': request<[], NpcapStatus>(
    mainWindow('Npcap check is only available in the main window.'),
    [],
  ),
  'aion2:npcap-install': request<[], CaptureInstallState>(
    appWindows('Npcap install starts only from Vantor.'),
    [],
  ),
  'aion2:npcap-install-status': request<[], CaptureInstallState>(
    appWindows('Npcap install status is only available in Vantor.'),
    [],
  ),
  'aion2:open-npcap-download': request<[], void>(
    appWindows('Npcap download opens only from Vantor.'),
    [],
  ),
  'aion2:setup-status': request<[], MeterSetup>(
    appWindows('Damage meter setup is only available in Vantor.'),
    [],
  ),
  'aion2:frame-recording': request<[enabled: unknown, metadata?: unknown], FrameRecordingStatus>(
    frameRecording,
    [asGiven, asGiven],
  ),
  'aion2:frame-recording-status': request<[], FrameRecordingStatus & { available: boolean }>(
    frameRecording,
    [],
  ),

  'aion2:fight-image-save': request<[area: unknown, name: unknown], { file: string }>(fightImages, [
    asGiven,
    asGiven,
  ]),
  'aion2:fight-image-show': request<[file: unknown], void>(fightImages, [asGiven]),
  'aion2:combat': request<[sourceKey: string], StoredCombat | null>(history, [sourceKey]),
  'aion2:combat-history': request<
    [knownRevision?: unknown, heldFights?: unknown],
    CombatHistoryReply
  >(history, [asGiven, asGiven]),
  'aion2:combat-delete': request<[sourceKey: string], void>(history, [sourceKey]),
  'aion2:combat-clear': request<[], { removed: number; kept: number }>(history, []),
  'aion2:combat-favorite': request<[sourceKey: string, favorite: boolean], void>(history, [
    sourceKey,
    orSay(boolean, 'A favorite is on or off.'),
  ]),
  'aion2:combat-backup': request<[sourceKey: string], { uploadId: string; replaced: boolean }>(
    history,
    [sourceKey],
  ),
  'aion2:combat-publish': request<[sourceKey: string], { state: string }>(history, [sourceKey]),
  'aion2:combat-unpublish': request<[sourceKey: string], unknown>(history, [sourceKey]),
  'aion2:combat-catalog': request<[], CombatCatalogStatus>(
    appWindows('The combat catalog is only available in Vantor.'),
    [],
  ),

  'aion2:own-pets': request<[], PetCollection | null>(petHunting, []),
  'aion2:nearby-monsters': request<[], number[]>(petHunting, []),
  'aion2:pet-map': request<[], MapRelease>(appWindows('Pet maps belong to Vantor.'), []),
  'aion2:own-timers': request<[], OwnTimers | null>(
    appWindows('Buffs and cooldowns belong to Vantor.'),
    [],
  ),
  'aion2:own-daevanion': request<[], DaevanionBoards | null>(
    appWindows('Daevanion boards belong to Vantor.'),
    [],
  ),
  'aion2:field-boss-map': request<[], OwnFieldBossMap | null>(overlayWindows(), []),
  'aion2:farming': request<[], FarmingSession | null>(farming, []),
  'aion2:farming-command': request<[command: FarmingCommand], FarmingSession | null>(farming, [
    orSay(oneOf(...FARMING_COMMANDS), 'Unknown farming command.'),
  ]),
  'aion2:farming-history': request<[], FarmingSession[]>(farming, []),
  'aion2:farming-forget': request<[startedAt: number], FarmingSession[]>(farming, [
    orSay(whole(Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER), 'Unknown farming session.'),
  ]),
  'aion2:pvp': request<[], PvpStatus>(pvp, []),
  'aion2:pvp-command': request<[command: 'start' | 'finish'], PvpStatus>(pvp, [
    orSay(oneOf('start', 'finish'), 'Unknown PvP session command.'),
  ]),
  'aion2:pvp-share': request<[sessionId: string, characterId: string], PvpShare>(pvp, [
    orSay(text, 'Unknown PvP session or character.'),
    orSay(textUpTo(64), 'Unknown PvP session or character.'),
  ]),
  'aion2:pvp-revoke': request<[sharedSessionId: string], void>(pvp, [
    orSay(textUpTo(64), 'Unknown shared session.'),
  ]),
};

export const aion2Sends = {
  'aion2:hud-reading': send<[reading: unknown]>(overlayWindows(), [asGiven]),
};

export interface Aion2Pushes {
  'aion2:meter': [status: SentMeterStatus];
  'aion2:collector-status': [status: CollectorStatus];
  'aion2:npcap-install': [state: CaptureInstallState];
  'aion2:setup-status-changed': [setup: MeterSetup];
  'aion2:frame-recording-status': [status: FrameRecordingStatus];
  'aion2:own-timers': [timers: OwnTimers | null];
  'aion2:field-boss-map': [map: OwnFieldBossMap | null];
  'aion2:hidden-cube': [sighting: HiddenCubeSighting];
  'aion2:pvp': [status: PvpStatus];
}
