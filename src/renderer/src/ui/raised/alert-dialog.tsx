/*
 * Builds the app's confirmation dialogs from the kit's parts. `AlertDialog` decides where the
 * popup is mounted, and `AlertDialogContent` brings its own backdrop and decides where the focus
 * starts. It also publishes its size as `data-size` on a named group, which the header and the
 * footer read through CSS; outside the content their size-dependent styles don't apply.
 */
import { type ComponentProps, useRef } from 'react';
import {
  AlertDialogBackdrop,
  AlertDialogClose,
  AlertDialogTrigger,
  AlertDialog as KitAlertDialog,
  AlertDialogContent as KitAlertDialogContent,
  AlertDialogDescription as KitAlertDialogDescription,
  AlertDialogTitle as KitAlertDialogTitle,
} from 'tessel/bindings/alert-dialog';
import { useComposedRefs } from '@/lib/composition';
import { cn } from '@/lib/utils';
import { Button, type ButtonProps } from './button';
import { dialogOverlayClassName, dialogPanelClassName } from './dialog-style';
import { firstTabbable, usePopupHost } from './popup-host';
import type { Styled } from './styled';

export { AlertDialogTrigger };

/**
 * A container given by the caller wins; null or undefined falls back to the surrounding popup
 * host.
 */
export function AlertDialog({ container, ...props }: ComponentProps<typeof KitAlertDialog>) {
  const host = usePopupHost();
  return <KitAlertDialog {...props} container={container ?? host} />;
}

export function AlertDialogOverlay({
  className,
  ...props
}: Styled<ComponentProps<typeof AlertDialogBackdrop>>) {
  return <AlertDialogBackdrop {...props} className={cn(dialogOverlayClassName, className)} />;
}

/**
 * Renders the backdrop itself, so callers don't add an `AlertDialogOverlay` of their own.
 */
export function AlertDialogContent({
  size = 'default',
  initialFocus,
  ref,
  className,
  ...props
}: Styled<ComponentProps<typeof KitAlertDialogContent>> & { size?: 'default' | 'sm' }) {
  // Needed here to find the first tabbable element. It is read inside a function because the panel
  // doesn't exist yet during the first render; composing the refs lets the caller's `ref` work as
  // well.
  const panel = useRef<HTMLDivElement>(null);
  return (
    <>
      <AlertDialogOverlay />
      <KitAlertDialogContent
        {...props}
        data-size={size}
        initialFocus={initialFocus ?? (() => firstTabbable(panel.current))}
        ref={useComposedRefs(panel, ref)}
        className={cn(
          dialogPanelClassName,
          'group/alert-dialog max-w-xs data-[size=default]:sm:max-w-md',
          className,
        )}
      />
    </>
  );
}

/**
 * Centred when narrow or small. With the default size on wider screens it turns to the left, and a
 * media slot then makes two columns: the media spans two rows, with the title and the description
 * stacked beside it.
 */
export function AlertDialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-dialog-header"
      className={cn(
        'grid justify-items-center gap-1.5 text-center *:data-[slot=alert-dialog-media]:mb-1.5',
        'sm:group-data-[size=default]/alert-dialog:justify-items-start sm:group-data-[size=default]/alert-dialog:text-left',
        // Beside the title and the description.
        'sm:group-data-[size=default]/alert-dialog:has-data-[slot=alert-dialog-media]:grid-cols-[auto_minmax(0,1fr)] sm:group-data-[size=default]/alert-dialog:has-data-[slot=alert-dialog-media]:gap-x-3',
        'sm:group-data-[size=default]/alert-dialog:*:data-[slot=alert-dialog-media]:row-span-2',
        className,
      )}
      {...props}
    />
  );
}

/**
 * With the safe button first in code, `flex-col-reverse` puts the last one, the primary, on top,
 * while `flex-col` keeps the safe one there.
 */
const ORDERS = { 'primary-first': 'flex-col-reverse', 'safe-first': 'flex-col' };

export function AlertDialogFooter({
  order = 'primary-first',
  className,
  ...props
}: ComponentProps<'div'> & {
  /** Which button is on top where there is no room for a row; the safe one comes first in code. */
  order?: keyof typeof ORDERS;
}) {
  // The order matters only in a column: from `sm` up `sm:flex-row` overrides it, and a small
  // dialog uses a grid of two equal columns, where a flex direction has no effect.
  return (
    <div
      data-slot="alert-dialog-footer"
      className={cn(
        '-mx-4 -mb-4 flex gap-2 rounded-b-xl border-t bg-muted/30 p-4 sm:flex-row sm:justify-end',
        'group-data-[size=sm]/alert-dialog:grid group-data-[size=sm]/alert-dialog:grid-cols-2',
        ORDERS[order],
        className,
      )}
      {...props}
    />
  );
}

export function AlertDialogTitle({
  className,
  ...props
}: Styled<ComponentProps<typeof KitAlertDialogTitle>>) {
  return (
    <KitAlertDialogTitle
      {...props}
      className={cn('font-display font-medium text-base', className)}
    />
  );
}

export function AlertDialogDescription({
  className,
  ...props
}: Styled<ComponentProps<typeof KitAlertDialogDescription>>) {
  return (
    <KitAlertDialogDescription
      {...props}
      className={cn(
        'text-balance text-muted-foreground text-sm [&_a:hover]:text-foreground [&_a]:underline [&_a]:underline-offset-3',
        className,
      )}
    />
  );
}

/**
 * Closes the dialog through the kit while looking like a `Button`: `variant` and `size` go to the
 * button, the remaining props to the kit's close part.
 */
export function AlertDialogCancel({
  variant = 'outline',
  size = 'default',
  ...props
}: Styled<ComponentProps<typeof AlertDialogClose>> & Pick<ButtonProps, 'variant' | 'size'>) {
  return <AlertDialogClose {...props} render={<Button variant={variant} size={size} />} />;
}
