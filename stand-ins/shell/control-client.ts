import { connect, type Socket } from 'node:net';
import type { ControlledPage, ControlName, ControlRequests } from './control/protocol';
import type { DialogAnswer } from './desktop/shell-state';

export interface WaitOptions {
  /** Milliseconds until it counts as failed. */
  timeout?: number;
  /** Names what was waited for in the failure. */
  what?: string;
}

/** An element: the first one that fits the selector and, when given, holds the text. */
export interface Locator {
  selector: string;
  text?: string;
}

const LOOK_AGAIN = 40;

/** Runs a check until it gives something: the same patience for every step of a test. */
export async function waitFor<T>(
  check: () => T | Promise<T>,
  { timeout = 15_000, what = 'the awaited state' }: WaitOptions = {},
): Promise<NonNullable<T>> {
  const end = Date.now() + timeout;
  let failure: unknown = null;
  for (;;) {
    try {
      const found = await check();
      if (found) return found as NonNullable<T>;
      failure = null;
    } catch (error) {
      failure = error;
    }
    if (Date.now() > end) {
      throw new Error(`Waited in vain for ${what}`, failure ? { cause: failure } : undefined);
    }
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN));
  }
}

function open(path: string) {
  return new Promise<Socket>((resolve, reject) => {
    const socket = connect(path, () => resolve(socket));
    socket.once('error', reject);
  });
}

const locate = ({ selector, text }: Locator) => `(() => {
  const fits = [...document.querySelectorAll(${JSON.stringify(selector)})].filter((element) =>
    ${text === undefined ? 'true' : `element.textContent.includes(${JSON.stringify(text)})`});
  // Of nested elements that hold the text, the innermost is meant.
  return fits.find((element) => !fits.some((other) => other !== element && element.contains(other)));
})()`;

/**
 * Keeps a press from whatever else has come to lie there since the element was looked up, or since the
 * button went down. A press that the window has lost leaves its guard behind, which would keep the next
 * one from everything.
 */
const GUARD = `
  window.pressGuard?.stop();
  const guard = { missed: false, stop: () => stops.forEach((stop) => stop()) };
  const under = document.elementFromPoint(at.x, at.y);
  const isBeside = ({ target }) => target !== under && !element.contains(target);
  const hasMoved = () => place().x !== x || place().y !== y;
  const stops = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'].map((type) => {
    const look = (event) => {
      if (type === 'pointerdown') guard.missed = isBeside(event);
      else if (type === 'mouseup') guard.missed ||= isBeside(event) && hasMoved();
      if (!guard.missed) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    addEventListener(type, look, true);
    return () => removeEventListener(type, look, true);
  });
  window.pressGuard = guard;`;

const LIFT_GUARD = '(pressGuard.stop(), !pressGuard.missed)';

