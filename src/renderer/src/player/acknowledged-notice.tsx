import { useState } from 'react';
import { Button } from '../ui/flat/button';
import { accountFlag, setAccountFlag } from './account-flags';

/** Acknowledges a notice for an account; null when there is no need any more. */
export function useAcknowledge(flag: string, userId: string | null): (() => void) | null {
  const [acknowledged, setAcknowledged] = useState(false);
  if (userId === null || acknowledged || accountFlag(flag, userId)) return null;
  return () => {
    setAccountFlag(flag, userId);
    setAcknowledged(true);
  };
}

type OpenOrDismissProps = { label: string; onOpen: () => void; acknowledge: () => void };

/** Leads to what a notice tells of, or only puts the notice away. */
export function OpenOrDismiss({ label, onOpen, acknowledge }: OpenOrDismissProps) {
  return (
    <div className="flex gap-2">
      <Button
        size="sm"
        variant="primary"
        onClick={() => {
          acknowledge();
          onOpen();
        }}
      >
        {label}
      </Button>
      <Button size="sm" variant="ghost" onClick={acknowledge}>
        Got it
      </Button>
    </div>
  );
}
