import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import { type AppDestination, appDestination } from '../app-destination';
import {
  type DisplayRect,
  displayRect,
  type FarmingTab,
  type OverlaySettings,
  type OverlayStatus,
  type OverlayViewport,
  type RunningApp,
  type ToolsHost,
  type ToolsStatus,
} from '../overlay/overlay';
import { OVERLAY_SIZE } from '../overlay/overlay-appearance';
import { dialogDestination, type OverlayDialogDestination } from '../overlay/overlay-dialog';
import { type PointerReport, pointerReport } from '../overlay/overlay-pointer-report';
import {
  presence,
  type SystemAlert,
  systemAlert,
  timerGroups,
  type WidgetDrag,
  type WidgetPlacement,
  widgetDrag,
  widgetPlacement,
} from '../overlay/overlay-requests';
import {
  array,
  flag,
  list,
  made,
  nullOr,
  number,
  oneOf,
  orSay,
  type Reader,
  text,
  undefinedOr,
  where,
} from '../readers';
import type { TimerGroup } from '../readings/aion2-own-timers';
import { isRecord } from '../value-rules';
import { appWindows, from, overlayWindows, request, send } from './channel';

const app = appWindows('Unexpected sender');

/** What of it is right shows only beside the settings that it changes. */
const settingsChange: Reader<Partial<OverlaySettings>> = (value) => (isRecord(value) ? value : {});

const textScale = where(
  number,
  (scale) => scale * 100 >= OVERLAY_SIZE.min && scale * 100 <= OVERLAY_SIZE.max,
);

export const overlayRequests = {
  'overlay:get-status': request<[], OverlayStatus>(app, []),
  'overlay:pointer-inside': request<[], boolean>(app, []),
  'overlay:get-viewport': request<[], OverlayViewport | null>(app, []),
  'overlay:update-settings': request<[settings: Partial<OverlaySettings>], OverlayStatus>(app, [
    settingsChange,
  ]),
  'overlay:running-apps': request<[], RunningApp[]>(app, []),
  'guide:preview-get': request<[], GuideDrawing | null>(overlayWindows(), []),
  'overlay:system-alert': request<[alert: SystemAlert], boolean>(
    from(['main', 'stage']),
    [systemAlert],
    false,
  ),
  'overlay:tools-host-get': request<[], ToolsHost>(
    from(['toolbar', 'tools'], 'Unexpected sender'),
    [],
  ),
  'overlay:tools-opacity': request<[percent: number], ToolsHost>(
    from(['toolbar', 'tools'], 'Unexpected tools opacity'),
    [orSay(number, 'Unexpected tools opacity')],
  ),
  'overlay:tools-open': request<[path: string], boolean>(from(['toolbar', 'tools']), [text], false),
  'overlay:tools-status': request<[], ToolsStatus | null>(from(['toolbar', 'tools']), []),
};

export const overlaySends = {
  'overlay:hotkey-recording': send<[recording: boolean]>(appWindows(), [flag]),
  'overlay:pointer-report': send<[report: PointerReport]>(overlayWindows(), [pointerReport]),
  'overlay:pointer-seen': send<[]>(overlayWindows(), []),
  'overlay:input-lost': send<[]>(
    from(['toolbar', 'meter', 'hps', 'buffs', 'debuffs', 'cooldowns', 'farming', 'fights']),
    [],
  ),
  'overlay:pointer-capture': send<[capture: boolean]>(from(['stage']), [flag]),
  'overlay:presence': send<[presence: { content: boolean }]>(from(['stage']), [presence]),
  'overlay:inbox-followed': send<[known: string[]]>(from(['stage']), [made(array, list(text))]),
  'overlay:widget-rect': send<[placement: WidgetPlacement]>(overlayWindows(), [widgetPlacement]),
  'overlay:widget-drag': send<[drag: WidgetDrag]>(overlayWindows(), [widgetDrag]),
  'overlay:panel-open': send<[open: boolean]>(from(['toolbar']), [flag]),
  'overlay:open-in-app': send<[destination: AppDestination]>(appWindows(), [appDestination]),
  'overlay:fights-show': send<[destination?: OverlayDialogDestination]>(appWindows(), [
    undefinedOr(dialogDestination),
  ]),
  'overlay:fights-hide': send<[]>(appWindows(), []),
  'overlay:timer-windows': send<[groups: TimerGroup[]]>(overlayWindows(), [timerGroups]),
  'overlay:timers-arrange': send<[on: boolean]>(overlayWindows(), [flag]),
  'overlay:alerts-arrange': send<[on: boolean]>(appWindows(), [flag]),
  'overlay:healing-window': send<[open: boolean]>(overlayWindows(), [flag]),
  'overlay:farming-toggle': send<[]>(from(['toolbar']), []),
  'overlay:farming-hide': send<[]>(from(['farming']), []),
  'overlay:farming-tab': send<[tab: FarmingTab]>(from(['farming']), [oneOf('session', 'pets')]),
  'overlay:tools-text-scale': send<[scale: number]>(from(['toolbar', 'tools']), [textScale]),
  'overlay:tools-context': send<[gameSlug: string | null]>(from(['toolbar']), [nullOr(text)]),
  'overlay:tools-close': send<[]>(from(['tools']), []),
  'overlay:tools-show': send<[path: string, rect: DisplayRect]>(from(['tools']), [
    text,
    displayRect,
  ]),
  'overlay:tools-place': send<[rect: DisplayRect]>(from(['tools']), [displayRect]),
  'overlay:tools-hide': send<[]>(from(['tools']), []),
};

export interface OverlayPushes {
  'overlay:status': [status: OverlayStatus];
  'overlay:viewport': [viewport: OverlayViewport];
  'overlay:shown': [];
  'overlay:input-reset': [];
  'overlay:session-changed': [];
  'overlay:toggle-panel': [];
  'overlay:close-panel': [];
  'overlay:trade-code': [code: string];
  'overlay:farming-reveal': [];
  'overlay:cursor': [cursor: { x: number; y: number }];
  'overlay:alert-opened': [id: string];
  'overlay:tools-state': [status: ToolsStatus];
  'overlay:tools-host': [host: ToolsHost];
}
