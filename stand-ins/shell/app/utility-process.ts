/*
 * Runs a script in a child Node process that finds a parentPort like the one Electron provides.
 * The exported fork() insists on a ready app, then a UtilityProcess starts the child and passes
 * its events on. Messages travel both ways over the IPC channel.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { needReady } from './ready';

type RealProcess = Pick<Electron.UtilityProcess, 'kill'>;

/** Gives the child the port of the real shell, which keeps messages until somebody listens. */
const PARENT_PORT = `
  import { EventEmitter } from 'node:events';
  const port = new EventEmitter();
  port.postMessage = (message) => { if (process.connected) process.send(message); };
  port.start = () => {};
  let early = [];
  process.on('message', (data) => {
    if (early) early.push(data);
    else port.emit('message', { data, ports: [] });
  });
  port.once('newListener', () => setImmediate(() => {
    const kept = early;
    early = null;
    for (const data of kept) port.emit('message', { data, ports: [] });
  }));
  process.on('disconnect', () => process.exit());
  process.parentPort = port;
`;

class UtilityProcess extends EventEmitter implements RealProcess {
  readonly #child: ChildProcess;

  constructor(path: string, args: string[]) {
    super();
    // The child reports the same platform as this process, even where that value was overridden
    // here.
    const platform = `Object.defineProperty(process, 'platform', { value: '${process.platform}' });`;
    const port = `data:text/javascript,${encodeURIComponent(PARENT_PORT + platform)}`;
    // The import runs before the script, so parentPort exists from its first line. Advanced
    // serialization keeps values such as Map that JSON would lose.
    this.#child = fork(path, args, {
      execArgv: ['--import', port],
      serialization: 'advanced',
      stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    });
    this.#child.on('spawn', () => this.emit('spawn'));
    this.#child.on('message', (message) => this.emit('message', message));
    this.#child.on('error', (error) => this.emit('error', 'FatalError', error.message, ''));
    // The code is null when a signal ended the child, as after kill(), and becomes 1.
    this.#child.on('exit', (code) => this.emit('exit', code ?? 1));
  }

  postMessage(message: unknown) {
    // Messages after the channel has closed are dropped.
    if (this.#child.connected) this.#child.send(message as object);
  }

  kill() {
    return this.#child.kill();
  }
}

export const utilityProcess = {
  fork(path: string, args: string[] = []) {
    needReady('utilityProcess cannot be created');
    return new UtilityProcess(path, args);
  },
};
