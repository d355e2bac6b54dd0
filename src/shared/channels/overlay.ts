import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import { type AppDestination, validDestination } from '../app-destination';
import type {
  DisplayRect,
  FarmingTab,
  OverlaySettings,
  OverlayStatus,
  OverlayViewport,
  RunningApp,
  ToolsHost,
  ToolsStatus,
} from '../overlay/overlay';
import { OVERLAY_SIZE } from '../overlay/overlay-appearance';
import { type OverlayDialogDestination, validDialogDestination } from '../overlay/overlay-dialog';
import { type PointerReport, validPointerReport } from '../overlay/overlay-pointer-report';
import {
  type SystemAlert,
  validPresence,
  validRect,
  validSystemAlert,
  validTimerGroups,
  validWidgetDrag,
  validWidgetPlacement,
  type WidgetDrag,
  type WidgetPlacement,
} from '../overlay/overlay-requests';
import type { TimerGroup } from '../readings/aion2-own-timers';
import { isRecord } from '../value-rules';
import {
  appWindows,
  isTrue,
  number,
  oneOf,
  only,
  optional,
  overlayWindows,
  type Rebuild,
  request,
  send,
  text,
} from './channel';

const app = appWindows('Unexpected sender');

/** A message that makes no sense is dropped, or gets the channel's neutral answer. */
function valid<Value>(clean: (value: unknown) => Value | null): Rebuild<Value> {
  return (value) => {
    const rebuilt = clean(value);
    if (rebuilt === null) throw new Error('Unexpected message');
    return rebuilt;
  };
}

/** What of it is right shows only beside the settings that it changes. */
const settingsChange: Rebuild<Partial<OverlaySettings>> = (value) => (isRecord(value) ? value : {});

const textOrNull: Rebuild<string | null> = (value) =>
  value === null ? null : text('Unexpected game')(value);

const textScale = valid((value) => {
  const percent = typeof value === 'number' ? value * 100 : Number.NaN;
  return percent >= OVERLAY_SIZE.min && percent <= OVERLAY_SIZE.max ? (value as number) : null;
});

const toolPath = text('Unknown tool');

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
    only(['main', 'stage']),
    [valid(validSystemAlert)],
    false,
  ),
  'overlay:tools-host-get': request<[], ToolsHost>(
    only(['toolbar', 'tools'], 'Unexpected sender'),
    [],
  ),
  'overlay:tools-opacity': request<[percent: number], ToolsHost>(
    only(['toolbar', 'tools'], 'Unexpected tools opacity'),
    [number('Unexpected tools opacity')],
  ),
  'overlay:tools-open': request<[path: string], boolean>(
    only(['toolbar', 'tools']),
    [toolPath],
    false,
  ),
  'overlay:tools-status': request<[], ToolsStatus | null>(only(['toolbar', 'tools']), []),
};

export const overlaySends = {
  'overlay:hotkey-recording': send<[recording: boolean]>(appWindows(), [isTrue]),
  'overlay:pointer-report': send<[report: PointerReport]>(overlayWindows(), [
    valid(validPointerReport),
  ]),
  'overlay:pointer-seen': send<[]>(overlayWindows(), []),
  'overlay:input-lost': send<[]>(
    only(['toolbar', 'meter', 'hps', 'buffs', 'debuffs', 'cooldowns', 'farming', 'fights']),
    [],
  ),
  'overlay:pointer-capture': send<[capture: boolean]>(only(['stage']), [isTrue]),
  'overlay:presence': send<[presence: { content: boolean }]>(only(['stage']), [
    valid(validPresence),
  ]),
  'overlay:inbox-followed': send<[known: string[]]>(only(['stage']), [
    valid((ids) => (Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : null)),
  ]),
  'overlay:widget-rect': send<[placement: WidgetPlacement]>(overlayWindows(), [
    valid(validWidgetPlacement),
  ]),
  'overlay:widget-drag': send<[drag: WidgetDrag]>(overlayWindows(), [valid(validWidgetDrag)]),
  'overlay:panel-open': send<[open: boolean]>(only(['toolbar']), [isTrue]),
  'overlay:open-in-app': send<[destination: AppDestination]>(appWindows(), [
    valid(validDestination),
  ]),
  'overlay:fights-show': send<[destination?: OverlayDialogDestination]>(appWindows(), [
    optional(valid(validDialogDestination)),
  ]),
  'overlay:fights-hide': send<[]>(appWindows(), []),
  'overlay:timer-windows': send<[groups: TimerGroup[]]>(overlayWindows(), [
    valid(validTimerGroups),
  ]),
  'overlay:timers-arrange': send<[on: boolean]>(overlayWindows(), [isTrue]),
  'overlay:alerts-arrange': send<[on: boolean]>(appWindows(), [isTrue]),
  'overlay:healing-window': send<[open: boolean]>(overlayWindows(), [isTrue]),
  'overlay:farming-toggle': send<[]>(only(['toolbar']), []),
  'overlay:farming-hide': send<[]>(only(['farming']), []),
  'overlay:farming-tab': send<[tab: FarmingTab]>(only(['farming']), [
    oneOf(['session', 'pets'], 'Unknown tab'),
  ]),
  'overlay:tools-text-scale': send<[scale: number]>(only(['toolbar', 'tools']), [textScale]),
  'overlay:tools-context': send<[gameSlug: string | null]>(only(['toolbar']), [textOrNull]),
  'overlay:tools-close': send<[]>(only(['tools']), []),
  'overlay:tools-show': send<[path: string, rect: DisplayRect]>(only(['tools']), [
    toolPath,
    valid(validRect),
  ]),
  'overlay:tools-place': send<[rect: DisplayRect]>(only(['tools']), [valid(validRect)]),
  'overlay:tools-hide': send<[]>(only(['tools']), []),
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
