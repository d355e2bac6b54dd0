import { dialog } from 'tessel/core/components/dialog/dialog';
import { createDialogParts } from './dialog-parts';

const parts = createDialogParts(dialog, 'Dialog');

export const Dialog = parts.Root;
export const DialogTrigger = parts.Trigger;
export const DialogBackdrop = parts.Backdrop;
export const DialogContent = parts.Content;
export const DialogTitle = parts.Title;
export const DialogDescription = parts.Description;
export const DialogClose = parts.Close;
export const DialogShortcut = parts.Shortcut;
