import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps, MouseEvent } from 'react';
import { cn } from '@/lib/utils';
import { Button, type ButtonProps } from './button';
import { controlSurfaceClassName, inputGroupControlClassName } from './form-control-style';
import { Input, type InputProps } from './input';

const GROUP = [
  'group/input-group relative flex h-9 w-full min-w-0 items-center rounded-lg border border-input transition-[color,background-color,border-color,box-shadow] motion-reduce:transition-none',
  'has-[>[data-align^=block]]:h-auto has-[>textarea]:h-auto has-[>[data-align^=block]]:flex-col',
  // The control shows no focus of its own; in a combobox's popup, the group doesn't either.
  'has-[[data-slot=input-group-control]:focus-visible:not([data-slot=combobox-content]_*,[aria-invalid=true])]:border-ring',
  'has-[[data-slot=input-group-control]:focus-visible:not([data-slot=combobox-content]_*)]:inset-ring-1',
  'has-[[data-slot=input-group-control]:focus-visible:not([data-slot=combobox-content]_*)]:inset-ring-ring/60',
  'has-[[data-slot][aria-invalid=true]]:border-destructive has-[[data-slot][aria-invalid=true]]:ring-3 has-[[data-slot][aria-invalid=true]]:ring-destructive/40',
  'has-disabled:bg-input/50 has-disabled:opacity-50',
  'has-[>[data-align=inline-start]]:[&>input]:ps-1.5 has-[>[data-align=inline-end]]:[&>input]:pe-1.5',
  'has-[>[data-align=block-start]]:[&>input]:pb-3 has-[>[data-align=block-end]]:[&>input]:pt-3',
];

export function InputGroup({ className, ...props }: ComponentProps<'div'>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would disable and name its fields
    <div
      role="group"
      data-slot="input-group"
      className={cn(GROUP, controlSurfaceClassName, className)}
      {...props}
    />
  );
}

const addonClasses = cva(
  "flex h-auto cursor-text select-none items-center justify-center gap-2 py-1.5 font-medium text-muted-foreground text-sm group-[[data-disabled=true]:not(:has(:disabled))]/input-group:opacity-50 [&>kbd]:rounded-sm [&_svg:not([class*='size-'])]:size-4",
  {
    variants: {
      align: {
        'inline-start': 'order-first ps-2 has-[>button]:-ms-[0.3rem] has-[>kbd]:-ms-[0.15rem]',
        'inline-end': 'order-last pe-2 has-[>button]:-me-[0.3rem] has-[>kbd]:-me-[0.15rem]',
        'block-start': 'order-first w-full justify-start px-2.5 pt-2 [.border-b]:pb-2',
        'block-end': 'order-last w-full justify-start px-2.5 pb-2 [.border-t]:pt-2',
      },
    },
  },
);

/** Like a label's, but the button in it keeps its own press. */
function focusControl({ target, currentTarget }: MouseEvent<HTMLElement>) {
  if ((target as Element).closest('button')) return;
  currentTarget.parentElement?.querySelector('input')?.focus();
}

export type InputGroupAddonProps = ComponentProps<'div'> & VariantProps<typeof addonClasses>;

export function InputGroupAddon({
  align = 'inline-start',
  className,
  ...props
}: InputGroupAddonProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would disable and name its fields
    // biome-ignore lint/a11y/useKeyWithClickEvents: with the keyboard the field is reached directly
    <div
      role="group"
      data-slot="input-group-addon"
      data-align={align}
      className={cn(addonClasses({ align }), className)}
      onClick={focusControl}
      {...props}
    />
  );
}

const BUTTON_SIZES = {
  xs: "h-6 gap-1 rounded-md px-1.5 [&_svg:not([class*='size-'])]:size-3.5",
  sm: '',
  'icon-xs': 'size-6 rounded-md p-0',
  'icon-sm': 'size-8 p-0',
};

export type InputGroupButtonProps = Omit<ButtonProps, 'size'> & {
  size?: keyof typeof BUTTON_SIZES;
};

export function InputGroupButton({
  size = 'xs',
  variant = 'ghost',
  className,
  ...props
}: InputGroupButtonProps) {
  return (
    <Button
      data-size={size}
      variant={variant}
      className={cn('shadow-none disabled:opacity-100', BUTTON_SIZES[size], className)}
      {...props}
    />
  );
}

export function InputGroupInput({ className, ...props }: InputProps) {
  return (
    <Input
      data-slot="input-group-control"
      className={cn(
        'flex-1 rounded-none bg-transparent hover:bg-transparent disabled:bg-transparent disabled:opacity-100',
        inputGroupControlClassName,
        className,
      )}
      {...props}
    />
  );
}
