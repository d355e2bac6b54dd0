import { common_controls_clear1 } from 'generated/messages';
import { Check, ChevronDown, X } from 'lucide-react';
import type { ComponentProps, ReactNode, RefObject } from 'react';
import {
  ComboboxItemIndicator,
  Combobox as KitCombobox,
  ComboboxClear as KitComboboxClear,
  ComboboxContent as KitComboboxContent,
  ComboboxEmpty as KitComboboxEmpty,
  ComboboxInput as KitComboboxInput,
  ComboboxItem as KitComboboxItem,
  ComboboxList as KitComboboxList,
  ComboboxTrigger as KitComboboxTrigger,
} from 'tessel/bindings/combobox';
import { cn } from '@/lib/utils';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from './input-group';
import { usePopupHost } from './popup-host';
import type { Styled } from './styled';

type WithNodes<Props> = Omit<Styled<Props>, 'children'> & { children?: ReactNode };

export function Combobox({ container, ...props }: ComponentProps<typeof KitCombobox>) {
  const host = usePopupHost();
  return <KitCombobox {...props} container={container ?? host} />;
}

export function ComboboxTrigger({
  children,
  ...props
}: WithNodes<ComponentProps<typeof KitComboboxTrigger>>) {
  return (
    <KitComboboxTrigger {...props} aria-haspopup="listbox">
      {children}
      <ChevronDown aria-hidden className="pointer-events-none size-4 text-muted-foreground" />
    </KitComboboxTrigger>
  );
}

export function ComboboxClear(props: Styled<ComponentProps<typeof KitComboboxClear>>) {
  return (
    <KitComboboxClear
      aria-label={common_controls_clear1()}
      {...props}
      render={<InputGroupButton variant="ghost" size="icon-xs" />}
    >
      <X aria-hidden className="pointer-events-none" />
    </KitComboboxClear>
  );
}

export function ComboboxInput({
  disabled = false,
  showTrigger = true,
  triggerLabel,
  showClear = false,
  className,
  children,
  ...props
}: WithNodes<ComponentProps<typeof KitComboboxInput>> & {
  showTrigger?: boolean;
  triggerLabel?: string;
  showClear?: boolean;
}) {
  return (
    <InputGroup className={className}>
      <KitComboboxInput
        {...props}
        render={
          <InputGroupInput data-slot="input-group-control" disabled={disabled || undefined} />
        }
      />
      {(showTrigger || showClear) && (
        <InputGroupAddon align="inline-end">
          {showTrigger && (
            <ComboboxTrigger
              aria-label={triggerLabel}
              // The input opens the list as well, so nothing is lost with a nameless button.
              aria-hidden={triggerLabel ? undefined : true}
              disabled={disabled}
              className="opened:bg-transparent group-has-data-[slot=combobox-clear]/input-group:hidden"
              render={<InputGroupButton variant="ghost" size="icon-xs" />}
            />
          )}
          {showClear && <ComboboxClear disabled={disabled} />}
        </InputGroupAddon>
      )}
      {children}
    </InputGroup>
  );
}

type ContentProps = Styled<ComponentProps<typeof KitComboboxContent>>;

export function ComboboxContent({
  anchor,
  className,
  ...props
}: Omit<ContentProps, 'anchor'> & {
  anchor?: ContentProps['anchor'] | RefObject<Element | null>;
}) {
  return (
    <KitComboboxContent
      side="bottom"
      sideOffset={6}
      align="start"
      alignOffset={0}
      {...props}
      anchor={isRef(anchor) ? () => anchor.current : anchor}
      data-chips={anchor ? 'true' : 'false'}
      className={cn(
        'group/combobox-content z-50 max-h-(--available-height) w-(--anchor-width) min-w-[calc(var(--anchor-width)+--spacing(7))] max-w-(--available-width) origin-(--transform-origin) overflow-hidden rounded-lg bg-popover text-popover-foreground shadow-md ring-1 ring-foreground/10 data-[chips=true]:min-w-(--anchor-width)',
        '[--combobox-available-height:var(--available-height)]',
        '*:data-[slot=input-group]:m-1 *:data-[slot=input-group]:mb-0 *:data-[slot=input-group]:h-8 *:data-[slot=input-group]:w-auto *:data-[slot=input-group]:shadow-none',
        'transition-[opacity,scale,translate] duration-100 data-ending-style:scale-95 data-starting-style:scale-95 data-ending-style:opacity-0 data-starting-style:opacity-0 motion-reduce:transition-none',
        'data-starting-style:data-[side=bottom]:-translate-y-2 data-starting-style:data-[side=top]:translate-y-2 data-starting-style:data-[side=left]:translate-x-2 data-starting-style:data-[side=right]:-translate-x-2',
        className,
      )}
    />
  );
}

function isRef(anchor: unknown): anchor is RefObject<Element | null> {
  return typeof anchor === 'object' && anchor !== null && 'current' in anchor;
}

export function ComboboxList({
  className,
  ...props
}: Styled<ComponentProps<typeof KitComboboxList>>) {
  return (
    <KitComboboxList
      {...props}
      className={cn(
        'max-h-[min(--spacing(63),calc(var(--combobox-available-height)-(--spacing(9))))] scroll-py-1 overflow-y-auto overscroll-contain p-1 [scrollbar-width:none]',
        'group-has-[[data-slot=combobox-empty][data-empty]]/combobox-content:p-0',
        className,
      )}
    />
  );
}

export function ComboboxItem({
  className,
  children,
  ...props
}: WithNodes<ComponentProps<typeof KitComboboxItem>>) {
  return (
    <KitComboboxItem
      {...props}
      className={cn(
        'relative flex cursor-default select-none items-center gap-2 rounded-md py-1.5 ps-2 pe-8 text-sm outline-hidden',
        'data-highlighted:bg-accent data-highlighted:text-accent-foreground not-data-[variant=destructive]:data-highlighted:**:text-accent-foreground',
        'data-disabled:pointer-events-none data-disabled:opacity-50',
        "[&_svg:not([class*='size-'])]:size-4 [&_svg]:pointer-events-none [&_svg]:shrink-0",
        className,
      )}
    >
      {children}
      <ComboboxItemIndicator className="absolute right-2 flex size-4 items-center justify-center">
        <Check />
      </ComboboxItemIndicator>
    </KitComboboxItem>
  );
}

export function ComboboxEmpty({
  className,
  ...props
}: Styled<ComponentProps<typeof KitComboboxEmpty>>) {
  return (
    <KitComboboxEmpty
      {...props}
      className={cn('text-center text-muted-foreground text-sm data-empty:py-2.5', className)}
    />
  );
}
