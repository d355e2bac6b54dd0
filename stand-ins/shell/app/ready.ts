let ready = false;

export const isReady = () => ready;

export function becomeReady() {
  ready = true;
}

/** Much of the real module refuses to work before the app is ready. */
export function needReady(what: string) {
  if (!ready) throw new Error(`${what} before the app is ready`);
}
