import { type Codec, createCodec } from './codec';

/** The isolated world that holds the preload script, and the one function it has to the outside. */
export const BRIDGE_WORLD = 'Brevane bridge';
export const BINDING = '__toMain';

export interface BridgeOptions {
  argv: string[];
  arch: string;
  platform: string;
  /** Preload scripts belong to the top frame, unless the window asks for more. */
  subframes: boolean;
  /** Whether the page reports where its window is: only people move windows. */
  reportsWindow: boolean;
  /** How fast the time passes for timers while nobody sees the page; 0 lets them be. */
  hiddenPace: number;
}

/** What pages tell the main process; the codec carries it. */
export type ToMain =
  | ['send', channel: string, values: unknown[]]
  | ['invoke', id: number, channel: string, values: unknown[]]
  | ['window', event: 'focus' | 'blur' | 'place']
  | ['pointer', x: number, y: number]
  | ['press', x: number, y: number]
  | ['key', input: PageKey]
  /** The page made nothing of it. */
  | ['key-left', input: PageKey]
  | ['title', title: string]
  | ['figures'];

export interface PageKey {
  type: 'keyDown' | 'keyUp';
  key: string;
  code: string;
  isAutoRepeat: boolean;
  isComposing: boolean;
  shift: boolean;
  control: boolean;
  alt: boolean;
  meta: boolean;
  location: number;
}

export interface PageFigures {
  pid: number;
  cpuMicroseconds: number;
  rssBytes: number;
}

/** What the main process tells the bridge world. */
export type ToBridge =
  | ['message', channel: string, values: unknown[]]
  | ['answer', id: number, failure: string | null, value: unknown]
  | ['hidden', boolean]
  | ['figures', PageFigures];

/** What the bridge world offers to calls from outside the page. */
export interface BridgeWorld {
  receive(text: string): void;
  zoom(factor: number): void;
  insertStyle(key: string, css: string): void;
  removeStyle(key: string): void;
}

// The functions below are sent to pages as source text: each may use only its own arguments.

/**
 * Joins a page's own world with the bridge's. They share no objects, but events on the window reach
 * both at once, so a call there and its answer are one synchronous exchange of texts.
 */
function linkWorlds(makeCodec: typeof createCodec, mine: string, theirs: string) {
  type Call = (...values: unknown[]) => unknown;
  const target = window;
  const dispatch = EventTarget.prototype.dispatchEvent.bind(target);
  const CustomEvent = target.CustomEvent;
  const offered = new Map<number, Call>();
  const settling = new Map<number, [(value: unknown) => void, (error: unknown) => void]>();
  const told = new Map<string, (value: unknown) => void>();
  // What a page hands over may hold whole screens, and is offered only as long as it can be called.
  const released = new FinalizationRegistry<number>((id) => tell('release', id, null));
  /**
   * What was handed over with the call that handed back a function. A listener and its "stop
   * listening" hold each other across the worlds, where no collection finds such a ring.
   */
  const ends = new WeakMap<object, [after: number, upTo: number]>();
  let lastId = 0;
  let answer: [ok: boolean, value: unknown] = [true, undefined];

  const codec: Codec = makeCodec({
    replace(value) {
      if (typeof value === 'function') {
        offered.set(++lastId, value as Call);
        return ['call', lastId];
      }
      if (!(value instanceof Promise)) return null;
      const id = ++lastId;
      value.then(
        (result) => settle(id, true, result),
        (error) => settle(id, false, error),
      );
      return ['promise', id];
    },
    revive(kind, id) {
      if (kind === 'call') {
        const caller = (...values: unknown[]) => {
          const result = call(id, values);
          const [after, upTo] = ends.get(caller) ?? [0, 0];
          for (let given = after + 1; given <= upTo; given++) offered.delete(given);
          return result;
        };
        released.register(caller, id);
        return caller;
      }
      return new Promise((resolve, reject) => settling.set(id, [resolve, reject]));
    },
  });

  function tell(kind: string, id: number | string, value: unknown) {
    dispatch(new CustomEvent(theirs, { detail: codec.encode([kind, id, value]) }));
  }

  function settle(id: number, ok: boolean, value: unknown) {
    try {
      tell('settle', id, [ok, value]);
    } catch (error) {
      tell('settle', id, [false, error]);
    }
  }

  function call(id: number, values: unknown[]) {
    const before = lastId;
    const detail = codec.encode(['call', id, values]);
    const given = lastId;
    dispatch(new CustomEvent(theirs, { detail }));
    const [ok, value] = answer;
    answer = [true, undefined];
    if (!ok) throw value;
    if (typeof value === 'function') ends.set(value, [before, given]);
    return value;
  }

  target.addEventListener(mine, (event) => {
    const [kind, id, value] = codec.decode((event as unknown as { detail: string }).detail) as [
      string,
      number | string,
      never,
    ];
    if (kind === 'call') {
      try {
        tell('answer', 0, [true, offered.get(id as number)?.(...(value as unknown[]))]);
      } catch (error) {
        tell('answer', 0, [false, error]);
      }
    } else if (kind === 'answer') {
      answer = value;
    } else if (kind === 'release') {
      offered.delete(id as number);
    } else if (kind === 'settle') {
      const [ok, result] = value as [boolean, unknown];
      settling.get(id as number)?.[ok ? 0 : 1](result);
      settling.delete(id as number);
    } else {
      told.get(id as string)?.(value);
    }
  });

  return {
    tell: (name: string, value: unknown) => tell('tell', name, value),
    hear: (name: string, listener: (value: never) => void) =>
      void told.set(name, listener as (value: unknown) => void),
  };
}

