/*
 * Drives one page of the browser over its DevTools session and shows it to the app with the
 * methods and events of Electron's web contents. The constructor starts opening the page, and
 * calls that need it wait for that promise. DevTools events then update the frames, script
 * contexts, address and history kept here and go out again as app events. Messages between app and
 * page pass through a bridge script that runs in its own world. A load begins in loadURL and is
 * settled by whatever comes first: the load event, a failure, a newer load or the end of the page.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { serialize } from 'node:v8';
import type Electron from 'electron';
import { browser, keepOutsidePage, type PageOwner, pageOwners } from '../browser/browser';
import { type ChromiumPage, FIRST_PAGE, type TargetInfo } from '../browser/chromium';
import { evaluate } from '../browser/devtools-pipe';
import { pageFigures } from '../browser/process-figures';
import { nativeImage } from '../desktop/native-image';
import { noteFailure, shellState } from '../desktop/shell-state';
import { type Session, session } from '../network/session';
import { system } from '../system';
import { screen } from '../windows/screen';
import { createCodec, PLAIN } from './codec';
import { answerRequest, type PageFrame, receiveMessage } from './ipc-main';
import {
  BINDING,
  BRIDGE_WORLD,
  type PageKey,
  pageScripts,
  type ToBridge,
  type ToMain,
} from './page-runtime';
import { shellEvent } from './shell-event';

/**
 * The part of Electron's own type that the class below is checked against, so a signature that
 * drifts from it fails to compile.
 */
type RealContents = Pick<
  Electron.WebContents,
  | 'id'
  | 'send'
  | 'isDestroyed'
  | 'isLoading'
  | 'getURL'
  | 'getTitle'
  | 'getOSProcessId'
  | 'loadURL'
  | 'loadFile'
  | 'reload'
  | 'close'
  | 'forcefullyCrashRenderer'
  | 'insertCSS'
  | 'removeInsertedCSS'
  | 'executeJavaScript'
  | 'setZoomFactor'
  | 'getZoomFactor'
  | 'setBackgroundThrottling'
  | 'getBackgroundThrottling'
  | 'setWindowOpenHandler'
  | 'capturePage'
  | 'focus'
  | 'isFocused'
>;

/**
 * The url comes without its fragment. An unreachableUrl is there only when the browser shows an
 * error page, and holds the address that was wanted.
 */
interface FrameReport {
  id: string;
  url: string;
  urlFragment?: string;
  unreachableUrl?: string;
}

/**
 * The name tells the bridge's world from the page's own, and the frameId ties a script context to
 * its frame.
 */
interface Context {
  id: number;
  name: string;
  auxData: { frameId: string; isDefault: boolean };
}

/** What the window around the page does for it. */
export interface ContentsHost {
  /** Whether people can move the real window: then the page tells of it. */
  isReal: boolean;
  /** The page opens only after this. */
  after: Promise<unknown>;
  focus(): void;
  isFocused(): boolean;
  /** A person moved, sized, focused or left the real window. */
  reported(event: 'focus' | 'blur' | 'place'): void;
  /** A person closed the real window: may it go? */
  mayClose(): boolean;
}

/**
 * Console types that are not listed, such as "log", count as "info" where this is read.
 */
const LEVELS: Record<string, 'info' | 'warning' | 'error' | 'debug'> = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
};

const codec = createCodec();
/**
 * Filled by the constructor and emptied by #finish, so a page that starts again after gone() stays
 * listed under the same id.
 */
const all = new Map<number, WebContents>();
let lastId = 0;

export const webContents = {
  getAllWebContents: () => [...all.values()],
};

/** One page of the app: a page of the browser, seen through its DevTools session. */
export class WebContents extends EventEmitter implements RealContents, PageOwner {
  readonly id = ++lastId;
  readonly session: Session;
  /**
   * One object for the whole life of the contents. Its empty url means that no document has been
   * accepted yet, and several handlers below stay quiet until that changes.
   */
  readonly mainFrame: PageFrame = { url: '' };
  /**
   * Both answer at once from the last history that was read, without asking the browser.
   */
  readonly navigationHistory = {
    canGoBack: () => this.#history.index > 0,
    canGoForward: () => this.#history.index < this.#history.length - 1,
  };

