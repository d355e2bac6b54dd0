/*
 * Holds what the app asks of the stand-in shell against Electron's own types: no member that they
 * don't know, and none that the system at hand doesn't have. Loaded before the app.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import electron from 'electron';

/** Any object may be asked for the first two. Only a game's own build of Electron has the last. */
const ANYWHERE = ['then', 'toJSON', 'overwolf'];

/** They are there on every system, and do nothing on some. */
const WITHOUT_EFFECT = ['setFocusable', 'setSkipTaskbar', 'setVisibleOnAllWorkspaces'];

/** @param {string} what */
const fault = (what) => console.error(`[shell] Something failed: ${what}`);

/** @type {Map<string, { parent?: string, members: Map<string, string> }>} */
const types = new Map();

/** Each line of the types says one thing: a class, the systems that have its next member, or that. */
function readTypes() {
  const file = createRequire(import.meta.url).resolve('electron/electron.d.ts');
  let members = new Map();
  let systems = '';
  for (const line of readFileSync(file, 'utf8').split('\n')) {
    const [, name, parent] = /^ {2}(?:class|interface) (\w+)(?: extends (\w+))?/.exec(line) ?? [];
    if (name && !types.has(name)) {
      members = new Map();
      types.set(name, { parent, members });
    }
    if (line === '    /**') systems = '';
    systems = / @platform (.+)/.exec(line)?.[1] ?? systems;
    const member = /^ {4}(?:static |readonly )*(\w+)\??[:(<]/.exec(line)?.[1];
    if (member) members.set(member, systems);
  }
}

/** @param {string | undefined} type @returns {[member: string, systems: string][]} */
function membersOf(type) {
  const found = types.get(type ?? '');
  return found ? [...membersOf(found.parent), ...found.members] : [];
}

/** @param {object} object @param {string} type */
function watch(object, type) {
  const members = new Map(membersOf(type));
  let own = object;
  const roots = [Object.prototype, EventEmitter.prototype, Function.prototype, EventEmitter];
  while (!roots.includes(Object.getPrototypeOf(own))) own = Object.getPrototypeOf(own);

  for (const [name, systems] of members) {
    const real = Object.getOwnPropertyDescriptor(own, name)?.value;
    const isHere = !systems || systems.split(',').includes(process.platform);
    if (typeof real !== 'function' || isHere || WITHOUT_EFFECT.includes(name)) continue;
    own[name] = function (...values) {
      fault(`${type}.${name} is not for ${process.platform}`);
      return real.apply(this, values);
    };
  }
  const missing = new Proxy(Object.getPrototypeOf(own), {
    get(inherited, name, self) {
      if (typeof name === 'string' && !(name in inherited) && !ANYWHERE.includes(name))
        fault(
          members.has(name)
            ? `the stand-in has no ${type}.${name} yet`
            : `Electron has no ${type}.${name}`,
        );
      return Reflect.get(inherited, name, self);
    },
  });
  Object.setPrototypeOf(own, missing);
}

readTypes();
for (const [name, part] of Object.entries(electron)) {
  const type = `${name[0]?.toUpperCase()}${name.slice(1)}`;
  watch(part, type);
  if (typeof part === 'function') watch(part.prototype, type);
}
electron.app.once('browser-window-created', (_event, window) => {
  watch(window.webContents, 'WebContents');
});
