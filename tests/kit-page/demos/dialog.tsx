import type { ReactNode } from 'react';
import {
  AlertDialog,
  AlertDialogBackdrop,
  AlertDialogClose,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
  AlertDialogTrigger,
} from 'tessel/bindings/alert-dialog';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogShortcut,
  DialogTitle,
  DialogTrigger,
} from 'tessel/bindings/dialog';

export const title = 'Dialog';

const BUTTON =
  'rounded bg-raised px-2 py-1 hover:bg-line data-disabled:opacity-40 data-pending:animate-pulse';
const BACKDROP =
  'fixed inset-0 bg-black/50 transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0';
const WINDOW =
  'fixed inset-0 m-auto h-fit w-80 rounded-lg border border-line bg-surface p-4 shadow-xl transition-[opacity,scale] ' +
  'data-starting-style:scale-95 data-starting-style:opacity-0 data-ending-style:scale-95 data-ending-style:opacity-0 ' +
  'data-nested-open:-translate-y-3 data-nested-open:scale-95';

function Text({ heading, children }: { heading: string; children: ReactNode }) {
  return (
    <>
      <DialogTitle className="font-semibold">{heading}</DialogTitle>
      <DialogDescription className="mb-3 text-muted">{children}</DialogDescription>
    </>
  );
}

/** Fails every other time. */
function createSaving() {
  let attempts = 0;
  return () =>
    new Promise<void>((resolve, reject) => {
      attempts += 1;
      const end = attempts % 2 ? () => reject(new Error('The server is busy.')) : resolve;
      setTimeout(end, 1500);
    });
}

const save = createSaving();

function Saving() {
  return (
    <Dialog>
      <DialogTrigger className={BUTTON}>With an action that takes time</DialogTrigger>
      <DialogBackdrop className={BACKDROP} />
      <DialogContent className={WINDOW}>
        <Text heading="Rename the group">The first attempt fails, the second one works.</Text>
        <input
          aria-label="Name"
          defaultValue="Friday raid"
          className="mb-3 w-full rounded bg-ground px-2 py-1"
        />
        <div className="flex items-center gap-2">
          <DialogClose className={BUTTON}>Cancel</DialogClose>
          <DialogClose className={BUTTON} action={save}>
            {({ error }) => (error ? `${error.message} Try again` : 'Save')}
          </DialogClose>
        </div>
      </DialogContent>
    </Dialog>
  );
}

function Level({ depth }: { depth: number }) {
  return (
    <Dialog>
      <DialogTrigger className={BUTTON}>{`Level ${depth}`}</DialogTrigger>
      <DialogBackdrop className={BACKDROP} />
      <DialogContent className={WINDOW}>
        <Text heading={`Level ${depth}`}>The ones beneath step back.</Text>
        <div className="flex gap-2">
          {depth < 3 && <Level depth={depth + 1} />}
          <DialogClose className={BUTTON}>Close</DialogClose>
        </div>
      </DialogContent>
    </Dialog>
  );
}

function Beside() {
  return (
    <Dialog modal={false}>
      <DialogTrigger className={BUTTON} shortcut="mod+k">
        Beside the page <DialogShortcut className="text-muted" />
      </DialogTrigger>
      <DialogContent className={`${WINDOW} mt-auto mr-4 mb-4`}>
        <Text heading="Notes">The page behind stays usable.</Text>
        <DialogClose className={BUTTON}>Close</DialogClose>
      </DialogContent>
    </Dialog>
  );
}

export default function DialogDemo() {
  return (
    <div className="flex flex-wrap gap-2">
      <Saving />
      <Level depth={1} />
      <Beside />
      <AlertDialog>
        <AlertDialogTrigger className={BUTTON}>Alert</AlertDialogTrigger>
        <AlertDialogBackdrop className={BACKDROP} />
        <AlertDialogContent className={WINDOW}>
          <AlertDialogTitle className="font-semibold">Give the bow to Mira?</AlertDialogTitle>
          <AlertDialogDescription className="mb-3 text-muted">
            The raid hears of it at once.
          </AlertDialogDescription>
          <div className="flex gap-2">
            <AlertDialogClose className={BUTTON}>Not yet</AlertDialogClose>
            <AlertDialogClose className={BUTTON} value="give">
              Give
            </AlertDialogClose>
          </div>
        </AlertDialogContent>
      </AlertDialog>
    </div>
  );
}