/** Steers an app that was started with BV_SHELL_CONTROL set to the same path. */
export async function connectShell(path: string, options: WaitOptions = {}) {
  const socket = await waitFor(() => open(path), { what: 'the app to start', ...options });
  const waiting = new Map<number, [(result: never) => void, (error: Error) => void]>();
  let lastId = 0;
  let rest = '';
  socket.setEncoding('utf8');
  socket.on('data', (chunk: string) => {
    const lines = (rest + chunk).split('\n');
    rest = lines.pop() ?? '';
    for (const line of lines) {
      const { id, result, error } = JSON.parse(line);
      const [resolve, reject] = waiting.get(id) ?? [];
      waiting.delete(id);
      if (error === undefined) resolve?.(result as never);
      else reject?.(new Error(error));
    }
  });
  const closed = new Promise<void>((resolve) => {
    socket.on('error', () => {});
    socket.on('close', () => {
      for (const [, reject] of waiting.values()) reject(new Error('The app has ended'));
      waiting.clear();
      resolve();
    });
  });

  function ask<Name extends ControlName>(
    name: Name,
    ...[values]: object extends ControlRequests[Name]['with'] ? [] : [ControlRequests[Name]['with']]
  ) {
    return new Promise<ControlRequests[Name]['gives']>((resolve, reject) => {
      const id = ++lastId;
      waiting.set(id, [resolve, reject]);
      const request = `${JSON.stringify({ id, name, values: values ?? {} })}\n`;
      socket.write(request, (failure) => failure && reject(new Error('The app has ended')));
    });
  }

  function pageOf(info: ControlledPage) {
    const page = info.id;
    const evaluate = <T = unknown>(expression: string) =>
      ask('evaluate', { page, expression }) as Promise<T>;

    /** The middle of an element on the screen, once it is there and stands still. */
    async function middle(locator: Locator, waiting?: WaitOptions, prepare = '') {
      const what = `${locator.selector}${locator.text ? ` with "${locator.text}"` : ''}`;
      return waitFor(
        () =>
          evaluate<{ x: number; y: number } | null>(`(async () => {
            const element = ${locate(locator)};
            if (!element) return null;
            element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
            const place = () => element.getBoundingClientRect();
            const before = place();
            await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
            const { x, y, width, height } = place();
            if (width === 0 || height === 0 || x !== before.x || y !== before.y) return null;
            const at = { x: x + width / 2, y: y + height / 2 };
            ${prepare}
            return at;
          })()`),
        { what, ...waiting },
      );
    }

    /** Presses an element, and looks for it anew if it has moved away meanwhile. */
    async function click(locator: Locator, waiting?: WaitOptions, count = 1) {
      const press = async () => {
        await ask('click', { page, ...(await middle(locator, waiting, GUARD)), count });
        // A page that the press has closed or replaced was hit.
        return evaluate(LIFT_GUARD).catch(() => true);
      };
      await waitFor(press, { what: `${locator.selector} to be hit`, ...waiting });
    }

    return {
      info,
      evaluate,
      /** Waits until an expression gives something other than false, null, 0 or "". */
      waitFor: <T = unknown>(expression: string, waiting?: WaitOptions) =>
        waitFor(() => evaluate<T>(expression), { what: expression, ...waiting }),
      /** Waits until the page shows this text. */
      see: (text: string, waiting?: WaitOptions) =>
        waitFor(() => evaluate(`document.body?.innerText.includes(${JSON.stringify(text)})`), {
          what: `"${text}" on the page`,
          ...waiting,
        }),
      text: () => evaluate<string>('document.body.innerText'),
      click: (locator: Locator, waiting?: WaitOptions) => click(locator, waiting),
      async hover(locator: Locator, waiting?: WaitOptions) {
        await ask('move', { page, ...(await middle(locator, waiting)) });
      },
      async fill(locator: Locator, text: string, waiting?: WaitOptions) {
        await click(locator, waiting, 3);
        await ask('type', { page, text });
      },
      moveTo: (x: number, y: number) => ask('move', { page, x, y }),
      drag: (from: { x: number; y: number }, to: { x: number; y: number }) =>
        ask('drag', { page, from, to }),
      press: (keys: string) => ask('press', { page, keys }),
      type: (text: string) => ask('type', { page, text }),
      close: () => ask('close', { page }),
      screenshot: (file: string) => ask('screenshot', { page, file }),
    };
  }

  return {
    pages: () => ask('pages'),
    /** The first page that fits, once there is one and its document has been read. */
    async page(fits: (page: ControlledPage) => boolean, waiting?: WaitOptions) {
      const find = async () => (await ask('pages')).find(fits);
      const page = pageOf(await waitFor(find, { what: 'a page', ...waiting }));
      await page.waitFor('document.readyState !== "loading"', waiting);
      return page;
    },
    state: () => ask('state'),
    /** A button's number, paths, or null to cancel; kept for the next dialog when none is open. */
    answerDialog: (answer: DialogAnswer) => ask('answerDialog', { answer }),
    pressShortcut: (keys: string) => ask('pressShortcut', { keys }),
    pressTray: () => ask('pressTray'),
    /** The end of a session of Windows, which waits for nobody. */
    async endSession() {
      await ask('endSession').catch(() => {});
      await closed;
    },
    taken: () => ask('taken'),
    held: () => ask('held'),
    /** Asks the app to quit and waits until it has. */
    async quit() {
      await ask('quit').catch(() => {});
      await closed;
    },
    disconnect: () => void socket.end(),
  };
}

export type ShellClient = Awaited<ReturnType<typeof connectShell>>;
export type PageClient = Awaited<ReturnType<ShellClient['page']>>;
