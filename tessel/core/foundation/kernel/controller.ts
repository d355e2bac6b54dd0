import { whenKept } from './lifecycle';
import type { PrimitiveContext } from './types';

// From the page's own registry, so that every load of this code knows a controller.
const ATTACH = Symbol.for('tessel.controller.attach');
const DETACH = Symbol.for('tessel.controller.detach');
const ATTACHED = Symbol.for('tessel.controller.attached');

type Members = Record<PropertyKey, unknown>;

/** Whether a name may stand for a method before there is an api to ask. */
export function methodName(key: unknown) {
  return (
    typeof key === 'string' &&
    /^[a-z]/.test(key) &&
    key !== 'internal' &&
    // A controller must pass neither for a promise nor for something that prints itself.
    key !== 'then' &&
    key !== 'toJSON' &&
    !(key in Object.prototype)
  );
}

/**
 * An object that authors hold instead of a component's api, also before the component exists. What
 * is called too early does nothing.
 */
export function createController<Api extends object = Members>(): Api {
  let attached: Members | undefined;
  const forwarders = new Map<PropertyKey, (...args: unknown[]) => unknown>();

  function forwarder(name: PropertyKey) {
    let forward = forwarders.get(name);
    if (!forward) {
      forward = (...args) => {
        const member = attached?.[name];
        return typeof member === 'function' ? member.apply(attached, args) : undefined;
      };
      forwarders.set(name, forward);
    }
    return forward;
  }

  const protocol = new Map<PropertyKey, () => unknown>([
    [ATTACHED, () => attached !== undefined],
    ['internal', () => undefined],
  ]);
  const attach = (api: Members) => {
    attached = api;
  };
  const detach = (api: Members) => {
    if (attached === api) attached = undefined;
  };
  protocol.set(ATTACH, () => attach);
  protocol.set(DETACH, () => detach);

  function read(name: PropertyKey) {
    const own = protocol.get(name);
    if (own) return own();
    if (!attached) return methodName(name) ? forwarder(name) : undefined;
    const member = attached[name];
    return typeof member === 'function' ? forwarder(name) : member;
  }

  const shows = (name: PropertyKey) =>
    !!attached && name !== 'internal' && Object.hasOwn(attached, name);

  return new Proxy({} as Api, {
    get: (_target, name) => read(name),
    has: (_target, name) => shows(name),
    ownKeys: () => Reflect.ownKeys(attached ?? {}).filter(shows),
    getOwnPropertyDescriptor: (_target, name) =>
      shows(name)
        ? { value: read(name), writable: false, enumerable: true, configurable: true }
        : undefined,
  });
}

function tell(controller: unknown, about: symbol, api: object) {
  if (!controller || (typeof controller !== 'object' && typeof controller !== 'function')) return;
  const member = (controller as Members)[about];
  if (typeof member === 'function') member.call(controller, api);
}

export function attachController(controller: unknown, api: object) {
  tell(controller, ATTACH, api);
}

export function detachController(controller: unknown, api: object) {
  tell(controller, DETACH, api);
}

/** Keeps an api attached to the `controller` option while its instance is kept. */
export function connectController(
  context: Pick<PrimitiveContext, 'options' | 'onOptions'>,
  api: object,
) {
  let current: unknown = context.options().controller;
  let kept = false;
  whenKept(() => {
    kept = true;
    attachController(current, api);
    return () => {
      kept = false;
      detachController(current, api);
    };
  });
  context.onOptions(({ controller }) => {
    if (controller === current) return;
    detachController(current, api);
    current = controller;
    if (kept) attachController(current, api);
  });
}
