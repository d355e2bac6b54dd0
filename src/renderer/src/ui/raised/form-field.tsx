import type { ComponentProps, ReactNode } from 'react';
import { cn } from '@/lib/utils';
import {
  controlSurfaceClassName,
  formControlFocusClassName,
  invalidClassName,
} from './form-control-style';

/** The look of a field that is no `Input`. */
export const fieldClassName = cn(
  'block w-full min-w-0 rounded-lg border border-input px-2.5 text-sm transition-colors disabled:opacity-50',
  controlSurfaceClassName,
  formControlFocusClassName,
  invalidClassName,
);

interface FormFieldProps {
  label: ReactNode;
  /** Stands behind the label, such as "(optional)". */
  hint?: ReactNode;
  className?: string;
  /** The control, which the label then belongs to. */
  children: ReactNode;
}

export function FormField({ label, hint, className, children }: FormFieldProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is the label's child
    <label className={cn('block', className)}>
      <span className="mb-1.5 block truncate font-medium text-sm">
        {label}
        {hint && <span className="font-normal text-faint"> {hint}</span>}
      </span>
      {children}
    </label>
  );
}

const SELECT_SIZE = { sm: 'h-8 text-xs', md: 'h-9' };

type NativeSelectProps = Omit<ComponentProps<'select'>, 'size'> & {
  size?: keyof typeof SELECT_SIZE;
};

/** The browser's own list of choices. */
export function NativeSelect({ size = 'md', className, ...props }: NativeSelectProps) {
  return (
    <select
      {...props}
      className={cn(fieldClassName, 'w-auto max-w-full truncate', SELECT_SIZE[size], className)}
    />
  );
}

/** Text of several lines; while it is read-only, it is on its way. */
export function TextArea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      {...props}
      className={cn(fieldClassName, 'resize-none py-2 read-only:opacity-50', className)}
    />
  );
}
