import type { BrowserWindow, BrowserWindowConstructorOptions, WebContents } from 'electron';
import type { RunningGame } from '@/main/overlay/games/running-games';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import type { AppPages } from '@/main/system/app-pages';
import type { Channels } from '@/main/system/handle';
import { hasLivePage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import type { AppDestination } from '@/shared/app-destination';
import type { PushChannel, Pushes } from '@/shared/channels';
import type { OverlayWindow } from '@/shared/channels/channel';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { GuideHandoff } from '@/shared/guide-handoff';
import {
  type DisplayRect,
  type FarmingTab,
  type GamePresence,
  isTimerGroup,
  type OverlaySettings,
  type OverlayStatus,
  type OverlayViewport,
  type OverlayWidget,
  type ToolsHost,
  type ToolsStatus,
} from '@/shared/overlay/overlay';
import {
  type DialogRequest,
  NO_DIALOG_REQUEST,
  type OverlayDialogDestination,
} from '@/shared/overlay/overlay-dialog';
import type { PointerReport } from '@/shared/overlay/overlay-pointer-report';
import type { SystemAlert } from '@/shared/overlay/overlay-requests';
import type { OwnTimers } from '@/shared/readings/aion2-own-timers';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';

export interface OverlayOptions {
  preloadPath: string;
  channels: Channels;
  pages: AppPages;
  webOrigin: string;
  mainWindow(): BrowserWindow | null;
  openInApp(destination: AppDestination): void;
  /** Hears when a supported game starts or ends; absent where nobody needs to know. */
  supportedGameChanged?(running: boolean): void;
  sessionUser(): string | null;
  followGuide(guide: GuideHandoff): void;
  toggleMeter?(): void;
  toggleApp?(): void;
  resetMeterTotal?(): void;
  /** The meter's keys work without a game as well. */
  meterHotkeyAnywhere: boolean;
  /** The player's character is in the world. */
  inWorld(): boolean;
  timedParseChanged(): void;
  introduction?: SavedChoice;
  log(event: string, fields: Record<string, unknown>): void;
  recordFeatureUse(use: { feature: string; action: string }, details?: object): void;
}

/** What an injected game offers the window that lives in it. */
export interface PanelSession {
  /** Names one run of one game. */
  key: string;
  createWindow(options: BrowserWindowConstructorOptions): Promise<BrowserWindow>;
  /** Takes the keyboard and the mouse from the game, and gives them back. */
  holdInput(): void;
  releaseInput(): void;
  /** Whether the game took its input back from this panel. */
  lostExclusiveInput(): boolean;
}

export interface InGamePanel extends PanelSession {
  /** The game's picture, with its top left corner at 0, 0. */
  viewport: DisplayRect;
  focused: boolean;
}

export interface ForegroundWindow {
  handle: bigint;
  processId: number;
}

export type ForegroundKind = 'unknown' | 'game' | 'other' | 'overlay' | 'app';

/** What the stage does with the mouse: nothing, watch it pass by, or take its clicks. */
export type MouseMode = 'ignore' | 'forward' | 'accept';

/**
 * What the overlay's modules know in common. Each field is written by the module that its group
 * names; what only one module needs stays inside that module.
 */
export interface OverlayState {
  readonly options: OverlayOptions;
  settings: OverlaySettings;
  /** Between the start and the end. */
  started: boolean;

  // Windows
  stage: BrowserWindow | null;
  /** The widgets that have a window now; timer groups stand in the order of their creation. */
  readonly widgets: Map<OverlayWidget, WidgetWindow>;
  mouseMode: MouseMode;
  /** The stage's page holds the pointer. */
  pointerCaptured: boolean;
  /** The stage's page has something to show. */
  hasContent: boolean;
  guidePreview: GuideDrawing | null;

  // Games
  /** The game that the overlay serves: none while it is off. */
  game: RunningGame | null;
  /** The game that runs, served or not. */
  presentGame: RunningGame | null;

  // Meter and arranging
  meterEnabled: boolean;
  /** The toolbar shows the meter inside itself. */
  meterDocked: boolean;
  timersArranging: boolean;
  alertsArranging: boolean;

  // Foreground window
  foreground: ForegroundWindow | null;
  /** The last one acted upon; forget it to have the next look act again. */
  handledForeground: ForegroundWindow | null;
  /** Windows without an entry are topmost: they are made so. */
  readonly topmost: WeakMap<BrowserWindow, boolean>;

  // Panel
  panelOpen: boolean;
  /** The panel was asked to open and hasn't answered yet. */
  panelHold: boolean;
  inGamePanel: InGamePanel | null;

  // Dialog and farming
  fightsOpen: boolean;
  dialogRequest: DialogRequest;
  farmingOpen: boolean;
  farmingTab: FarmingTab;
}

export function overlayState(options: OverlayOptions, settings: OverlaySettings): OverlayState {
  return {
    options,
    settings,
    started: false,
    stage: null,
    widgets: new Map(),
    mouseMode: 'ignore',
    pointerCaptured: false,
    hasContent: false,
    guidePreview: null,
    game: null,
    presentGame: null,
    meterEnabled: false,
    meterDocked: false,
    timersArranging: false,
    alertsArranging: false,
    foreground: null,
    handledForeground: null,
    topmost: new WeakMap(),
    panelOpen: false,
    panelHold: false,
    inGamePanel: null,
    fightsOpen: false,
    dialogRequest: NO_DIALOG_REQUEST,
    farmingOpen: false,
    farmingTab: 'session',
  };
}

export interface ApplyOptions {
  /** False keeps the keyboard where it is, whatever comes on screen. */
  focusOnShow?: boolean;
  /** Why the order of the windows has to be restored, if it has. */
  reorder?: string | null;
}

/** visibility.ts: who may show, and what the pages hear about it. */
export interface VisibilityOperations {
  /** Shows, hides and places everything as it should be now; call it after every change. */
  apply(options?: ApplyOptions): void;
  shouldShow(): boolean;
  steppedAside(): boolean;
  status(): OverlayStatus;
  publishStatus(force?: boolean): void;
  restoreWindowOrder(reason: string): void;
  showMeter(enabled: boolean): void;
  meterWanted(): boolean;
  meterVisible(): boolean;
  meterDetachedFromPanel(): boolean;
  publishGuidePreview(drawing: GuideDrawing | null): void;
  publishHiddenCube(sighting: HiddenCubeSighting): void;
  tellWidgets<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void;
}

/** What the overlay does besides showing everything when something happens to a widget's page. */
export interface WidgetEvents {
  load?(): void;
  gone?(): void;
  switchable?: boolean;
}

/** stage-window.ts: the windows that exist. */
export interface WindowOperations {
  /** Makes the windows that there is something to show in by now. */
  openWindows(): void;
  createWidget(id: OverlayWidget, events?: WidgetEvents): WidgetWindow;
  destroyWidget(id: OverlayWidget): void;
  destroyWindows(): void;
  setHealingWindow(open: boolean): void;
  setTimerWindows(groups: readonly OverlayWidget[]): void;
  closeTimersArrange(): void;
  closeAlertsArrange(): void;
}

/** stage-placement.ts */
export interface PlacementOperations {
  /** Chooses the stage's display and tells every widget its displays. */
  fitDisplay(): void;
  placeStage(): void;
  /** Where the stage's page draws; null until there is a display for it. */
  stageViewport(): OverlayViewport | null;
  /** The stage's page lost its viewport and needs it again. */
  forgetStageViewport(): void;
  setMouseMode(mode: MouseMode): void;
  /** Takes the mouse while the page holds the pointer, and else lets it through. */
  applyMouseMode(): void;
}

/** overlay.ts */
export interface LifeOperations {
  /** Ends every window, key and timer; more than once is harmless. */
  stop(): void;
}

/** settings.ts */
export interface SettingsOperations {
  updateSettings(input: unknown): OverlayStatus;
  /** Writes changes that still wait for it. */
  finishSaving(): void;
}

/** games-watch.ts */
export interface GamesOperations {
  /** Returns its stop. */
  watchGames(): () => void;
  /** Looks for a game right now and serves it; for changed settings. */
  rescanGames(): void;
  startingUp(): boolean;
  gamePresence(): GamePresence;
}

/** foreground-watch.ts and input-watch.ts */
export interface InputOperations {
  /**
   * Follows the mouse over the widgets, the foreground window on Windows and the app's windows
   * losing the focus. The stop it returns also forgets the foreground and a pending reordering.
   */
  followInput(): () => void;
  readForeground(): void;
  foregroundKind(foreground?: ForegroundWindow | null): ForegroundKind;
  gameHasKeyboard(): boolean;
  wantsTop(window: BrowserWindow, kind: ForegroundKind): boolean;
  applyTopmost(moved?: boolean): void;
  /** Puts a window behind the foreground window. */
  demote(window: BrowserWindow): void;
  resetOverlayInput(): void;
  restoreWindowOrderLater(reason: string): void;
  /** Every widget's window calls it when it comes on screen. */
  widgetShown(id: OverlayWidget): void;
  pointerSeen(pageId: number): void;
  pointerInside(pageId: number): boolean;
  /** A widget's page noticed presses that never reached it. */
  pressesLost(pageId: number): void;
  logPointer(pageId: number, report: PointerReport): void;
}

export type HotkeyStatus = Pick<
  OverlayStatus,
  | 'farmingHotkeyAvailable'
  | 'petHuntingHotkeyAvailable'
  | 'hotkeyAvailable'
  | 'appHotkeyAvailable'
  | 'panelToggleCommand'
  | 'meterHotkeyAvailable'
  | 'meterResetHotkeyAvailable'
>;

/** hotkeys.ts */
export interface HotkeyOperations {
  /** The keys of the panel and the widgets. */
  registerHotkey(): void;
  unregisterHotkey(): void;
  registerAppHotkey(): void;
  disposeAppHotkey(): void;
  workingAppHotkey(): string | null;
  /** While the player records a new key on this page, every key is free to be pressed. */
  setHotkeyRecording(recording: boolean, page: WebContents): void;
  /** The game keeps or frees the widgets' keys; registers again only when that changed. */
  followKeyboard(): void;
  hotkeyStatus(): HotkeyStatus;
}

/** farming-window.ts */
export interface FarmingOperations {
  farmingWanted(): boolean;
  toggleFarming(tab?: FarmingTab): void;
  showFarmingTab(tab: FarmingTab): void;
  closeFarming(): void;
}

/** dialog.ts and system-alerts.ts */
export interface DialogOperations {
  /** `keyboard` is true unless it says otherwise. */
  openDialog(destination: OverlayDialogDestination, keyboard?: boolean): void;
  closeDialog(): void;
  introduceOverlay(): void;
  logShown(id: OverlayWidget): void;
  /** Answers whether a notification was shown. */
  showSystemAlert(alert: SystemAlert): boolean;
}

/** tools.ts */
export interface ToolsOperations {
  openTool(path: string): boolean;
  closeTool(): void;
  publishTools(): void;
  toolsHost(): ToolsHost;
  publishToolsHost(): void;
  toolsStatus(): ToolsStatus;
  /** A tool is open and belongs to the game that is played. */
  toolWanted(): boolean;
  showTool(path: string, bounds: DisplayRect): void;
  placeTool(bounds: DisplayRect): void;
  hideTool(): void;
  setToolsOpacity(percent: number): void;
  setToolsTextScale(scale: number): void;
  setToolsContext(gameSlug: string | null): void;
  /** The next opening counts again, even of the same tool. */
  forgetCountedTool(): void;
  /** Ends the view and its window, and forgets what the toolbar chose. */
  destroyTools(): void;
}

/** panel.ts */
export interface PanelOperations {
  /** Moves the toolbar into games that let it in; the stop it returns forgets the game's panel. */
  followInGamePanel(): () => void;
  /** The overlay was switched on or off. */
  refreshInGamePanel(): void;
  togglePanel(): void;
  setPanelOpen(open: boolean): void;
  closePanel(): void;
  openTradeBoard(code: string): void;
  showsWarcraft(): boolean;
}

/** meter-feeds.ts */
export interface FeedOperations {
  publishMeter(status: MeterStatus, force?: boolean): void;
  publishPvp(status: PvpStatus, force?: boolean): void;
  publishOwnTimers(timers: OwnTimers | null): void;
  /** Sends a widget the latest figures whether it draws them or not. */
  restoreMeter(id: OverlayWidget): void;
  /** Sends the latest figures to the widgets that draw them only now. */
  catchUpFeeds(): void;
  /** Another account: forgets the figures and tells the widgets that there are none. */
  clearFeeds(): void;
}

/**
 * What the modules of the overlay ask of each other. Each is made by a function of the state and of
 * these operations; those of another module are there once all are made, so call them through this
 * record and never while a module is being made.
 */
export interface OverlayOperations
  extends LifeOperations,
    VisibilityOperations,
    WindowOperations,
    PlacementOperations,
    SettingsOperations,
    GamesOperations,
    InputOperations,
    HotkeyOperations,
    FarmingOperations,
    DialogOperations,
    ToolsOperations,
    PanelOperations,
    FeedOperations {}

/** The live widgets from the lowest to the highest. */
export function orderedWidgets({ widgets }: OverlayState): WidgetWindow[] {
  const timers = [...widgets.keys()].filter(isTimerGroup);
  const order = ['toolbar', 'meter', 'hps', ...timers, 'farming', 'fights', 'tools'] as const;
  return order.flatMap((id) => widgets.get(id) ?? []);
}

/** Every live window of the overlay, from the lowest to the highest. */
export function overlayWindows(state: OverlayState): BrowserWindow[] {
  const windows = [state.stage, ...orderedWidgets(state).map((widget) => widget.window)];
  return windows.filter(hasLivePage);
}

/** Which of the overlay's windows a page belongs to. */
export function windowName(state: OverlayState, pageId: number): OverlayWindow | null {
  const { stage } = state;
  if (hasLivePage(stage) && stage.webContents.id === pageId) return 'stage';
  return orderedWidgets(state).find((widget) => widget.senderId() === pageId)?.id ?? null;
}

/** Where a window is, for the support log. */
export function windowPlace(window: BrowserWindow | null | undefined) {
  if (!window || window.isDestroyed()) return null;
  if (!window.isVisible()) return 'hidden';
  const { x, y, width, height } = window.getBounds();
  return [x, y, width, height];
}

export function stageMouse({ stage, mouseMode }: OverlayState): MouseMode | 'hidden' {
  return hasLivePage(stage) && stage.isVisible() ? mouseMode : 'hidden';
}
