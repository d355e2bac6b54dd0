import { Copy } from 'lucide-react';
import { Button } from '../../ui/flat/button';
import { usePassingState } from '../../ui/hooks/use-passing-state';

export const COPIED_MS = 2000;

const LABELS = { idle: 'Copy whisper', copied: 'Copied /w', failed: "Couldn't copy" };

/** Copies the start of a whisper, to be pasted in the game. */
export function WhisperButton({ name }: { name: string }) {
  const [outcome, show] = usePassingState<keyof typeof LABELS>('idle');

  async function copy() {
    try {
      await navigator.clipboard.writeText(`/w ${name} `);
      show('copied', COPIED_MS);
    } catch {
      show('failed');
    }
  }

  return (
    <Button size="sm" title={`Copies /w ${name} to paste in game`} onClick={() => void copy()}>
      <Copy aria-hidden className="size-3.5" />
      <span aria-live="polite">{LABELS[outcome]}</span>
    </Button>
  );
}
