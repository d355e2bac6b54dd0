import Module, { register } from 'node:module';
import { likelyUserData } from './app-paths';
import { startEarly } from './browser';
import electron from './electron';
import { isRunning } from './instance-lock';

const url = new URL('./electron.js', import.meta.url).href;

// Packages that still use `require` ask the old loader, the app's own modules the new one.
const loader = Module as unknown as {
  _load(request: string, parent: unknown, isMain: boolean): unknown;
};
const load = loader._load;
loader._load = (request, parent, isMain) =>
  request === 'electron' ? electron : load.call(loader, request, parent, isMain);

register(
  `data:text/javascript,${encodeURIComponent(`
    export const resolve = (name, context, next) =>
      name === 'electron' ? { url: ${JSON.stringify(url)}, shortCircuit: true } : next(name, context);
  `)}`,
);

// A second start of the app only hands its arguments over: it needs no browser.
if (!(await isRunning(likelyUserData()))) startEarly();
