import type { Readable, Writable } from 'node:stream';

/** One conversation with the browser or with one of its pages. */
export interface DevTools {
  send<T = object>(method: string, params?: object): Promise<T>;
  /** For commands whose failure means only that the page is gone already. */
  tell(method: string, params?: object): void;
  on<T = object>(event: string, listener: (params: T) => void): () => void;
}

interface Message {
  id?: number;
  method?: string;
  params?: object;
  result?: object;
  error?: { message: string };
  sessionId?: string;
}

interface Call {
  resolve(result: never): void;
  reject(error: Error): void;
  method: string;
  sessionId?: string;
}

/** Speaks the DevTools protocol over two pipes: messages are JSON, each ended by a NUL. */
export function connectDevTools(input: Writable, output: Readable) {
  const waiting = new Map<number, Call>();
  const listeners = new Map<string, Set<(params: never) => void>>();
  let lastId = 0;
  let closed = false;
  let parts: string[] = [];

  function receive(text: string) {
    const message = JSON.parse(text) as Message;
    if (message.id !== undefined) {
      const call = waiting.get(message.id);
      waiting.delete(message.id);
      if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
      else call?.resolve(message.result as never);
      return;
    }
    const key = `${message.sessionId ?? ''} ${message.method}`;
    for (const listener of [...(listeners.get(key) ?? [])]) listener(message.params as never);
  }

  output.setEncoding('utf8');
  output.on('data', (chunk: string) => {
    let start = 0;
    for (let end = chunk.indexOf('\0'); end >= 0; end = chunk.indexOf('\0', start)) {
      parts.push(chunk.slice(start, end));
      const text = parts.join('');
      parts = [];
      start = end + 1;
      receive(text);
    }
    if (start < chunk.length) parts.push(chunk.slice(start));
  });

  function close() {
    closed = true;
    for (const { reject, method } of waiting.values()) {
      reject(new Error(`${method}: the browser has ended`));
    }
    waiting.clear();
  }
  output.on('close', close);
  output.on('error', close);
  input.on('error', close);

  function session(sessionId?: string): DevTools {
    function send<T = object>(method: string, params: object = {}) {
      return new Promise<T>((resolve, reject) => {
        if (closed) {
          reject(new Error(`${method}: the browser has ended`));
          return;
        }
        const id = ++lastId;
        waiting.set(id, { resolve, reject, method, sessionId });
        input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      });
    }
    return {
      send,
      tell: (method, params) => void send(method, params).catch(() => {}),
      on(event, listener) {
        const key = `${sessionId ?? ''} ${event}`;
        const group = listeners.get(key) ?? new Set();
        listeners.set(key, group.add(listener as (params: never) => void));
        return () => void group.delete(listener as (params: never) => void);
      },
    };
  }

  return {
    browser: session(),
    session,
    /** Ends the conversation with a page that is gone: the browser answers nothing more for it. */
    forget(sessionId: string) {
      for (const key of listeners.keys()) {
        if (key.startsWith(`${sessionId} `)) listeners.delete(key);
      }
      for (const [id, call] of waiting) {
        if (call.sessionId !== sessionId) continue;
        waiting.delete(id);
        call.reject(new Error(`${call.method}: the page is closed`));
      }
    },
  };
}

/** What an expression is worth in a page, once it is settled; throws what it throws there. */
export async function evaluate<Value>(page: DevTools, expression: string): Promise<Value> {
  const { result, exceptionDetails } = await page.send<{
    result: { value?: unknown };
    exceptionDetails?: { text: string; exception?: { description?: string } };
  }>('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  });
  if (exceptionDetails) {
    throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }
  return result.value as Value;
}
