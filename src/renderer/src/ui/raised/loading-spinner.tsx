import { LoaderCircle } from 'lucide-react';
import { cn } from '@/lib/utils';

/** Says nothing by itself: a text beside it tells what is loading. */
export function LoadingSpinner({ className }: { className?: string }) {
  return <LoaderCircle className={cn('motion-safe:animate-spin', className)} />;
}
