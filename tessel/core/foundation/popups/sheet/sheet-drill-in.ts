import type { Cleanup, Optional } from '../../kernel/types';
import { setStyle } from '../../platform/style';
import type { PopupBinding, PopupLayer } from '../popup-layer';

export interface DrillIn {
  /** What the content shows itself in, in place of everything else. */
  container?: HTMLElement | null | undefined;
  trigger?: HTMLElement | null | undefined;
}

/** Hides everything in a container but the kept elements; the answer shows it again. */
export function isolate(
  container: HTMLElement,
  kept: readonly (HTMLElement | null | undefined)[],
): Cleanup {
  const restores: Cleanup[] = [];
  const clear = (parent: Element) => {
    for (const child of parent.children) {
      if (kept.includes(child as HTMLElement)) continue;
      if (kept.some((el) => el && child.contains(el))) clear(child);
      else if ('style' in child) restores.push(setStyle(child as HTMLElement, 'display', 'none'));
    }
  };
  clear(container);
  return () => {
    for (const restore of restores.splice(0)) restore();
  };
}

/** Shows a popup's content in place, inside of the sheet that it was opened from. */
export function drillIn(
  content: HTMLElement,
  popup: PopupLayer,
  config: PopupBinding & { drillIn?: () => DrillIn },
): Cleanup {
  let restore: Optional<Cleanup>;
  let reveal: Optional<Cleanup>;
  const restoreAll = () => {
    restore?.();
    reveal?.();
    restore = undefined;
    reveal = undefined;
  };

  const unbind = popup.bind(content, {
    ...config,
    position: undefined,
    inline: true,
    onShow(layer) {
      restoreAll();
      const stop = config.onShow?.(layer);
      const { container, trigger } = config.drillIn?.() ?? {};
      if (container) restore = isolate(container, [content, trigger]);
      return () => {
        stop?.();
        restoreAll();
      };
    },
    onClose() {
      config.onClose?.();
      restore?.();
      restore = undefined;
      reveal = setStyle(content, 'display', 'none');
    },
  });
  return () => {
    unbind();
    restoreAll();
  };
}