/**
 * The page's own world: places what the preload script shows it, before any script of the page, and
 * holds its timers while nobody sees it.
 */
function runInPage(link: ReturnType<typeof linkWorlds>, pace: number) {
  const { setTimeout: later, setInterval: every, clearTimeout: clear } = window;
  const held = new Map<number, () => void>();
  let hiddenSince = 0;

  function release() {
    for (const call of held.values()) later(call, 0);
    held.clear();
  }

  /** Together once a second, and after five minutes once a minute. */
  function hold(id: number, call: () => void) {
    const period = (performance.now() - hiddenSince) * pace > 300_000 ? 60_000 : 1000;
    if (held.size === 0) later(release, period / pace);
    held.set(id, call);
  }

  const holding =
    (start: typeof later | typeof every) =>
    (call: TimerHandler, delay?: number, ...values: unknown[]) => {
      const run = () => (call as (...values: unknown[]) => void)(...values);
      const id = start(() => (document.hidden ? hold(id, run) : run()), delay) as unknown as number;
      return id;
    };
  const forget = (id?: number) => {
    held.delete(id ?? 0);
    clear(id);
  };
  if (pace > 0) {
    const timers = { setTimeout: holding(later), setInterval: holding(every) };
    Object.assign(window, { ...timers, clearTimeout: forget, clearInterval: forget });
  }

  function freeze(value: unknown) {
    if (value === null || typeof value !== 'object' || Object.isFrozen(value)) return value;
    for (const entry of Object.values(value)) freeze(entry);
    return ArrayBuffer.isView(value) ? value : Object.freeze(value);
  }

  link.hear('expose', ([name, api]: [string, unknown]) => {
    Object.defineProperty(window, name, { value: freeze(api), enumerable: true });
  });

  // A hidden window is only moved off the screen, so the page must be told that nobody sees it.
  link.hear('hidden', (hidden: boolean) => {
    if (document.hidden === hidden) return;
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
    Object.defineProperty(document, 'visibilityState', {
      value: hidden ? 'hidden' : 'visible',
      configurable: true,
    });
    hiddenSince = performance.now();
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
    if (!hidden) release();
  });
}

