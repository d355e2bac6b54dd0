import { isMac } from '../ui/is-mac';
import type { WorkspaceRouter } from './workspace-router';

type Step = 'back' | 'forward';

const BUTTONS: Partial<Record<number, Step>> = { 3: 'back', 4: 'forward' };
const KEYS: Partial<Record<string, Step>> = isMac
  ? { '[': 'back', ']': 'forward' }
  : { ArrowLeft: 'back', ArrowRight: 'forward' };

/** A dialog may wait for an answer, or hold what was typed; it would go with the page below it. */
const modalOpen = () => document.querySelector('dialog:modal, [aria-modal="true"]') !== null;

/** A letter would go with its page, and these keys lie beside those that move by a word. */
function isWriting() {
  const field = document.activeElement;
  return field instanceof HTMLTextAreaElement && field.value !== '';
}

/** Whoever records a hotkey may want this very one. */
const isRecorded = ({ target }: Event) =>
  target instanceof Element && target.matches('[data-records-keys]');

function stepOfKey(event: KeyboardEvent) {
  if (isRecorded(event)) return undefined;
  const { key, altKey, metaKey, ctrlKey, shiftKey } = event;
  // Many keyboards write the Mac's brackets with further keys.
  const wanted = isMac ? metaKey : altKey && !metaKey && !ctrlKey && !shiftKey;
  return wanted ? KEYS[key] : undefined;
}

/** Lets the mouse's side buttons and the system's usual keys go back and forward. */
export function followHistoryKeys(router: WorkspaceRouter): () => void {
  const listening = new AbortController();

  function take(event: Event, step: Step | undefined) {
    if (!step) return;
    // Neither the focused control nor the browser's own history may act on it as well.
    event.preventDefault();
    event.stopPropagation();
    if (!modalOpen() && !isWriting()) router[step]();
  }

  const options = { capture: true, signal: listening.signal };
  window.addEventListener('mouseup', (event) => take(event, BUTTONS[event.button]), options);
  window.addEventListener('keydown', (event) => take(event, stepOfKey(event)), options);
  return () => listening.abort();
}
