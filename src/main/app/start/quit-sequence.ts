const CAPTURE_STOP_MS = 1000;
const UPLOAD_FLUSH_MS = 5000;

export interface QuitSteps {
  /** Whether a fight, a write of the history or an upload would be lost by quitting now. */
  unfinished(): boolean;
  /** Settles when capture has stopped and the fight under way is handed to the history. */
  finishFight?(): Promise<void>;
  stopCollector?(): void;
  flushHistory(): Promise<void>;
  flushUploads?(): Promise<void>;
  quit(): void;
}

function atMost(duration: number, work: Promise<void> | undefined): Promise<void> {
  if (!work) return Promise.resolve();
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, duration);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Holds the first request to quit until nothing can be lost any more, then quits by itself. */
export function quitHold(steps: QuitSteps): (request: { preventDefault(): void }) => void {
  let holding = false;
  let saved = false;

  const finish = async () => {
    try {
      await atMost(CAPTURE_STOP_MS, steps.finishFight?.());
    } catch (error) {
      console.warn('[aion2-history] could not finish the fight', error);
    }
    try {
      steps.stopCollector?.();
      await steps.flushHistory();
      await atMost(UPLOAD_FLUSH_MS, steps.flushUploads?.());
    } catch (error) {
      console.warn('[aion2-history] could not save everything', error);
    } finally {
      saved = true;
      steps.quit();
    }
  };

  return (request) => {
    if (saved || (!holding && !steps.unfinished())) return;
    request.preventDefault();
    if (holding) return;
    holding = true;
    void finish();
  };
}
