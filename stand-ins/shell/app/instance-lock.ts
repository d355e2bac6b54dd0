import { createHash } from 'node:crypto';
import { mkdirSync, unlinkSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { machine } from '../system';

/** What a second start of the app hands to the running one. */
export interface SecondStart {
  argv: string[];
  cwd: string;
  additionalData?: unknown;
}

/** The longest path that every system takes for a socket. */
const MAX_PATH = 100;

function lockPath(userData: string) {
  const digest = createHash('sha256').update(userData).digest('hex').slice(0, 16);
  if (machine === 'win32') return `\\\\.\\pipe\\brevane-${digest}`;
  const path = join(userData, 'instance.sock');
  return path.length > MAX_PATH ? join(tmpdir(), `brevane-${digest}.sock`) : path;
}

/** Whether another process of the app answers on this folder. */
export function isRunning(userData: string) {
  return new Promise<boolean>((resolve) => {
    const socket = connect(lockPath(userData));
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('error', () => resolve(false));
  });
}

const TELL = `
  const { workerData: { path, text, done } } = require('node:worker_threads');
  const finish = (result) => { Atomics.store(done, 0, result); Atomics.notify(done, 0); };
  const socket = require('node:net').connect(path, () => socket.write(text));
  socket.on('data', () => { socket.destroy(); finish(1); });
  socket.on('error', () => finish(2));
`;

/** Tells the running process of this start and waits for it, as the lock is asked for in one step. */
function tellRunning(path: string, start: SecondStart) {
  const done = new Int32Array(new SharedArrayBuffer(4));
  const worker = new Worker(TELL, {
    eval: true,
    execArgv: [],
    workerData: { path, text: `${JSON.stringify(start)}\n`, done },
  });
  Atomics.wait(done, 0, 0, 5000);
  void worker.terminate();
  // Only a refused connection means that nobody is there: somebody busy answers late.
  return done[0] !== 2;
}

export function instanceLock(onSecondStart: (start: SecondStart) => void) {
  let server: Server | null = null;

  function listen(path: string) {
    const next = createServer((socket) => {
      let text = '';
      socket.setEncoding('utf8');
      socket.on('error', () => {});
      socket.on('data', (chunk: string) => {
        text += chunk;
        if (!text.endsWith('\n')) return;
        socket.end('ok');
        onSecondStart(JSON.parse(text) as SecondStart);
      });
    });
    next.on('error', () => {}); // Told below by whether it listens.
    next.listen(path);
    next.unref();
    return next.listening ? next : null;
  }

  return {
    request(userData: string, additionalData?: unknown) {
      if (server) return true;
      const path = lockPath(userData);
      if (machine !== 'win32') mkdirSync(userData, { recursive: true });
      server = listen(path);
      if (server) return true;
      if (tellRunning(path, { argv: process.argv, cwd: process.cwd(), additionalData }))
        return false;
      // Nobody answers: the socket was left behind by a process that was killed.
      try {
        unlinkSync(path);
      } catch {
        // Somebody else has just taken it away.
      }
      server = listen(path);
      return server !== null;
    },
    has: () => server !== null,
    release() {
      server?.close();
      server = null;
    },
  };
}
