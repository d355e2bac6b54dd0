import { spawn } from 'node:child_process';
import { utilityProcess } from 'electron';

/** What the collector client needs of its child process, whichever way it was started. */
export interface CollectorProcess {
  /** Answers whether the process got the signal; one that has not started yet gets none. */
  kill(): boolean;
  on(event: 'spawn', listener: () => void): unknown;
  on(event: 'message', listener: (message: unknown) => void): unknown;
  on(event: 'error', listener: (error: unknown) => void): unknown;
  on(event: 'exit', listener: (code: number | null) => void): unknown;
  /** Throws when the process can't be reached any more. */
  postMessage(message: unknown): void;
}

/** Utility processes can't be started through a helper program, which Linux needs for capturing. */
function startPlainProcess(modulePath: string, captureHelper: string | null): CollectorProcess {
  const command = [...(captureHelper ? [captureHelper] : []), process.execPath, modulePath];
  const child = spawn(command[0]!, command.slice(1), {
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  });
  const handle: CollectorProcess = {
    // A collector that hangs would not hear a polite request.
    kill: () => child.kill('SIGKILL'),
    on(event: string, listener: (...args: never[]) => void) {
      child.on(event, listener as (...args: unknown[]) => void);
      return handle;
    },
    postMessage(message) {
      if (!child.connected) throw new Error('collector-disconnected');
      child.send(message as object);
    },
  };
  return handle;
}

export interface CollectorProcessOptions {
  /** The program that gives the collector the right to capture on Linux, once it is installed. */
  captureHelper?: string | null;
  platform?: string;
}

export function startCollectorProcess(
  modulePath: string,
  { captureHelper = null, platform = process.platform }: CollectorProcessOptions = {},
): CollectorProcess {
  return platform === 'linux'
    ? startPlainProcess(modulePath, captureHelper)
    : utilityProcess.fork(modulePath, [], { serviceName: 'AION 2 collector' });
}
