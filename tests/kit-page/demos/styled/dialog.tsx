import { Trash2 } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '@/renderer/src/ui/raised/alert-dialog';
import { Button } from '@/renderer/src/ui/raised/button';
import { Dialog, DialogContent, DialogTitle } from '@/renderer/src/ui/raised/dialog';
import { Input } from '@/renderer/src/ui/raised/input';
import { Sample } from '../../sample';

export const title = 'Dialogs';

const STORY = 'The item goes back to the pool, and everyone who asked for it may roll once more. ';

function Window({
  name,
  children,
  ...props
}: ComponentProps<typeof DialogContent> & { name: string }) {
  const [open, setOpen] = useState(false);
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <Button variant="outline" onClick={() => setOpen(true)}>
        {name}
      </Button>
      <DialogContent {...props}>{children}</DialogContent>
    </Dialog>
  );
}

function Question({
  name,
  media,
  order,
  size,
}: {
  name: string;
  media?: boolean;
  order?: ComponentProps<typeof AlertDialogFooter>['order'];
  size?: 'default' | 'sm';
}) {
  return (
    <AlertDialog>
      <AlertDialogTrigger render={<Button variant="outline" />}>{name}</AlertDialogTrigger>
      <AlertDialogContent size={size}>
        <AlertDialogHeader>
          {media && (
            <div
              data-slot="alert-dialog-media"
              className="grid size-10 place-items-center rounded-lg bg-destructive/15 text-destructive"
            >
              <Trash2 className="size-5" />
            </div>
          )}
          <AlertDialogTitle>Take back Ashkandi?</AlertDialogTitle>
          <AlertDialogDescription>{STORY}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter order={order}>
          <AlertDialogCancel>Keep</AlertDialogCancel>
          <AlertDialogCancel variant="destructive">Take back</AlertDialogCancel>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

export default function DialogDemo() {
  return (
    <>
      <Sample label="Dialog">
        <Window name="Short">
          <DialogTitle>Ashkandi, Greatsword of the Brotherhood</DialogTitle>
          <p className="text-muted">Binds when picked up. Two-hand sword.</p>
        </Window>
        <Window name="Without a close button" showCloseButton={false}>
          <DialogTitle>Press Escape</DialogTitle>
        </Window>
        <Window name="Scrolls" scrollable>
          <DialogTitle>Long story</DialogTitle>
          <p className="text-muted">{STORY.repeat(40)}</p>
        </Window>
        <Window name="Flush" flush>
          <DialogTitle className="border-b p-4">Long story</DialogTitle>
          <div className="overflow-y-auto p-4">
            <p className="mb-4 text-muted">{STORY.repeat(40)}</p>
            <Button>Roll again</Button>
          </div>
        </Window>
        <Window name="Operational" appearance="operational">
          <DialogTitle>Large targets</DialogTitle>
          <Input aria-label="Name" placeholder="Name" />
          <Button>Save</Button>
        </Window>
      </Sample>
      <Sample label="Alert dialog">
        <Question name="Plain" />
        <Question name="With a picture" media />
        <Question name="Safe first" order="safe-first" />
        <Question name="Small" size="sm" media />
      </Sample>
    </>
  );
}
