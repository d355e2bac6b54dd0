import Module, { createRequire, register } from 'node:module';
import { likelyUserData } from './app/app-paths';
import { isRunning } from './app/instance-lock';
import { moduleSlot } from './app/module-slot';
import { startEarly } from './browser/browser';

// A second start of the app only hands its arguments over: it needs no browser.
const alone = isRunning(likelyUserData()).then((running) => {
  if (!running) startEarly();
});

register(
  `data:text/javascript,${encodeURIComponent(`
    export const resolve = (name, context, next) =>
      name === 'electron'
        ? { url: ${JSON.stringify(new URL('./electron.js', import.meta.url).href)}, shortCircuit: true }
        : next(name, context);
  `)}`,
);

// Packages that still use `require` ask the old loader.
const loader = Module as unknown as {
  _load(request: string, parent: unknown, isMain: boolean): unknown;
};
const load = loader._load;
const require = createRequire(import.meta.url);
loader._load = (request, parent, isMain) =>
  request === 'electron'
    ? (moduleSlot.electron ?? require('./electron.js').default)
    : load.call(loader, request, parent, isMain);

await alone;
