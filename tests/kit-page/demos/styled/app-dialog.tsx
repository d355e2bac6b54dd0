import { type ComponentProps, useState } from 'react';
import { Button } from '@/renderer/src/ui/flat/button';
import { Dialog } from '@/renderer/src/ui/flat/dialog';
import { Sample } from '../../sample';

export const title = 'App dialog';

const STORY = 'Everyone who signed up hears of it, and the party is formed anew. ';

function Opener({ name, ...dialog }: Partial<ComponentProps<typeof Dialog>> & { name: string }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>{name}</Button>
      {open && (
        <Dialog title={name} {...dialog} onClose={() => setOpen(false)}>
          <div className="p-5">{dialog.children ?? <p className="text-muted">{STORY}</p>}</div>
        </Dialog>
      )}
    </>
  );
}

/** Can't be left before its work is over. */
function Busy() {
  const [busy, setBusy] = useState(false);
  return (
    <Opener
      name="Busy"
      busy={busy}
      footer={
        <Button
          variant="primary"
          className="ml-auto"
          disabled={busy}
          onClick={() => {
            setBusy(true);
            setTimeout(setBusy, 2000, false);
          }}
        >
          {busy ? 'Saving…' : 'Save'}
        </Button>
      }
    />
  );
}

export default function AppDialogDemo() {
  return (
    <>
      <Sample label="Sizes">
        <Opener name="Small" size="sm" />
        <Opener name="Medium" hint="With a word about what it is for." />
        <Opener name="Large" size="lg" />
      </Sample>
      <Sample label="Long text">
        <Opener name={STORY} hint={STORY.repeat(3)}>
          <p className="text-muted">{STORY.repeat(60)}</p>
        </Opener>
      </Sample>
      <Sample label="Work">
        <Busy />
      </Sample>
    </>
  );
}
