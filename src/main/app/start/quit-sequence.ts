import { shutDown, stayOpen } from '@/main/system/shutdown';

interface QuitOptions {
  /** Takes the app off the screen, which it leaves for good once all is saved. */
  hide(): void;
  quit(): void;
}

/** Lets the app end only when nothing can be lost any more. */
export function quitSequence({ hide, quit }: QuitOptions) {
  let saving = false;
  let saved = false;
  let installing = false;

  return {
    isInstalling: () => installing,

    /** Holds the first request to quit until everything is saved, then quits by itself. */
    request(request: { preventDefault(): void }): void {
      if (saved) return;
      if (!saving) {
        const rest = shutDown('quit');
        // The installer of an update has its turn: it doesn't wait for a second look.
        if (!rest || installing) return;
        saving = true;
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
      await shutDown('update');
      installing = true;
      return () => {
        installing = false;
        stayOpen();
      };
    },
  };
}
