type Restore = () => void;

function closePopover(el: HTMLElement) {
  try {
    el.hidePopover();
  } catch {
    // It isn't one, or isn't shown.
  }
}

/** Hides one element with everything that it shows above the page; answers the undo. */
export function hide(el: HTMLElement): Restore {
  const active = el.ownerDocument.activeElement as HTMLElement | null;
  if (el.contains(active)) active?.blur();
  closePopover(el);
  for (const inner of el.querySelectorAll<HTMLElement>('[popover]')) closePopover(inner);
  const { style } = el;
  const display = style.getPropertyValue('display');
  const priority = style.getPropertyPriority('display');
  if (display === 'none') return () => {};
  style.setProperty('display', 'none', 'important');
  return () => {
    if (display) style.setProperty('display', display, priority);
    else style.removeProperty('display');
  };
}

/**
 * Follows what a popup renders into another place of the page. The framework can hide the tree that
 * the popup belongs to without taking it away, and leaves alone what was moved out of it.
 */
export function followTree() {
  let elements: HTMLElement[] = [];
  let isShown = false;
  let restore: Restore | undefined;
  let lastBefore: Element | null = null;

  function dropGone() {
    elements = elements.filter((el) => el.isConnected);
  }

  function track(node: unknown) {
    if (!(node instanceof HTMLElement) || elements.includes(node)) return;
    dropGone();
    elements.push(node);
  }

  function hideSoon() {
    queueMicrotask(() => {
      dropGone();
      if (isShown || restore || elements.length === 0) return;
      const restores = elements.map(hide);
      restore = () => {
        for (const each of restores) each();
      };
    });
  }

  return {
    track,

    /** Before the popup's nodes are put into their target. */
    placing(target: Element | null | undefined) {
      lastBefore = target?.lastElementChild ?? null;
    },

    /** After that. */
    placed(target: Element | null | undefined) {
      if (!target || target.lastElementChild === lastBefore) return;
      let at = lastBefore ? lastBefore.nextElementSibling : target.firstElementChild;
      if (lastBefore && lastBefore.parentNode !== target) at = target.lastElementChild;
      for (; at; at = at.nextElementSibling) track(at);
      if (!isShown) hideSoon();
    },

    shown() {
      isShown = true;
      restore?.();
      restore = undefined;
    },

    hidden() {
      isShown = false;
      hideSoon();
    },
  };
}

export type PopupTree = ReturnType<typeof followTree>;
