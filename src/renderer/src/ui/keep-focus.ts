import { moveFocus } from 'tessel/core/foundation/kernel/modality';
import { neighbour, pathFrom, type ReturnPath } from 'tessel/core/foundation/popups/return-path';

/**
 * Hands the keyboard's focus on when the page takes away the element that has it. The browser
 * would leave it nowhere: nothing shows then where Tab goes on, and a screen reader falls silent.
 * A button that is only disabled while its work runs seems to keep it.
 */
export function keepFocus(): () => void {
  let path: ReturnPath = [];
  let standIn: HTMLElement | undefined;
  const changes = new MutationObserver(follow);

  function watch(el: Element) {
    forget();
    path = pathFrom(el);
    // Not the whole page: what live figures change beside it costs nothing.
    for (const node of [...path.map((step) => step.node), document.body]) {
      changes.observe(node, { childList: true, attributeFilter: ['disabled'] });
    }
  }

  function forget() {
    changes.disconnect();
    path = [];
    standIn?.remove();
    standIn = undefined;
  }

  function follow() {
    const el = path[0]?.node as HTMLElement | undefined;
    if (!el) return;
    if (!el.isConnected) requestAnimationFrame(() => setTimeout(() => handOn(el)));
    else if (el.matches(':disabled')) standInFor(el);
    else if (standIn) moveFocus(el);
    // Its neighbours may be others now.
    else watch(el);
  }

  function standInFor(control: HTMLElement) {
    if (standIn) return;
    standIn = document.createElement('span');
    standIn.className = 'sr-only';
    standIn.dataset.standIn = '';
    standIn.tabIndex = -1;
    standIn.role = 'button';
    standIn.ariaDisabled = 'true';
    standIn.ariaLabelledByElements = [control];
    control.before(standIn);
    standIn.focus({ preventScroll: true });
  }

  /**
   * After a frame, in which a closing dialog or a new page can place the focus better. The button in
   * place of the one that was pressed may rest until right after it, and would be passed over.
   */
  function handOn(lost: Element) {
    if (path[0]?.node !== lost) return;
    const left = path;
    forget();
    if (!isNowhere()) return;
    const region = successor(left);
    if (region) focusRegion(region);
    else neighbour(left, undefined, false)?.focus();
  }

  function onFocusIn({ target }: FocusEvent) {
    if (target === standIn) return;
    if (target instanceof Element && target.matches(':focus-visible')) watch(target);
    else forget();
  }

  function onFocusOut({ target }: FocusEvent) {
    // It also comes just before a removal.
    queueMicrotask(() => {
      const holder = standIn ?? path[0]?.node;
      if (holder === target && holder.isConnected && document.activeElement !== holder) forget();
    });
  }

  document.addEventListener('focusin', onFocusIn);
  document.addEventListener('focusout', onFocusOut);
  return () => {
    forget();
    document.removeEventListener('focusin', onFocusIn);
    document.removeEventListener('focusout', onFocusOut);
  };
}

function isNowhere() {
  return document.activeElement === null || document.activeElement === document.body;
}

/**
 * The page or pane that took the place of the one that the focus was in. Its first button may do
 * to the next entry what was just done to the last, so none of them gets the focus by itself.
 */
function successor(path: ReturnPath): HTMLElement | null {
  const gone = path.filter(({ node }) => !node.isConnected).at(-1)?.node;
  if (gone?.matches('main, dialog')) return document.querySelector('main');
  const label = gone?.matches('section') && gone.getAttribute('aria-label');
  return label ? document.querySelector(`section[aria-label="${CSS.escape(label)}"]`) : null;
}

function focusRegion(region: HTMLElement) {
  if (!region.hasAttribute('tabindex')) {
    region.tabIndex = -1;
    region.addEventListener('blur', () => region.removeAttribute('tabindex'), { once: true });
  }
  region.focus({ preventScroll: true });
}
