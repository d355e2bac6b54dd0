import type { GuideDrawing } from '@/lib/aion2-guides/snapshot';
import type {
  OverlayStatus,
  OverlayViewport,
  RunningApp,
  ToolsHost,
  ToolsStatus,
} from '../overlay';
import {
  appWindows,
  asGiven,
  isTrue,
  number,
  only,
  overlayWindows,
  request,
  send,
  text,
} from './channel';

const app = appWindows('Unexpected sender');

export const overlayRequests = {
  'overlay:get-status': request<[], OverlayStatus>(app, []),
  'overlay:pointer-inside': request<[], boolean>(app, []),
  'overlay:get-viewport': request<[], OverlayViewport | null>(app, []),
  'overlay:update-settings': request<[settings: unknown], OverlayStatus>(app, [asGiven]),
  'overlay:running-apps': request<[], RunningApp[]>(app, []),
  'guide:preview-get': request<[], GuideDrawing | null>(overlayWindows(), []),
  'overlay:system-alert': request<[alert: unknown], boolean>(only(['stage']), [asGiven], false),
  'overlay:tools-host-get': request<[], ToolsHost>(
    only(['toolbar', 'tools'], 'Unexpected sender'),
    [],
  ),
  'overlay:tools-opacity': request<[opacity: number], ToolsHost>(
    only(['toolbar', 'tools'], 'Unexpected tools opacity'),
    [number('Unexpected tools opacity')],
  ),
  'overlay:tools-open': request<[path: string], boolean>(
    only(['toolbar', 'tools']),
    [text('Unknown tool')],
    false,
  ),
  'overlay:tools-status': request<[], ToolsStatus | null>(only(['toolbar', 'tools']), []),
};

export const overlaySends = {
  'overlay:hotkey-recording': send<[recording: boolean]>(appWindows(), [isTrue]),
  'overlay:pointer-report': send<[report: unknown]>(overlayWindows(), [asGiven]),
  'overlay:pointer-seen': send<[]>(overlayWindows(), []),
  'overlay:input-lost': send<[]>(
    only(['toolbar', 'meter', 'hps', 'buffs', 'debuffs', 'cooldowns', 'farming', 'fights']),
    [],
  ),
  'overlay:pointer-capture': send<[capture: boolean]>(only(['stage']), [isTrue]),
  'overlay:presence': send<[presence: unknown]>(only(['stage']), [asGiven]),
  'overlay:widget-rect': send<[placement: unknown]>(overlayWindows(), [asGiven]),
  'overlay:widget-drag': send<[drag: unknown]>(overlayWindows(), [asGiven]),
  'overlay:panel-open': send<[open: boolean]>(only(['toolbar']), [isTrue]),
  'overlay:open-in-app': send<[destination: unknown]>(appWindows(), [asGiven]),
  'overlay:fights-show': send<[destination?: unknown]>(appWindows(), [asGiven]),
  'overlay:fights-hide': send<[]>(appWindows(), []),
  'overlay:timer-windows': send<[groups: unknown]>(overlayWindows(), [asGiven]),
  'overlay:timers-arrange': send<[on: boolean]>(overlayWindows(), [isTrue]),
  'overlay:alerts-arrange': send<[on: boolean]>(appWindows(), [isTrue]),
  'overlay:healing-window': send<[open: boolean]>(overlayWindows(), [isTrue]),
  'overlay:farming-toggle': send<[]>(only(['toolbar']), []),
  'overlay:farming-hide': send<[]>(only(['farming']), []),
  'overlay:farming-tab': send<[tab: unknown]>(only(['farming']), [asGiven]),
  'overlay:tools-text-scale': send<[scale: number]>(only(['toolbar', 'tools']), [
    number('Unexpected text scale'),
  ]),
  'overlay:tools-context': send<[game: unknown]>(only(['toolbar']), [asGiven]),
  'overlay:tools-close': send<[]>(only(['tools']), []),
  'overlay:tools-show': send<[path: string, rect: unknown]>(only(['tools']), [
    text('Unknown tool'),
    asGiven,
  ]),
  'overlay:tools-place': send<[rect: unknown]>(only(['tools']), [asGiven]),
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
