import type { CaptureInstallState } from '@/shared/capture/meter-setup';

/** An installation of which the windows follow every step. */
export interface CaptureInstaller {
  status(): CaptureInstallState;
  /** Runs the whole installation and answers how it ended. */
  start(): Promise<CaptureInstallState>;
}

type Report = (state: CaptureInstallState) => void;

/** Lets one installation run at a time. `install` never fails: its answer says what went wrong. */
export function captureInstaller(
  publish: Report,
  install: (report: Report) => Promise<CaptureInstallState>,
): CaptureInstaller {
  let state: CaptureInstallState = { phase: 'idle' };
  let running = false;

  function report(next: CaptureInstallState) {
    state = next;
    publish(next);
  }

  return {
    status: () => state,
    async start() {
      if (running) return state;
      running = true;
      try {
        report(await install(report));
      } finally {
        running = false;
      }
      return state;
    },
  };
}
