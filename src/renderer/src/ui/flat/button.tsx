import type { ComponentProps } from 'react';
import { cn } from '@/lib/utils';

export const VARIANT_CLASS = {
  primary:
    'bg-action bg-primary text-primary-foreground shadow-action not-disabled:hover:bg-primary-hover',
  outline: 'border border-input bg-control text-foreground not-disabled:hover:bg-control-hover',
  ghost: 'text-muted not-disabled:hover:bg-control-hover not-disabled:hover:text-foreground',
  destructive: 'bg-destructive/15 text-destructive not-disabled:hover:bg-destructive/25',
} as const;

export const SIZE_CLASS = {
  sm: 'h-8 gap-1.5 rounded-lg px-3 text-xs',
  md: 'h-9 gap-2 rounded-lg px-3.5 text-sm',
  lg: 'h-12 gap-2.5 rounded-2xl px-5 text-[0.9375rem]',
} as const;

type ButtonProps = ComponentProps<'button'> & {
  variant?: keyof typeof VARIANT_CLASS;
  size?: keyof typeof SIZE_CLASS;
};

export function Button({
  variant = 'outline',
  size = 'md',
  type = 'button',
  className,
  ...props
}: ButtonProps) {
  return (
    <button
      {...props}
      type={type}
      className={cn(
        'inline-flex shrink-0 items-center justify-center whitespace-nowrap font-medium transition-[background-color,color,scale] enabled:active:scale-[0.97] disabled:cursor-not-allowed disabled:opacity-50',
        VARIANT_CLASS[variant],
        SIZE_CLASS[size],
        className,
      )}
    />
  );
}