  readonly #host: ContentsHost;
  readonly #preferences: Electron.WebPreferences;
  /**
   * Not readonly: gone() puts a new page here, so wait for the field again in each call instead of
   * keeping an old result.
   */
  #page: Promise<ChromiumPage>;
  readonly #frames = new Map<string, PageFrame>();
  /**
   * Tells which frame a message came from, since a binding call carries only the number of its
   * script context.
   */
  readonly #contexts = new Map<number, { frameId: string; isBridge: boolean }>();
  #targetId: string | null = null;
  #devtools: ChromiumPage['devtools'] | null = null;
  /**
   * The bridge of the main frame's present document. It is null between documents, and messages
   * without another target are dropped then.
   */
  #bridge: number | null = null;
  /**
   * Counted without the empty page that the browser begins with.
   */
  #history = { index: 0, length: 0 };
  #title = '';
  #address = '';
  #pid = 0;
  #zoom = 1;
  #throttling: boolean;
  #hidden = false;
  #loading = false;
  /** Whether the app has loaded anything: the empty page before that is none of its business. */
  #began = false;
  #destroyed = false;
  #lastStyle = 0;
  /** The address of a load that the app asked for itself: nobody is asked about it again. */
  #asked: string | null = null;
  /**
   * The one request to pause document loads, shared by later callers. It belongs to one DevTools
   * session, so a reopened page must begin with null.
   */
  #watched: Promise<unknown> | null = null;
  /**
   * The load still waiting for its outcome. Settling it clears the field, unless a newer load has
   * already taken its place.
   */
  #load: { url: string; settle: (error: Error | null) => void } | null = null;
  #documentFailed = false;
  /** Known of pages outside the default partition. */
  #httpStatus = -1;
  /**
   * Page.windowOpen tells the name and features of a new window, and opened() reads them here when
   * the page itself turns up.
   */
  #lastOpening = { url: 'about:blank', windowName: '', windowFeatures: [] as string[] };
  #openHandler: Parameters<Electron.WebContents['setWindowOpenHandler']>[0] | null = null;

  constructor(preferences: Electron.WebPreferences, host: ContentsHost) {
    super();
    if (
      preferences.sandbox === false &&
      shellState.hasParentChannel &&
      system().breaksOnParentChannel
    ) {
      throw new Error(
        'A page outside the sandbox ends at once: the app has a channel to its parent',
      );
    }
    this.#host = host;
    this.#throttling = preferences.backgroundThrottling ?? true;
    this.session =
      (preferences.session as unknown as Session | undefined) ??
      (preferences.partition
        ? session.fromPartition(preferences.partition)
        : session.defaultSession);
    all.set(this.id, this);
    this.#preferences = preferences;
    // This comes last because #open runs up to its first wait within this call and already reads
    // the preferences and the host.
    this.#page = this.#open();
  }

  /** The page in the browser, once there is one. */
  get page() {
    return this.#page;
  }

  get targetId() {
    return this.#targetId;
  }

  #open() {
    const page = this.#prepare(this.#preferences);
    // This handler only logs. Callers that wait for the returned promise still get the error, and
    // without the handler a failed opening that nobody waits for would be an unhandled rejection.
    page.catch((error: Error) => {
      if (!this.#destroyed) console.error('[shell] a page could not be opened:', error.message);
    });
    return page;
  }

