import { shutDown, shutDownNow, stayOpen } from '@/main/system/shutdown';

interface QuitOptions {
  /** Takes the app off the screen, which it leaves for good once all is saved. */
  hide(): void;
  quit(): void;
}

/** Lets the app end only when nothing can be lost any more. */
export function quitSequence({ hide, quit }: QuitOptions) {
  let ending = false;
  let saved = false;
  let installing = false;

  return {
    /** Whether the app ends for good. One that only makes way for an installer may still stay. */
    isEnding: () => ending,

    /** Holds the first request to quit until everything is saved, then quits by itself. */
    request(request: { preventDefault(): void }): void {
      if (saved) return;
      if (installing) {
        // The installer has its turn, and doesn't wait for a second look at what is saved.
        shutDownNow();
        return;
      }
      if (!ending) {
        // The last window to go asks as well, in the middle of this.
        ending = true;
        const rest = shutDown({ final: true });
        saved = rest === null;
        if (!rest) return;
        hide();
        void rest.then(() => {
          saved = true;
          quit();
        });
      }
      request.preventDefault();
    },

    /**
     * Saves everything before an installer ends the app. Answers with the way back for when the
     * installation fails.
     */
    async prepareInstall(): Promise<() => void> {
      await shutDown({ final: false });
      installing = true;
      return () => {
        installing = false;
        stayOpen();
      };
    },
  };
}
