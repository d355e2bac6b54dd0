import { ui_dialog_close2 } from 'generated/messages';
import { X } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import {
  DialogBackdrop,
  DialogClose,
  Dialog as KitDialog,
  DialogContent as KitDialogContent,
  DialogTitle as KitDialogTitle,
} from 'tessel/bindings/dialog';
import { createDialogController } from 'tessel/core/components/dialog/dialog';
import { cn } from '@/lib/utils';
import { Button } from './button';
import { dialogOverlayClassName, dialogPanelClassName } from './dialog-style';
import { usePopupHost } from './popup-host';
import type { Styled } from './styled';

export function Dialog({ container, controller, ...props }: ComponentProps<typeof KitDialog>) {
  const host = usePopupHost();
  const [own] = useState(createDialogController);
  return <KitDialog {...props} container={container ?? host} controller={controller ?? own} />;
}

export function DialogOverlay({
  className,
  ...props
}: Styled<ComponentProps<typeof DialogBackdrop>>) {
  return <DialogBackdrop {...props} className={cn(dialogOverlayClassName, className)} />;
}

/** Large enough to be touched: all controls but those that keep their own shape. */
const TOUCH_TARGETS =
  '[&_:is([data-slot=select-trigger],button:not([data-slot=hint-icon],[role=switch],[role=checkbox],[role=radio]),input:not([type=checkbox],[type=radio]))]:min-h-11 ' +
  'sm:[&_:is([data-slot=select-trigger],button:not([data-slot=hint-icon],[role=switch],[role=checkbox],[role=radio]),input:not([type=checkbox],[type=radio]))]:min-h-10';

export type DialogContentProps = Omit<
  Styled<ComponentProps<typeof KitDialogContent>>,
  'children'
> & {
  children?: ComponentProps<'div'>['children'];
  showCloseButton?: boolean;
  scrollable?: boolean;
  /** "operational": with large touch targets. */
  appearance?: 'default' | 'operational';
  /** The content reaches the card's edges, and scrolls by itself. */
  flush?: boolean;
  overlayClassName?: string;
};

export function DialogContent({
  showCloseButton = true,
  scrollable = false,
  appearance = 'default',
  flush = false,
  overlayClassName,
  className,
  children,
  ...props
}: DialogContentProps) {
  return (
    <>
      <DialogOverlay className={overlayClassName} />
      <KitDialogContent
        {...props}
        data-appearance={appearance}
        data-flush={flush ? '' : undefined}
        data-dismissible={showCloseButton ? '' : undefined}
        className={cn(
          dialogPanelClassName,
          'pb-[max(1rem,env(safe-area-inset-bottom))] sm:max-w-sm',
          scrollable && 'max-h-[90vh] overflow-y-auto',
          appearance === 'operational' && TOUCH_TARGETS,
          flush && 'flex max-h-[min(42rem,calc(100dvh-2rem))] flex-col gap-0 overflow-hidden p-0',
          className,
        )}
      >
        {children}
        {showCloseButton && (
          <DialogClose
            className={cn(
              'absolute top-1 right-1 size-11 sm:top-2 sm:right-2',
              appearance === 'operational' ? 'sm:size-10' : 'sm:size-8',
            )}
            render={<Button variant="ghost" size="icon-sm" />}
          >
            <X aria-hidden />
            <span className="sr-only">{ui_dialog_close2()}</span>
          </DialogClose>
        )}
      </KitDialogContent>
    </>
  );
}

export function DialogTitle({
  className,
  ...props
}: Styled<ComponentProps<typeof KitDialogTitle>>) {
  return (
    <KitDialogTitle
      {...props}
      className={cn(
        'font-display font-medium text-base leading-none in-data-dismissible:pe-8',
        className,
      )}
    />
  );
}
