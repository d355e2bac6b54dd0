import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from './flat/button';
import { Notice } from './notice';

interface LoadFailureProps {
  /** What couldn't be loaded, as a sentence without its end. */
  title: string;
  /** Why, where that is known. */
  reason?: string;
  onRetry?: () => void;
  /** In place of another try. */
  action?: ReactNode;
}

/** Stands where an answer of the backend would. */
export function LoadFailure({ title, reason, onRetry, action }: LoadFailureProps) {
  return (
    <Notice
      tone="warning"
      icon={<TriangleAlert className="size-5" />}
      title={title}
      action={
        action ??
        (onRetry && (
          <Button size="sm" onClick={onRetry}>
            Try again
          </Button>
        ))
      }
    >
      {reason ?? 'Check your connection and try again.'}
    </Notice>
  );
}
