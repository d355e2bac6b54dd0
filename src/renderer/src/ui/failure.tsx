import type { ReactNode } from 'react';
import { cn } from './cn';

type FailureProps = {
  /** Its size and place. */
  className?: string;
  /** Without any, there is nothing to see. */
  children: ReactNode;
};

/** What went wrong, told at once also to those who have the page read out. */
export function Failure({ className, children }: FailureProps) {
  if (!children) return null;
  return (
    <p role="alert" className={cn('text-destructive', className)}>
      {children}
    </p>
  );
}
