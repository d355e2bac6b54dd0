import { layerContains } from '../../platform/layers';
import { activeElement, composedContains } from '../../platform/platform';
import type { PopupCore } from '../popup';
import { createHoverIntent } from './hover-intent';
import { hoverOpened, type WarmGroup } from './warm-group';

export { bridgeBetween, convexHull, createHoverIntent } from './hover-intent';

function isHovered({ store, popup }: PopupCore) {
  return store.get().open && popup.opener() === 'hover';
}

/** Whether the popup is in use, or one that was opened from it. */
function holdsFocus({ popup, triggerElement }: PopupCore) {
  const layer = popup.layer();
  const active = activeElement(layer?.el?.ownerDocument);
  return !!layer && layerContains(layer, active) && !composedContains(triggerElement(), active);
}

/** Closes the other popups that are open by hover, but for those around the trigger or in use. */
export function closeOtherHovered(core: PopupCore, trigger: Element | undefined, event: Event) {
  for (const other of hoverOpened) {
    if (!isHovered(other)) hoverOpened.delete(other);
    else if (other !== core && !holdsFocus(other)) {
      if (trigger && composedContains(other.popup.element(), trigger)) continue;
      other.control.hide({ reason: 'trigger-hover', event, focus: false });
    }
  }
}

/** Opens the popup when the pointer rests on a trigger, and closes it when it has gone. */
export function hoverOpening(core: PopupCore, group?: WarmGroup) {
  const { store, options, preset } = core;
  const opens = () => (!preset.press || !!options().openOnHover) && !options().disabled;

  const intent = createHoverIntent({
    trigger: core.triggerElement,
    popup: () => core.popup.element(),
    closesOnLeave: () => isHovered(core),
    closeDelay: () => options().closeDelay ?? preset.closeDelay ?? 0,
    close(event) {
      if (!holdsFocus(core)) core.control.hide({ reason: 'trigger-hover', event, focus: false });
    },
  });

  function leave(event: PointerEvent) {
    if (opens()) intent.leave(event);
  }

  core.onDestroy(() => {
    intent.clear();
    hoverOpened.delete(core);
  });

  return {
    /** Without a trigger: the pointer has come into the content. */
    enter(event: PointerEvent, trigger?: string, payload?: unknown) {
      if (!opens()) return;
      if (trigger === undefined) {
        intent.enter(event);
        return;
      }
      const open = () => {
        const el = core.element(core.triggerSlot, trigger);
        // While the pointer rested on it, it may have been hidden along with its screen.
        if (!el || !opens() || core.triggerDisabled(trigger)) return;
        if (!group) {
          closeOtherHovered(core, el, event);
          hoverOpened.add(core);
        }
        core.control.show({ by: 'hover', event, reason: 'trigger-hover', trigger, payload });
      };
      if (store.get().open) {
        intent.enter(event, store.get().trigger === trigger ? undefined : open);
        return;
      }
      const delay = options().delay ?? preset.delay ?? 300;
      intent.enter(event, open, group ? group.delay(delay) : delay);
    },
    leave,
    leaveContent(event: PointerEvent) {
      if (!composedContains(core.triggerElement(), event.relatedTarget)) leave(event);
    },
    /** Nobody points at what is hidden along with its screen, and no pointer is heard to leave it. */
    unbound() {
      queueMicrotask(() => {
        if (!isHovered(core) || core.popup.element()) return;
        core.control.hide({ reason: 'trigger-hover', focus: false });
      });
    },
    clear: intent.clear,
  };
}

export type HoverOpening = ReturnType<typeof hoverOpening>;
