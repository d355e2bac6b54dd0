import { Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '../../ui/flat/button';

export const COPIED_MS = 2000;

const LABELS = { idle: 'Copy whisper', copied: 'Copied /w', failed: "Couldn't copy" };

/** Copies the start of a whisper, to be pasted in the game. */
export function WhisperButton({ name }: { name: string }) {
  const [outcome, setOutcome] = useState<{ state: keyof typeof LABELS }>({ state: 'idle' });

  useEffect(() => {
    if (outcome.state !== 'copied') return;
    const timer = setTimeout(() => setOutcome({ state: 'idle' }), COPIED_MS);
    return () => clearTimeout(timer);
  }, [outcome]);

  async function copy() {
    try {
      await navigator.clipboard.writeText(`/w ${name} `);
      setOutcome({ state: 'copied' });
    } catch {
      setOutcome({ state: 'failed' });
    }
  }

  return (
    <Button size="sm" title={`Copies /w ${name} to paste in game`} onClick={() => void copy()}>
      <Copy aria-hidden className="size-3.5" />
      <span aria-live="polite">{LABELS[outcome.state]}</span>
    </Button>
  );
}
