import type { Cleanup } from '../../foundation/kernel/types';
import { textOf } from '../../foundation/text/typeahead';

function collapse(text: string | null) {
  return (text ?? '').replace(/\s+/g, ' ').trim();
}

/** Whether a trigger has a name without its tooltip. */
export function hasOwnName(trigger: Element, contentId: string) {
  const labelledBy = trigger.getAttribute('aria-labelledby');
  return (
    collapse(trigger.getAttribute('aria-label')) !== '' ||
    (!!labelledBy && labelledBy !== contentId) ||
    collapse(trigger.getAttribute('title')) !== '' ||
    collapse(textOf(trigger)) !== '' ||
    !!trigger.querySelector('img[alt]:not([alt=""])')
  );
}

/** What a screen reader is to say of a tooltip: not its icons and shortcuts. */
export function spokenText(content: Element) {
  return collapse(textOf(content));
}

/**
 * Labels a tooltip whose text has parts that aren't to be spoken: what refers to an element that is
 * hidden reads all of it.
 */
export function labelContent(content: HTMLElement): Cleanup {
  let written: string | null = null;

  function update() {
    const label = content.getAttribute('aria-label');
    if (label !== null && label !== written) return;
    const spoken = spokenText(content);
    const next = spoken === collapse(content.textContent) ? null : spoken;
    if (next === label) return;
    written = next;
    if (next === null) content.removeAttribute('aria-label');
    else content.setAttribute('aria-label', next);
  }

  update();
  const observer = new MutationObserver(update);
  observer.observe(content, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeFilter: ['aria-hidden', 'hidden'],
  });
  return () => {
    observer.disconnect();
    if (written !== null && content.getAttribute('aria-label') === written) {
      content.removeAttribute('aria-label');
    }
  };
}
