/*
 * Gives the kit's button the app's variants and sizes. `buttonVariants` works out the class names
 * alone, so other elements can share the look, and `Button` uses it together with a click handler
 * that shields the kit from the caller's errors and results. The element's `data-slot` goes
 * through `namedSlot`, along with any `render` the caller passes.
 */
import { cva, type VariantProps } from 'class-variance-authority';
import { Button as KitButton, type ButtonProps as KitButtonProps } from 'tessel/bindings/button';
import { cn } from '@/lib/utils';
import { controlSurfaceClassName } from './form-control-style';
import { namedSlot } from './named-slot';

/**
 * Common to all variants. Icons get 16 px unless their class names a size of their own; the
 * transparent border keeps the box the same size when a variant or the focus colours it.
 */
const BASE = [
  'inline-flex shrink-0 cursor-pointer select-none items-center justify-center whitespace-nowrap rounded-lg border border-transparent font-medium text-sm outline-hidden',
  'transition-[color,background-color,border-color,box-shadow,opacity,scale] active:scale-98 motion-reduce:transition-none motion-reduce:active:scale-100',
  'focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/50',
  'aria-invalid:border-destructive/50 aria-invalid:ring-3 aria-invalid:ring-destructive/40',
  'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
  "[&_svg:not([class*='size-'])]:size-4 [&_svg]:pointer-events-none [&_svg]:shrink-0",
];

/**
 * A side that holds an inline icon gets less padding, in the default size 10 px instead of 12. On
 * hover, the default variant drops its background image with `bg-none`, so that the plain hover
 * colour shows.
 */
const classes = cva(BASE, {
  variants: {
    variant: {
      default:
        'bg-action bg-origin-border bg-primary text-primary-foreground shadow-action hover:bg-action-hover hover:bg-none',
      discord:
        'bg-discord text-white hover:bg-discord-hover focus-visible:border-white/40 focus-visible:ring-discord/45',
      outline: [
        controlSurfaceClassName,
        'border-input hover:text-foreground opened:bg-(--bv-app-control-hover) opened:text-foreground',
      ],
      secondary:
        'bg-secondary text-secondary-foreground hover:bg-secondary/80 opened:bg-secondary opened:text-secondary-foreground',
      ghost: 'hover:bg-muted/50 hover:text-foreground opened:bg-muted opened:text-foreground',
      destructive:
        'bg-destructive/20 text-destructive-text hover:bg-destructive/30 focus-visible:border-destructive/40 focus-visible:ring-destructive/40',
      success: 'bg-success/12 text-success hover:bg-success/18',
      warning: 'bg-warning/12 text-warning hover:bg-warning/18',
      info: 'bg-info/12 text-info hover:bg-info/18',
      modern: 'border-input bg-background hover:bg-(--bv-app-control-hover)',
      link: 'text-primary underline-offset-4 hover:underline',
    },
    size: {
      default:
        'h-9 gap-2 px-3 has-data-[icon=inline-end]:pe-2.5 has-data-[icon=inline-start]:ps-2.5',
      xs: "h-7 gap-1.5 rounded-md px-2.5 text-xs has-data-[icon=inline-end]:pe-2 has-data-[icon=inline-start]:ps-2 [&_svg:not([class*='size-'])]:size-3",
      sm: "h-8 gap-1.5 px-3 has-data-[icon=inline-end]:pe-2.5 has-data-[icon=inline-start]:ps-2.5 [&_svg:not([class*='size-'])]:size-3.5",
      lg: 'h-10 gap-2 px-4 has-data-[icon=inline-end]:pe-3.5 has-data-[icon=inline-start]:ps-3.5',
      icon: 'size-9',
      'icon-xs': "size-7 rounded-md [&_svg:not([class*='size-'])]:size-3",
      'icon-sm': 'size-8',
      'icon-lg': 'size-10',
    },
  },
  defaultVariants: { variant: 'default', size: 'default' },
});

type Look = VariantProps<typeof classes>;

/**
 * The caller's classes come last, and `cn` drops those they conflict with: `h-11` replaces `h-9`.
 * Called without arguments, it gives the default variant in the default size.
 */
export function buttonVariants({ className, ...look }: Look & { className?: string } = {}) {
  return cn(classes(look), className);
}

/**
 * `className` is narrowed to a string, which `cn` can merge.
 */
export type ButtonProps = Omit<KitButtonProps, 'className'> &
  Look & { className?: string; 'data-slot'?: string };

export function Button({
  variant,
  size,
  className,
  onClick,
  render,
  'data-slot': slot = 'button',
  ...props
}: ButtonProps) {
  // Answers nothing: a promise would make the kit's button busy.
  const press: ButtonProps['onClick'] = (event, details) => {
    // `reportError` raises the window's `error` event, so the failure is still seen although it
    // doesn't reach the kit.
    try {
      // The result is dropped without being awaited, so this `try` catches what is thrown at once,
      // not a promise that rejects later.
      onClick?.(event, details);
    } catch (error) {
      reportError(error);
    }
  };
  // The props come first, so those set here win over them. Without a handler, `onClick` stays
  // undefined instead of becoming a wrapper that does nothing.
  return (
    <KitButton
      {...props}
      onClick={onClick && press}
      className={buttonVariants({ variant, size, className })}
      render={namedSlot('button', slot, render)}
    />
  );
}
