import { composedClosest } from '../platform/platform';

const FIELDS = 'input,textarea,select,[contenteditable]:not([contenteditable="false"])';

/** Keeps a press from moving focus, unless it lands in a text field of the part's own. */
export function holdFocus(event: Event, { el }: { el: Element }) {
  const field = composedClosest(event.target, FIELDS);
  if (!field || field.contains(el)) event.preventDefault();
}
