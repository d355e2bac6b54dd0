import type { ReactNode } from 'react';
import { Failure } from './failure';
import { Button } from './flat/button';
import { LiveText } from './live-text';

interface DialogFooterProps {
  failure: string | null;
  /** What still keeps the form from being sent. */
  problem?: string | null;
  busy: boolean;
  onCancel: () => void;
  /** The button that does it. */
  children: ReactNode;
}

export function DialogFooter({ failure, problem, busy, onCancel, children }: DialogFooterProps) {
  return (
    <>
      <div className="min-w-0 flex-1 text-xs leading-5">
        <Failure className="wrap-anywhere">{failure}</Failure>
        <LiveText className="text-faint">{!failure && problem}</LiveText>
      </div>
      <Button variant="ghost" disabled={busy} onClick={onCancel}>
        Cancel
      </Button>
      {children}
    </>
  );
}
