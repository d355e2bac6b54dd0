import { onProps } from '../kernel/parts';
import type { Cleanup, Part } from '../kernel/types';
import type { PositionOptions } from '../platform/position';
import type { PopupCore } from './popup';
import type { PopupBinding } from './popup-layer';

/** Makes an element the content of a popup; answers the unbind. */
export function bindPopupContent(
  el: HTMLElement,
  core: PopupCore,
  key?: string,
  part?: Part,
): Cleanup {
  const { preset, control, popup, presentation, press, rules, element } = core;
  const { placement } = preset;
  const props = () => core.contentProps(key);
  const inline = Boolean(props().inline);
  preset.resetStyles?.bind(el);

  function position(): PositionOptions {
    const defaults = { side: preset.side as PositionOptions['side'], align: 'center' } as const;
    return placement?.options(props(), defaults, element('arrow')) ?? {};
  }

  const config: PopupBinding = {
    inline,
    anchor: () =>
      control.anchor() ??
      placement?.anchor(el, props().anchor, core.triggerElement) ??
      core.triggerElement(),
    position: placement && !inline ? position : undefined,
    rendered: part && ((listener) => onProps(part, listener)),
    initialFocus:
      press && (() => press.initialFocus(el, props().initialFocus, rules?.preferredFocus)),
    backdrop: () => element('backdrop'),
    ...rules?.bind?.(el),
  };
  const unbind = (presentation ?? popup).bind(el, config);
  return () => {
    unbind();
    core.hover?.unbound();
  };
}
