const CAPTURE_STOP_MS = 1000;
const UPLOAD_FLUSH_MS = 5000;

interface FightSteps {
  /** Settles when capture has stopped and the fight under way is handed to the history. */
  finishFight(): Promise<void>;
  stopCollector(): void;
  flushHistory(): Promise<void>;
  flushUploads(): Promise<void>;
}

export interface QuitSteps extends FightSteps {
  /** Whether quitting now would lose a fight, a write of the history, an upload or a sign-out. */
  unfinished(): boolean;
  /** Settles when nobody is left signed in who has signed out. */
  finishSignOut(): Promise<void>;
  quit(): void;
}

function atMost(duration: number, work: Promise<void>): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(resolve, duration);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** Settles, never failing, when the histories are written and the uploads have had their time. */
export async function saveFights(steps: FightSteps): Promise<void> {
  try {
    await atMost(CAPTURE_STOP_MS, steps.finishFight()).finally(steps.stopCollector);
  } catch (error) {
    console.warn('[aion2-history] could not finish the fight', error);
  }
  try {
    await steps.flushHistory();
    await atMost(UPLOAD_FLUSH_MS, steps.flushUploads());
  } catch (error) {
    console.warn('[aion2-history] could not save everything', error);
  }
}

/** Holds the first request to quit until nothing can be lost any more, then quits by itself. */
export function quitHold(steps: QuitSteps): (request: { preventDefault(): void }) => void {
  let holding = false;
  let saved = false;

  const finish = async () => {
    await saveFights(steps);
    await steps.finishSignOut();
    saved = true;
    steps.quit();
  };

  return (request) => {
    if (saved || (!holding && !steps.unfinished())) return;
    request.preventDefault();
    if (holding) return;
    holding = true;
    void finish();
  };
}
