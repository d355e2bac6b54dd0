export interface Shutdown {
  /** False before an update is installed: that may fail, and the app then goes on as it was. */
  final: boolean;
  /**
   * Lets the end wait for this, for as long as it takes or `atMostMs`; the log names it if that is
   * long. Windows waits for nobody when its session ends: what must not be lost then is saved before
   * the listener returns.
   */
  join(name: string, work: Promise<unknown>, atMostMs?: number): void;
}

const LONG_MS = 5000;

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

function notSaved(error: unknown) {
  console.warn('[shutdown] could not save everything', error);
}

async function settled(name: string, work: Promise<unknown>, atMostMs?: number) {
  const long = setTimeout(() => console.warn(`[shutdown] still waiting for ${name}`), LONG_MS);
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<void>((resolve) => {
    if (atMostMs !== undefined) timer = setTimeout(resolve, atMostMs);
  });
  await Promise.race([work, limit]).catch(notSaved);
  clearTimeout(timer);
  clearTimeout(long);
}

/** Lets one save what it has; answers with what it wants to be waited for. */
function ask(listener: Listener, final: boolean): Promise<void>[] {
  const joined: Promise<void>[] = [];
  try {
    listener({ final, join: (...work) => joined.push(settled(...work)) });
  } catch (error) {
    notSaved(error);
  }
  return joined;
}

/** Lets everybody save what they have. Null when all of it happened at once. */
export function shutDown({ final }: Pick<Shutdown, 'final'>): Promise<void> | null {
  underWay = true;
  const rest = [...listeners];
  const next = (): Promise<void> | null => {
    for (let listener = rest.pop(); listener; listener = rest.pop()) {
      const joined = ask(listener, final);
      if (joined.length > 0) return Promise.all(joined).then(() => next() ?? undefined);
    }
    return null;
  };
  return next();
}

/** The same for an end that waits for nobody. */
export function shutDownNow(): void {
  underWay = true;
  for (const listener of listeners.toReversed()) ask(listener, true);
}

/** The app was about to end, and stays after all. */
export function stayOpen(): void {
  underWay = false;
}
