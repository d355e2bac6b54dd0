import { Input as KitInput, type InputProps as KitInputProps } from 'tessel/bindings/input';
import { cn } from '@/lib/utils';
import {
  controlSurfaceClassName,
  formControlFocusClassName,
  invalidClassName,
} from './form-control-style';
import { namedSlot } from './named-slot';

export type InputProps = Omit<KitInputProps, 'className'> & {
  className?: string;
  'data-slot'?: string;
};

export function Input({ className, render, 'data-slot': slot = 'input', ...props }: InputProps) {
  return (
    <KitInput
      {...props}
      className={cn(
        'h-9 w-full min-w-0 rounded-lg border border-input px-2.5 py-1 text-base transition-[color,background-color,border-color,box-shadow] placeholder:text-muted-foreground motion-reduce:transition-none md:text-sm',
        'file:me-2 file:inline-flex file:h-6 file:border-0 file:bg-transparent file:font-medium file:text-foreground file:text-sm',
        'disabled:pointer-events-none disabled:cursor-not-allowed disabled:bg-input/50 disabled:opacity-50',
        controlSurfaceClassName,
        formControlFocusClassName,
        invalidClassName,
        className,
      )}
      render={namedSlot('input', slot, render)}
    />
  );
}
