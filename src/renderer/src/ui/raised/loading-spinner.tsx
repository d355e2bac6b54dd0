import { LoaderCircle, type LucideProps } from 'lucide-react';
import { cn } from '@/lib/utils';

/** Says nothing without a label: a text beside it tells what is loading. */
export function LoadingSpinner({ className, ...props }: LucideProps) {
  return <LoaderCircle className={cn('motion-safe:animate-spin', className)} {...props} />;
}