  async #prepare(preferences: Electron.WebPreferences) {
    // Read before the first wait, so the file's content is fixed when the page is asked for. A
    // file that can't be read rejects the promise instead of throwing from the constructor.
    const preload = preferences.preload ? readFileSync(preferences.preload, 'utf8') : null;
    await this.#host.after;
    const chromium = await browser();
    const page = await chromium.openPage();
    // close() may have been called during the waits above. It does nothing more when the opening
    // fails, so the fresh browser page has to be closed here.
    if (this.#destroyed) {
      void chromium.closePage(page.targetId);
      throw new Error('The page was closed before it opened.');
    }
    const { devtools, targetId } = page;
    this.#targetId = targetId;
    this.#devtools = devtools;
    pageOwners.set(targetId, this);
    this.#frames.set(targetId, this.mainFrame);
    // The listeners must be in place before the commands below, because Runtime.enable makes the
    // browser report the script contexts that exist already.
    this.#follow(page);
    const scripts = pageScripts(preload, {
      argv: [process.execPath, '--type=renderer', ...(preferences.additionalArguments ?? [])],
      arch: process.arch,
      platform: process.platform,
      subframes: preferences.nodeIntegrationInSubFrames ?? false,
      reportsWindow: this.#host.isReal,
      hiddenPace: this.#throttling ? Number(process.env.BV_SHELL_HIDDEN_PACE ?? 1) : 0,
    });
    devtools.tell('Page.enable');
    devtools.tell('Runtime.enable');
    devtools.tell('Runtime.addBinding', { name: BINDING, executionContextName: BRIDGE_WORLD });
    // The page is handed out only after both scripts are registered. A navigation sent earlier
    // could bring up a document without its preload script or bridge.
    await Promise.all([
      devtools.send('Page.addScriptToEvaluateOnNewDocument', { source: scripts.page }),
      devtools.send('Page.addScriptToEvaluateOnNewDocument', {
        source: scripts.bridge,
        worldName: BRIDGE_WORLD,
      }),
      this.session.follow(chromium, devtools),
    ]);
    return page;
  }

  #follow({ devtools, targetId }: ChromiumPage) {
    // The top frame of a page has the same id as its target.
    const isMain = (frameId: string) => frameId === targetId;

    devtools.on<{ frameId: string }>('Page.frameAttached', ({ frameId }) => {
      if (!this.#frames.has(frameId)) this.#frames.set(frameId, { url: '' });
    });
    devtools.on<{ frameId: string }>('Page.frameDetached', ({ frameId }) => {
      this.#frames.delete(frameId);
    });
    // A new document has taken over a frame. The check below skips the browser's first empty page,
    // yet lets the same address through when the app asked for it. The fragment is added back:
    // "page.html" with "#part" becomes "page.html#part".
    devtools.on<{ frame: FrameReport }>('Page.frameNavigated', ({ frame }) => {
      // The page that the browser itself begins with may still be on its way.
      if (this.mainFrame.url === '' && isEmptyPage(frame.url) && this.#load?.url !== frame.url) {
        return;
      }
      // The frame's object is kept and only its url changes, so whoever holds it sees the new
      // address.
      const known = this.#frames.get(frame.id) ?? { url: '' };
      this.#frames.set(frame.id, known);
      known.url = frame.url + (frame.urlFragment ?? '');
      if (isMain(frame.id)) {
        // On an error page the app still sees the address it wanted, not the browser's own one.
        this.#address = frame.unreachableUrl ?? known.url;
        // From the first main document on, further document loads are paused and shown to the
        // app's listeners.
        void this.#watchNavigation();
        this.#documentFailed = Boolean(frame.unreachableUrl);
        if (!this.#documentFailed) {
          this.emit('did-navigate', shellEvent(), this.#address, this.#httpStatus, '');
        }
      }
      // A load the app asked for has its own answer with the exact reason.
      if (frame.unreachableUrl && !(isMain(frame.id) && this.#load)) {
        this.#failed('ERR_FAILED', frame.unreachableUrl, isMain(frame.id));
      }
    });
    devtools.on<{ type: string; frameId: string; response: { status: number } }>(
      'Network.responseReceived',
      ({ type, frameId, response }) => {
        if (type === 'Document' && isMain(frameId)) this.#httpStatus = response.status;
      },
    );
    // A change of fragment or a history call in the page loads no document, so no request is
    // paused and listeners are told without being asked.
    devtools.on<{ frameId: string; url: string }>(
      'Page.navigatedWithinDocument',
      ({ frameId, url }) => {
        const frame = this.#frames.get(frameId);
        if (!frame) return;
        frame.url = url;
        if (isMain(frameId)) this.#address = url;
        this.#announceNavigation(url, frame, true);
        void this.#readHistory();
      },
    );
    devtools.on<{ frameId: string }>('Page.frameStartedLoading', ({ frameId }) => {
      if (isMain(frameId)) this.#setLoading(true);
    });
    devtools.on<{ frameId: string }>('Page.frameStoppedLoading', ({ frameId }) => {
      // The empty page that every page begins with also stops loading.
      if (isMain(frameId) && this.mainFrame.url !== '')
        void this.#readHistory().then(() => this.#setLoading(false));
    });
    devtools.on('Page.domContentEventFired', () => {
      if (!this.#documentFailed && this.mainFrame.url !== '') this.emit('dom-ready', shellEvent());
    });
    devtools.on('Page.loadEventFired', () => {
      // An error page fires its load event too, and must not settle a failed load as a success.
      if (this.#documentFailed || this.mainFrame.url === '') return;
      this.#load?.settle(null);
      void this.#readFigures();
      this.emit('did-finish-load', shellEvent());
    });
    devtools.on<{ url: string; windowName: string; windowFeatures: string[] }>(
      'Page.windowOpen',
      (opening) => {
        this.#lastOpening = opening;
      },
    );
    devtools.on<{
      requestId: string;
      request: { url: string };
      frameId: string;
      redirectedRequestId?: string;
    }>('Fetch.requestPaused', ({ requestId, request, frameId, redirectedRequestId }) => {
      // A frame that is not known yet is treated as the main frame. Each paused request needs one
      // of the two answers below, or its frame would wait on.
      const frame = this.#frames.get(frameId) ?? this.mainFrame;
      const stays = this.#mayLeaveFor(request.url, frame, Boolean(redirectedRequestId));
      if (stays) devtools.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else devtools.tell('Fetch.continueRequest', { requestId });
    });

    devtools.on<{ context: Context }>('Runtime.executionContextCreated', ({ context }) => {
      const isBridge = context.name === BRIDGE_WORLD;
      this.#contexts.set(context.id, { frameId: context.auxData.frameId, isBridge });
      // Bridges in subframes are only recorded, so that their messages can be heard. The main
      // frame's bridge also becomes the default target.
      if (!isBridge || !isMain(context.auxData.frameId)) return;
      this.#bridge = context.id;
      // A new document starts with a new bridge that knows nothing of earlier settings, so zoom
      // and hidden state are sent again when they differ from the defaults.
      if (this.#zoom !== 1) this.#callBridge('zoom', this.#zoom).catch(() => {});
      if (this.#hidden && this.#throttling) this.#tellBridge(['hidden', true]);
    });
    devtools.on<{ executionContextId: number }>(
      'Runtime.executionContextDestroyed',
      ({ executionContextId }) => {
        this.#contexts.delete(executionContextId);
        // Compared first, because the bridge of the next document may already have been
        // registered.
        if (this.#bridge === executionContextId) this.#bridge = null;
      },
    );
    devtools.on('Runtime.executionContextsCleared', () => {
      this.#contexts.clear();
      this.#bridge = null;
    });
    devtools.on<{ name: string; payload: string; executionContextId: number }>(
      'Runtime.bindingCalled',
      ({ name, payload, executionContextId }) => {
        const context = this.#contexts.get(executionContextId);
        const frame = context && this.#frames.get(context.frameId);
        // Only calls from the bridge's world in a known frame are heard. The same name called from
        // another script context is ignored.
        if (name !== BINDING || !context?.isBridge || !frame) return;
        this.#hear(codec.decode(payload) as ToMain, frame, executionContextId);
      },
    );
    devtools.on<{
      type: string;
      args: { type: string; value?: unknown; description?: string }[];
      stackTrace?: { callFrames: { url: string; lineNumber: number }[] };
    }>('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
      // Objects arrive with a description and no value. The last fallback keeps null and undefined
      // readable as "null" and "undefined" instead of an empty text.
      const text = args.map(({ value, description }) => String(value ?? description ?? value));
      const [place] = stackTrace?.callFrames ?? [];
      this.#log(LEVELS[type] ?? 'info', text.join(' '), place?.lineNumber ?? -1, place?.url ?? '');
    });
    devtools.on<{
      exceptionDetails: {
        text: string;
        exception?: { description?: string };
        lineNumber: number;
        url?: string;
      };
    }>('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception, lineNumber, url } }) => {
      // The text "Uncaught" and the description "Error: x" become "Uncaught Error: x".
      this.#log('error', `${text} ${exception?.description ?? ''}`.trim(), lineNumber, url ?? '');
    });
    devtools.on('Inspector.targetCrashed', () => {
      // The scripts are gone with the process, so messages are dropped until a new document brings
      // a bridge. The contents themselves are not destroyed.
      this.#bridge = null;
      this.#setLoading(false);
      const details = { reason: 'crashed' as const, exitCode: 1 };
      this.emit('render-process-gone', shellEvent(), details);
    });
    devtools.tell('Inspector.enable');
  }

  #log(
    level: 'info' | 'warning' | 'error' | 'debug',
    message: string,
    lineNumber: number,
    sourceId: string,
  ) {
    this.emit('console-message', shellEvent({ level, message, lineNumber, sourceId }));
  }

  /**
   * The first item of a message names its kind. The context goes along so that an answer returns
   * to the bridge that asked, which may belong to a subframe.
   */
  #hear(message: ToMain, frame: PageFrame, context: number) {
    switch (message[0]) {
      case 'send':
        receiveMessage(this, frame, message[1], message[2]);
        return;
      case 'invoke': {
        const [, id, channel, values] = message;
        void answerRequest(this, frame, channel, values).then(({ failure, value }) => {
          try {
            // Encoding throws when the handler's value can't be sent. The caller then gets a
            // sentence about the failure, where it would otherwise wait for an answer that never
            // comes.
            this.#tellBridge(['answer', id, failure, value], context);
          } catch (error) {
            const sentence = `Error invoking remote method '${channel}': ${String(error)}`;
            this.#tellBridge(['answer', id, sentence, undefined], context);
          }
        });
        return;
      }
      case 'window':
        this.#host.reported(message[1]);
        return;
      case 'pointer':
        screen.setCursor({ x: message[1], y: message[2] });
        return;
      case 'press': {
        const [, x, y] = message;
        this.emit('before-mouse-event', shellEvent(), { type: 'mouseDown', x, y });
        return;
      }
      case 'key':
        this.emit('before-input-event', shellEvent(), inputOf(message[1]));
        return;
      case 'key-left':
        this.emit('key-left', message[1]);
        return;
      case 'title':
        this.#title = message[1];
        this.emit('page-title-updated', shellEvent(), message[1], true);
        return;
      case 'figures':
        void this.#readFigures();
    }
  }

  /**
   * Before the page has a DevTools session there is nothing to measure, and the process id stays 0
   * until the first figures arrive.
   */
  async #readFigures() {
    const figures = this.#devtools && (await pageFigures(this.#devtools));
    if (!figures) return;
    this.#pid = figures.pid;
    this.#tellBridge(['figures', figures]);
  }

  #tellBridge(message: ToBridge, context = this.#bridge) {
    // Encoded even when no bridge is there, so a value that can't be sent throws whether or not
    // the page is ready.
    const text = codec.encode(message);
    // The real shell is stricter with what JSON can't hold.
    if (!text.startsWith(PLAIN)) serialize(message);
    if (context === null) return;
    this.#devtools?.tell('Runtime.callFunctionOn', {
      functionDeclaration: 'function (text) { brevaneBridge.receive(text) }',
      executionContextId: context,
      arguments: [{ value: text }],
      silent: true,
    });
  }

  /**
   * Waits for the page to open, unlike #tellBridge, and waits for the browser's reply. Without a
   * bridge it ends quietly, which is why the zoom is also stored.
   */
  async #callBridge(name: 'zoom' | 'insertStyle' | 'removeStyle', ...values: unknown[]) {
    const { devtools } = await this.#page;
    if (this.#bridge === null) return;
    await devtools.send('Runtime.callFunctionOn', {
      functionDeclaration: `function (...values) { brevaneBridge.${name}(...values) }`,
      executionContextId: this.#bridge,
      arguments: values.map((value) => ({ value })),
    });
  }

  /** Has every document that a frame wants to load shown to the app first. */
  #watchNavigation() {
    this.#watched ??= this.#page.then(({ devtools }) =>
      devtools.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }),
    );
    // The returned promise never rejects, so callers may ignore it. A load then goes on even if
    // the pausing could not be turned on.
    return this.#watched.catch(() => {});
  }

  #announceNavigation(url: string, frame: PageFrame, isSameDocument: boolean) {
    const isMainFrame = frame === this.mainFrame;
    this.emit('did-start-navigation', shellEvent({ url, isSameDocument, isMainFrame }));
  }

  /** Asks the app's listeners about a document before it is loaded; true keeps the frame as it is. */
  #mayLeaveFor(url: string, frame: PageFrame, isRedirect: boolean) {
    const isMainFrame = frame === this.mainFrame;
    const details = shellEvent({ url, isMainFrame, isSameDocument: false });
    // A redirect is put to the listeners for any frame, a plain navigation only for the main frame
    // and only if the app did not start it. Listeners run within emit, so their verdict is known
    // right after it.
    if (isRedirect) this.emit('will-redirect', details);
    else if (isMainFrame && this.#asked !== withoutFragment(url)) {
      this.emit('will-navigate', details);
    }
    // The exemption counts for one main-frame request, so a later visit to the same address is
    // asked about again.
    if (isMainFrame) this.#asked = null;
    if (details.defaultPrevented) return true;
    this.#announceNavigation(url, frame, false);
    return false;
  }

  #setLoading(loading: boolean) {
    // Repeated reports are swallowed, so did-start-loading and did-stop-loading take turns.
    if (this.#loading === loading || this.#destroyed || !this.#began) return;
    this.#loading = loading;
    this.emit(loading ? 'did-start-loading' : 'did-stop-loading', shellEvent());
  }

  #failed(text: string, url: string, isMainFrame: boolean) {
    // "net::ERR_ABORTED" becomes "ERR_ABORTED", which codeOf turns into -3. The event goes out
    // before the promise of the load is rejected.
    const failure = text.replace(/^net::/, '');
    this.emit('did-fail-load', shellEvent(), codeOf(failure), failure, url, isMainFrame);
    if (isMainFrame) {
      this.#load?.settle(loadError(failure, url));
      this.#setLoading(false);
    }
  }

  async #readHistory() {
    try {
      const { currentIndex = 0, entries = [] } =
        (await this.#devtools?.send<{ currentIndex: number; entries: { url: string }[] }>(
          'Page.getNavigationHistory',
        )) ?? {};
      // Every page starts with an empty one that the app never asked for.
      const length = entries.filter(({ url }, at) => at > 0 || !isEmptyPage(url)).length;
      // With an empty first page, two real ones and currentIndex 2, the length is 2 and the index
      // 2 - (3 - 2) = 1. Standing on the empty page would give -1, which is raised to 0.
      this.#history = { index: Math.max(0, currentIndex - (entries.length - length)), length };
    } catch {
      // The page is gone, and its history with it.
    }
  }

  /**
   * The browser's page has ended. After close() this returns at once, because #finish has run
   * already.
   */
  gone() {
    if (this.#destroyed) return;
    if (this.#targetId) pageOwners.delete(this.#targetId);
    if (this.#host.mayClose()) {
      this.#finish();
      return;
    }
    // The app keeps the window, only hidden: its page starts again in a new one.
    this.#contexts.clear();
    this.#bridge = null;
    this.#watched = null;
    this.#page = this.#open();
    this.emit('reopened');
    void this.loadURL(this.getURL());
  }

  /**
   * Reached from close() and gone(), and only the first call counts. The flag is set before the
   * event, so listeners already see isDestroyed() answer true, and a load still waiting is
   * rejected.
   */
  #finish() {
    if (this.#destroyed) return;
    this.#destroyed = true;
    if (this.#targetId) pageOwners.delete(this.#targetId);
    all.delete(this.id);
    this.#load?.settle(loadError('ERR_FAILED', this.#load.url));
    this.emit('destroyed');
  }

  /**
   * The browser has already made the new page when this is called, so a refusal closes it again.
   * Without a handler the page is allowed.
   */
  opened(page: ChromiumPage, info: TargetInfo) {
    const { url, windowName, windowFeatures } = this.#lastOpening;
    const answer = this.#openHandler?.({
      url,
      frameName: windowName === '_blank' ? '' : windowName,
      features: windowFeatures.join(','),
      disposition: 'new-window',
      referrer: { url: this.getURL(), policy: 'strict-origin-when-cross-origin' },
    }) ?? { action: 'allow' };
    if (answer.action === 'deny') page.devtools.tell('Page.close');
    else keepOutsidePage(page, info.url || url);
  }

  send(channel: string, ...values: unknown[]) {
    if (this.#destroyed) return;
    try {
      this.#tellBridge(['message', channel, values]);
    } catch (error) {
      noteFailure(`"${channel}" could not be sent to a page`, error);
    }
  }

  isDestroyed() {
    return this.#destroyed;
  }

  isLoading() {
    return this.#loading;
  }

  getURL() {
    return this.#address;
  }

  getTitle() {
    return this.#title;
  }

  getOSProcessId() {
    return this.#pid;
  }

  loadFile(path: string, options: Electron.LoadFileOptions = {}) {
    const url = pathToFileURL(resolve(path));
    if (options.query) url.search = new URLSearchParams(options.query).toString();
    // Comes after the query and so wins when both are given. A query of { a: "1" } alone gives
    // "?a=1".
    if (options.search) url.search = options.search;
    if (options.hash) url.hash = options.hash;
    return this.loadURL(url.href);
  }

  loadURL(url: string) {
    // A new load breaks off the one still waiting, whose promise is rejected with ERR_ABORTED.
    this.#load?.settle(loadError('ERR_ABORTED', this.#load.url));
    // Brought to its normal form so that it can be compared with what the browser reports. Text
    // that is no address goes to the browser as it is.
    const address = URL.canParse(url) ? new URL(url).href : url;
    const loaded = new Promise<void>((resolve, reject) => {
      const load = {
        url: address,
        settle: (error: Error | null) => {
          // An older load that is settled late must not clear a newer one.
          if (this.#load === load) this.#load = null;
          if (error) reject(error);
          else resolve();
        },
      };
      this.#load = load;
      this.#began = true;
      this.#setLoading(true);
      void this.#page
        .then(async ({ devtools }) => {
          // While the page was opening, another load may have taken over or the contents may have
          // been closed.
          if (this.#load !== load) return;
          // The app's own files can't redirect, and the first one has nobody to ask about it.
          if (address.startsWith('file:') && !this.#watched) {
            this.#announceNavigation(address, this.mainFrame, false);
          } else {
            this.#asked = withoutFragment(address);
            await this.#watchNavigation();
          }
          const { errorText } = await devtools.send<{ errorText?: string }>('Page.navigate', {
            url: address,
          });
          // Success is not settled here: that waits for the load event.
          if (errorText && this.#load === load) this.#failed(errorText, address, true);
        })
        .catch(load.settle);
    });
    // Callers may ignore the promise: the events tell them the same.
    loaded.catch(() => {});
    return loaded;
  }

  reload() {
    // The app asked for this itself, so will-navigate is not emitted for it.
    this.#asked = withoutFragment(this.getURL());
    this.#devtools?.tell('Page.reload');
  }

  forcefullyCrashRenderer() {
    this.#devtools?.tell('Page.crash');
  }

  /**
   * Does not ask the host, and marks the contents destroyed at once. The browser's page is closed
   * once its opening is through.
   */
  close() {
    void this.#page.then(
      ({ targetId }) => browser().then((chromium) => chromium.closePage(targetId)),
      () => {},
    );
    this.#finish();
  }

  async insertCSS(css: string) {
    const key = `style-${++this.#lastStyle}`;
    await this.#callBridge('insertStyle', key, css);
    return key;
  }

  async removeInsertedCSS(key: string) {
    await this.#callBridge('removeStyle', key);
  }

  async executeJavaScript(code: string) {
    return evaluate((await this.#page).devtools, code);
  }

  setZoomFactor(factor: number) {
    // Written as a negation so that NaN is refused too, along with zero and negative numbers.
    if (!(factor > 0)) throw new Error("'zoomFactor' must be a double greater than 0.0");
    // Stored before it is sent, so a bridge that appears later picks it up.
    this.#zoom = factor;
    void this.#callBridge('zoom', factor).catch(() => {});
  }

  getZoomFactor() {
    return this.#zoom;
  }

  setBackgroundThrottling(allowed: boolean) {
    this.#throttling = allowed;
    // Sent even while hidden: switching throttling off then tells the page false and wakes it,
    // switching it on tells it true.
    this.#tellBridge(['hidden', this.#hidden && allowed]);
  }

  getBackgroundThrottling() {
    return this.#throttling;
  }

  /** Told by the window: a throttled page learns that nobody sees it. */
  setHidden(hidden: boolean) {
    if (this.#hidden === hidden) return;
    this.#hidden = hidden;
    // The state is remembered even when throttling is off, for a later setBackgroundThrottling.
    if (this.#throttling) this.#tellBridge(['hidden', hidden]);
  }

  setWindowOpenHandler(handler: Parameters<Electron.WebContents['setWindowOpenHandler']>[0]) {
    this.#openHandler = handler;
  }

  async capturePage(rect?: Electron.Rectangle) {
    const { devtools } = await this.#page;
    const { data } = await devtools.send<{ data: string }>('Page.captureScreenshot', {
      format: 'png',
      ...(rect && rect.width > 0 && rect.height > 0 ? { clip: { ...rect, scale: 1 } } : {}),
    });
    return nativeImage.createFromBuffer(
      Buffer.from(data, 'base64'),
    ) as unknown as Electron.NativeImage;
  }

  focus() {
    this.#host.focus();
  }

  isFocused() {
    return !this.#destroyed && this.#host.isFocused();
  }
}

/** The number that tells a load that was only broken off from one that failed. */
function codeOf(failure: string) {
  return failure === 'ERR_ABORTED' ? -3 : -2;
}

/**
 * The message reads like "ERR_ABORTED (-3) loading '...'", and the same parts are set as fields
 * for callers that test them.
 */
function loadError(failure: string, url: string) {
  const code = codeOf(failure);
  const error = new Error(`${failure} (${code}) loading '${url}'`);
  return Object.assign(error, { code: failure, errno: code, url });
}

function isEmptyPage(url: string) {
  return url === 'about:blank' || url.endsWith(`/${FIRST_PAGE}`);
}

/**
 * Paused requests carry no fragment, so the address the app asked for is compared without one:
 * "page.html#part" becomes "page.html".
 */
function withoutFragment(url: string) {
  return url.replace(/#.*$/, '');
}

/**
 * Lists the pressed modifiers beside the key's own fields: shift and alt give ["shift", "alt"].
 */
function inputOf(key: PageKey) {
  const modifiers = (['shift', 'control', 'alt', 'meta'] as const).filter((name) => key[name]);
  return { ...key, modifiers };
}
