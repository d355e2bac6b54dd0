import { isBrowser } from './env';

export type Priority = 'polite' | 'assertive';

/** Screen readers miss a text that arrives together with its region. */
const WRITE_DELAY = 100;

const HIDDEN_STYLE =
  'position:fixed;width:1px;height:1px;margin:-1px;padding:0;border:0;overflow:hidden;' +
  'clip-path:inset(50%);white-space:nowrap';

const regions = new WeakMap<Document, Partial<Record<Priority, HTMLElement>>>();
const timers: Partial<Record<Priority, ReturnType<typeof setTimeout>>> = {};

/** A native modal dialog silences everything outside of it. */
function hostIn({ activeElement, body }: Document) {
  const modal = 'dialog:modal';
  return activeElement?.closest(modal) ?? [...body.querySelectorAll(modal)].at(-1) ?? body;
}

/** The document's live region of that politeness, where it can be heard. */
export function regionIn(doc: Document, priority: Priority) {
  const known = regions.get(doc) ?? {};
  const existing = known[priority];
  const host = hostIn(doc);
  if (existing?.isConnected) {
    if (existing.parentElement !== host) host.append(existing);
    return existing;
  }
  const region = doc.createElement('div');
  region.setAttribute('role', priority === 'assertive' ? 'alert' : 'status');
  region.setAttribute('aria-live', priority);
  region.setAttribute('aria-atomic', 'true');
  region.setAttribute('data-tessel-announcer', priority === 'assertive' ? 'assertive' : '');
  region.style.cssText = HIDDEN_STYLE;
  host.append(region);
  known[priority] = region;
  regions.set(doc, known);
  return region;
}

/** Lets screen readers speak a text; of several in quick succession, the last. */
export function announce(
  text: string,
  {
    priority = 'polite',
    doc = isBrowser ? document : undefined,
  }: { priority?: Priority; doc?: Document } = {},
) {
  if (!text || !doc?.body) return;
  const region = regionIn(doc, priority);
  region.textContent = '';
  clearTimeout(timers[priority]);
  timers[priority] = setTimeout(() => {
    region.textContent = text;
  }, WRITE_DELAY);
}
