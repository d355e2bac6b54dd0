import Module, { createRequire, register } from 'node:module';
import { likelyUserData } from './app/app-paths';
import { isRunning } from './app/instance-lock';
import { moduleSlot } from './app/module-slot';
import { startEarly } from './browser/browser';
import { noteFailure, shellState } from './desktop/shell-state';
import { machine } from './system';

// A second start of the app only hands its arguments over: it needs no browser.
const alone = isRunning(likelyUserData()).then((running) => {
  if (!running) startEarly();
});

const { BV_SHELL_SYSTEM: played = machine } = process.env;
Object.defineProperty(process, 'platform', { value: played });
shellState.hasParentChannel = Boolean(process.channel);

// Node would end with these, the real shell goes on.
process.on('unhandledRejection', (cause) => noteFailure('nobody heard of a failure', cause));
process.on('uncaughtException', (cause) => noteFailure('nobody caught an error', cause));

// Nobody reads what the app says: who started it is gone, and noting that would only fail again.
for (const output of [process.stdout, process.stderr]) output.on('error', () => process.exit(1));

const electron = { url: new URL('./electron.js', import.meta.url).href, shortCircuit: true };
type Next = (name: string, context: unknown) => object;
type Resolve = (name: string, context: unknown, next: Next) => object;
// Newer runtimes ask in the same thread, and warn of the older way.
const { registerHooks } = Module as { registerHooks?(hooks: { resolve: Resolve }): unknown };
if (registerHooks) {
  registerHooks({
    resolve: (name, context, next) => (name === 'electron' ? electron : next(name, context)),
  });
} else {
  register(
    `data:text/javascript,${encodeURIComponent(`
      export const resolve = (name, context, next) =>
        name === 'electron' ? ${JSON.stringify(electron)} : next(name, context);
    `)}`,
  );
}

// Packages that still use `require` ask the old loader.
const loader = Module as unknown as {
  _load(request: string, parent: unknown, isMain: boolean): unknown;
};
const load = loader._load;
const require = createRequire(import.meta.url);
loader._load = (request, parent, isMain) => {
  if (request === 'electron') return moduleSlot.electron ?? require('./electron.js').default;
  // The libraries of a system that is only played can't be loaded.
  if (request === 'koffi' && played !== machine) return moduleSlot.koffi;
  return load.call(loader, request, parent, isMain);
};

await alone;
