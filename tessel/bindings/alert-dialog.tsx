import { alertDialog } from 'tessel/core/components/dialog/dialog';
import { createDialogParts } from './dialog-parts';

const parts = createDialogParts(alertDialog, 'AlertDialog');

export const AlertDialog = parts.Root;
export const AlertDialogTrigger = parts.Trigger;
export const AlertDialogBackdrop = parts.Backdrop;
export const AlertDialogContent = parts.Content;
export const AlertDialogTitle = parts.Title;
export const AlertDialogDescription = parts.Description;
export const AlertDialogClose = parts.Close;
export const AlertDialogShortcut = parts.Shortcut;