/** The isolated world: runs the preload script with the modules it may require. */
function runInBridge(
  makeCodec: typeof createCodec,
  link: ReturnType<typeof linkWorlds>,
  options: BridgeOptions,
  binding: string,
  preload: ((require: unknown, module: unknown, exports: unknown, process: unknown) => void) | null,
) {
  type Listener = (event: object, ...values: unknown[]) => void;
  const codec = makeCodec();
  const toMain = (globalThis as unknown as Record<string, (text: string) => void>)[binding];
  const tell = (message: ToMain) => toMain?.(codec.encode(message));
  const listeners = new Map<string, Listener[]>();
  const asked = new Map<number, [(value: unknown) => void, (error: Error) => void]>();
  let lastId = 0;

  const ipcRenderer = {
    send: (channel: string, ...values: unknown[]) => tell(['send', channel, values]),
    invoke(channel: string, ...values: unknown[]) {
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        tell(['invoke', id, channel, values]);
        asked.set(id, [resolve, reject]);
      });
    },
    on(channel: string, listener: Listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    off(channel: string, listener: Listener) {
      const group = listeners.get(channel) ?? [];
      const at = group.lastIndexOf(listener);
      if (at >= 0) listeners.set(channel, group.toSpliced(at, 1));
      return ipcRenderer;
    },
  };
  const contextBridge = {
    exposeInMainWorld(name: string, api: unknown) {
      link.tell('expose', [name, api]);
    },
  };

  // Figures of the process are known outside only: each reading asks for the next one.
  let figures: PageFigures = { pid: 0, cpuMicroseconds: 0, rssBytes: 0 };
  const read = () => {
    tell(['figures']);
    return figures;
  };
  const usedHeap = () =>
    (performance as unknown as { memory?: { usedJSHeapSize: number } }).memory?.usedJSHeapSize ?? 0;
  const process = {
    platform: options.platform,
    arch: options.arch,
    argv: options.argv,
    get pid() {
      return figures.pid;
    },
    getCPUUsage: () => ({ cumulativeCPUUsage: read().cpuMicroseconds / 1e6 }),
    getHeapStatistics: () => ({ usedHeapSize: usedHeap() / 1024 }),
    getProcessMemoryInfo: async () => ({
      residentSet: read().rssBytes / 1024,
      private: 0,
      shared: 0,
    }),
  };

  const sheets = new Map<string, CSSStyleSheet>();
  function setStyle(key: string, css: string | null) {
    const old = sheets.get(key);
    const others = document.adoptedStyleSheets.filter((sheet) => sheet !== old);
    sheets.delete(key);
    if (css !== null) {
      const sheet = new CSSStyleSheet();
      sheet.replaceSync(css);
      sheets.set(key, sheet);
      others.push(sheet);
    }
    document.adoptedStyleSheets = others;
  }

  const world: BridgeWorld = {
    receive(text) {
      const message = codec.decode(text) as ToBridge;
      if (message[0] === 'message') {
        const event = { sender: ipcRenderer, ports: [] };
        for (const listener of listeners.get(message[1]) ?? []) {
          try {
            listener(event, ...message[2]);
          } catch (error) {
            reportError(error);
          }
        }
      } else if (message[0] === 'answer') {
        const [, id, failure, value] = message;
        const [resolve, reject] = asked.get(id) ?? [];
        asked.delete(id);
        if (failure === null) resolve?.(value);
        else reject?.(new Error(failure));
      } else if (message[0] === 'hidden') {
        link.tell('hidden', message[1]);
      } else {
        figures = message[1];
      }
    },
    zoom: (factor) => setStyle('zoom', factor === 1 ? null : `:root { zoom: ${factor} }`),
    insertStyle: setStyle,
    removeStyle: (key) => setStyle(key, null),
  };
  Object.assign(globalThis, { brevaneBridge: world });

  if (window === window.top) {
    const pressed = (type: 'keyDown' | 'keyUp') => (event: KeyboardEvent) => {
      const key: PageKey = {
        type,
        key: event.key,
        code: event.code,
        isAutoRepeat: event.repeat,
        isComposing: event.isComposing,
        shift: event.shiftKey,
        control: event.ctrlKey,
        alt: event.altKey,
        meta: event.metaKey,
        location: event.location,
      };
      tell(['key', key]);
      if (type === 'keyUp' || !(event.ctrlKey || event.metaKey)) return;
      // Everybody in the page has heard of it by then.
      setTimeout(() => event.defaultPrevented || tell(['key-left', key]));
    };
    let title = '';
    const readTitle = () => {
      if (document.title === title) return;
      title = document.title;
      tell(['title', title]);
    };
    addEventListener('DOMContentLoaded', () => {
      readTitle();
      const changes = { childList: true, characterData: true, subtree: true };
      if (document.head) new MutationObserver(readTitle).observe(document.head, changes);
    });
    addEventListener('keydown', pressed('keyDown'), true);
    addEventListener('keyup', pressed('keyUp'), true);
    const clicked = ({ isTrusted, clientX, clientY }: MouseEvent) =>
      // What the page makes up itself is no press.
      isTrusted && tell(['press', clientX, clientY]);
    addEventListener('mousedown', clicked, true);
    const pointed = ({ screenX, screenY }: MouseEvent) => tell(['pointer', screenX, screenY]);
    addEventListener('pointermove', pointed, { capture: true, passive: true });
  }
  if (window === window.top && options.reportsWindow) {
    const report = (event: 'focus' | 'blur' | 'place') => () => tell(['window', event]);
    addEventListener('focus', report('focus'));
    addEventListener('blur', report('blur'));
    addEventListener('resize', report('place'));
    // Nothing tells a page that its window was moved, but the pointer comes back to it afterwards.
    document.addEventListener('mouseenter', report('place'));
  }

  if (!preload) return;
  const modules: Record<string, unknown> = { electron: { contextBridge, ipcRenderer } };
  const require = (name: string) => {
    const found = modules[name.replace(/^electron\/renderer$/, 'electron')];
    if (!found) throw new Error(`module not found: ${name}`);
    return found;
  };
  const module = { exports: {} };
  preload(require, module, module.exports, process);
}

/** The scripts that run in every new document of a page: first in its own world, then in ours. */
export function pageScripts(preload: string | null, options: BridgeOptions) {
  // Nobody can address this link without its name, and pages never learn it.
  const secret = crypto.randomUUID();
  const link = (mine: string, theirs: string) =>
    `(${linkWorlds})(createCodec, ${JSON.stringify(secret + mine)}, ${JSON.stringify(secret + theirs)})`;
  const guard = options.subframes ? '' : 'if (window !== window.top) return;';
  const settings = JSON.stringify(options);
  const script = preload ? `function (require, module, exports, process) {\n${preload}\n}` : 'null';
  return {
    page: `(() => { ${guard} const createCodec = ${createCodec}; (${runInPage})(${link('page', 'bridge')}, ${options.hiddenPace}); })()`,
    bridge: `(() => { ${guard} const createCodec = ${createCodec}; (${runInBridge})(createCodec, ${link('bridge', 'page')}, ${settings}, ${JSON.stringify(BINDING)}, ${script}); })()`,
  };
}
