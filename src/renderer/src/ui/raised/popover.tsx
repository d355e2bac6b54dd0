import {
  type ComponentProps,
  createContext,
  type RefObject,
  useContext,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  Popover as KitPopover,
  PopoverContent as KitPopoverContent,
  PopoverTitle as KitPopoverTitle,
  PopoverClose,
  PopoverTrigger,
} from 'tessel/bindings/popover';
import { createPopoverController } from 'tessel/core/components/popover/popover';
import { useComposedRefs } from '@/lib/composition';
import { cn } from '@/lib/utils';
import { firstTabbable, SurroundingPopupContext, usePopupHost } from './popup-host';
import type { Styled } from './styled';

export { PopoverTrigger };

const POINTERS = ['mouse', 'touch', 'pen'];

const OpenedFromKeyboard = createContext<RefObject<boolean>>({ current: false });

type PopoverProps = Omit<ComponentProps<typeof KitPopover>, 'controller'> & {
  controller?: ReturnType<typeof createPopoverController>;
};

export function Popover({
  modal = false,
  container,
  controller: given,
  dismissible,
  onOpenChange,
  ...props
}: PopoverProps) {
  const host = usePopupHost();
  const [own] = useState(createPopoverController);
  const controller = given ?? own;
  const fromKeyboard = useRef(false);
  const surrounding = useMemo(() => {
    if (dismissible === false) return null;
    return { close: (event: Event) => void controller.close({ reason: 'escape-key', event }) };
  }, [controller, dismissible]);
  return (
    <SurroundingPopupContext value={surrounding}>
      <OpenedFromKeyboard value={fromKeyboard}>
        <KitPopover
          {...props}
          modal={modal}
          container={container ?? host}
          controller={controller}
          dismissible={dismissible}
          onOpenChange={(open, details) => {
            fromKeyboard.current = open && !POINTERS.includes(details.source);
            onOpenChange?.(open, details);
          }}
        />
      </OpenedFromKeyboard>
    </SurroundingPopupContext>
  );
}

type PopoverContentProps = Omit<Styled<ComponentProps<typeof KitPopoverContent>>, 'children'> & {
  children?: ComponentProps<'div'>['children'];
  /** Lays something over the page that closes the popover when it is pressed. */
  backdrop?: boolean;
};

export function PopoverContent({
  backdrop = false,
  initialFocus,
  ref,
  className,
  children,
  ...props
}: PopoverContentProps) {
  const fromKeyboard = useContext(OpenedFromKeyboard);
  const panel = useRef<HTMLDivElement>(null);
  /** Whoever opens with the pointer stays where they are. */
  const openingFocus = () => {
    if (fromKeyboard.current) return firstTabbable(panel.current);
    const { activeElement, body } = document;
    return activeElement === body ? null : activeElement;
  };
  return (
    <KitPopoverContent
      side="bottom"
      sideOffset={4}
      align="center"
      alignOffset={0}
      {...props}
      initialFocus={initialFocus ?? openingFocus}
      ref={useComposedRefs(panel, ref)}
      className={cn(
        'z-50 flex w-72 origin-(--transform-origin) flex-col gap-2.5 rounded-lg bg-popover p-2.5 text-popover-foreground text-sm shadow-md outline-hidden ring-1 ring-foreground/10',
        'transition-[opacity,scale] duration-150 ease-out motion-reduce:transition-none',
        'data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0',
        // The panel's own face, without which a press on its edge would reach the backdrop.
        backdrop && 'after:absolute after:inset-0 after:-z-1',
        className,
      )}
    >
      {backdrop && (
        <PopoverClose
          aria-hidden="true"
          tabIndex={-1}
          className="fixed inset-0 -z-1 cursor-default"
          render={<div />}
        />
      )}
      {children}
    </KitPopoverContent>
  );
}

export function PopoverTitle({
  className,
  ...props
}: Styled<ComponentProps<typeof KitPopoverTitle>>) {
  return <KitPopoverTitle {...props} className={cn('font-display font-medium', className)} />;
}
