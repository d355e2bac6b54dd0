import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { array, list, made, matching, maybe, named, number, record, text } from '@/shared/readers';

const ANSWER_MS = 1000;
const FRAME_MS = 16;

interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

export interface HyprlandWindow extends Point, Size {
  address: string;
}

/** The compositor's socket for commands; null in any other session. */
export function hyprlandSocket(): string | null {
  const { XDG_RUNTIME_DIR: folder, HYPRLAND_INSTANCE_SIGNATURE: signature } = process.env;
  if (!folder || !signature || !/^[\w-]+$/.test(signature)) return null;
  return join(folder, 'hypr', signature, '.socket.sock');
}

/** Sends one command, which takes a connection of its own, and answers the whole reply. */
export function ask(socketPath: string, command: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const reply: Buffer[] = [];
    const socket = connect(socketPath);
    socket.setTimeout(ANSWER_MS, () => socket.destroy(new Error('Hyprland did not answer')));
    socket.on('data', (chunk) => reply.push(chunk));
    socket.on('error', reject);
    socket.on('close', () => resolve(Buffer.concat(reply).toString()));
    socket.end(command);
  });
}

const pair = made(array, ([x, y], at) => ({ x: number(x, at), y: number(y, at) }));
const client = record({
  pid: number,
  title: text,
  // It goes into a command.
  address: matching(/^0x[\da-f]+$/),
  at: pair,
  size: pair,
});
const readClients = named('Hyprland windows', list(client));
const readCursor = named('Hyprland cursor', maybe(record({ x: number, y: number })));

/** Our own window with this title. */
export async function hyprlandWindow(
  socketPath: string,
  title: string,
): Promise<HyprlandWindow | null> {
  const clients = readClients(JSON.parse(await ask(socketPath, 'j/clients')));
  const own = clients.find((window) => window.pid === process.pid && window.title === title);
  return own ? { address: own.address, ...own.at, width: own.size.x, height: own.size.y } : null;
}

const cursor = async (socketPath: string) =>
  readCursor(JSON.parse(await ask(socketPath, 'j/cursorpos')));

function command(action: 'move' | 'resize', x: number, y: number, { address }: HyprlandWindow) {
  const place = `x = ${Math.round(x)}, y = ${Math.round(y)}`;
  return `dispatch hl.dsp.window.${action}({ ${place}, window = "address:${address}" })`;
}

const failed = (error: unknown) =>
  console.warn('[overlay] Hyprland could not place the widget', error);

/** Moves and resizes the window with this title; null where Hyprland isn't the compositor. */
export function hyprlandAnchor(title: string) {
  const socketPath = hyprlandSocket();
  if (!socketPath) return null;

  let wanted: Size | null = null;
  let resizing = false;
  let drag: Point | null = null;

  async function applySizes(path: string) {
    resizing = true;
    try {
      while (wanted) {
        const { width, height } = wanted;
        wanted = null;
        const window = await hyprlandWindow(path, title);
        if (!window) return;
        if (window.width === width && window.height === height) continue;
        // Hyprland resizes around the middle; the corner has to stay.
        const resize = command('resize', width, height, window);
        await ask(path, `[[BATCH]]${resize} ; ${command('move', window.x, window.y, window)}`);
      }
    } finally {
      resizing = false;
    }
  }

  async function follow(path: string, grab: Point) {
    const window = await hyprlandWindow(path, title);
    if (!window) return;
    let { x, y } = window;
    while (drag === grab) {
      const pointer = await cursor(path);
      const next = pointer && {
        x: Math.round(pointer.x - grab.x),
        y: Math.round(pointer.y - grab.y),
      };
      if (next && drag === grab && (next.x !== x || next.y !== y)) {
        await ask(path, command('move', next.x, next.y, window));
        ({ x, y } = next);
      }
      await sleep(FRAME_MS);
    }
  }

  return {
    /** Of several sizes that come while one is applied, only the last counts. */
    resize(size: Size): void {
      wanted = size;
      if (!resizing) applySizes(socketPath).catch(failed);
    },
    /** Keeps the point at `grab` under the pointer until the drag ends. */
    startDrag(grab: Point): void {
      drag = { ...grab };
      follow(socketPath, drag).catch(failed);
    },
    stopDrag(): void {
      drag = null;
    },
  };
}
