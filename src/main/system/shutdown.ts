/** An update may yet fail to install, and the app then goes on as if nothing had been. */
export type ShutdownReason = 'quit' | 'update' | 'session-end';

export interface Shutdown {
  reason: ShutdownReason;
  /**
   * Lets the end wait for this, for as long as it takes or `atMostMs`. Windows waits for nobody when
   * its session ends: what has to be saved then is saved before the listener returns.
   */
  join(work: Promise<unknown>, atMostMs?: number): void;
}

type Listener = (shutdown: Shutdown) => void;

const listeners: Listener[] = [];
let underWay = false;

/** Calls back when the app is about to end. Who came last is asked first, and waited for. */
export function onShutdown(listener: Listener): void {
  listeners.push(listener);
}

export function isShuttingDown(): boolean {
  return underWay;
}

async function settled(work: Promise<unknown>, atMostMs?: number) {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<void>((resolve) => {
    if (atMostMs !== undefined) timer = setTimeout(resolve, atMostMs);
  });
  try {
    await Promise.race([work, limit]);
  } catch (error) {
    console.warn('[shutdown] could not save everything', error);
  } finally {
    clearTimeout(timer);
  }
}

/** Asks everybody to save what they have. Null when all of it happened at once. */
export function shutDown(reason: ShutdownReason): Promise<void> | null {
  underWay = true;
  const rest = [...listeners];
  const next = (): Promise<void> | null => {
    for (let listener = rest.pop(); listener; listener = rest.pop()) {
      const joined: Promise<void>[] = [];
      try {
        listener({ reason, join: (work, atMostMs) => joined.push(settled(work, atMostMs)) });
      } catch (error) {
        console.warn('[shutdown] could not save everything', error);
      }
      if (joined.length > 0 && reason !== 'session-end')
        return Promise.all(joined).then(() => next() ?? undefined);
    }
    return null;
  };
  return next();
}

/** The app was about to end, and stays after all. */
export function stayOpen(): void {
  underWay = false;
}
