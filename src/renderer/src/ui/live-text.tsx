import type { ComponentProps } from 'react';
import { cn } from './cn';

/**
 * A text that comes and goes, told also to those who have the page read out. Screen readers miss what
 * arrives together with its live region, so this one stays while it is empty. Where the whole screen
 * arrives with the text, `told` does the same.
 */
export function LiveText({ className, ...props }: ComponentProps<'div'>) {
  return <div role="status" className={cn('empty:sr-only', className)} {...props} />;
}
