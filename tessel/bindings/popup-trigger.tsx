import type { FunctionComponent } from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';
import { disabledTriggerAttrs } from 'tessel/core/foundation/popups/popup-attributes';
import type { ShortcutTriggerProps } from 'tessel/core/foundation/shortcuts/popup-shortcut';
import { Connected } from './connected';
import type { PartProps } from './create-parts';
import type { AnyPrimitive } from './primitive';
import { renderElement } from './render-element';

export type PopupTriggerProps = PartProps<'button', ShortcutTriggerProps> & {
  /** Joins the popup with this controller, which may be elsewhere. */
  controller?: object | undefined;
};

interface Joined extends PopupTriggerProps {
  primitive: AnyPrimitive;
  /** The part to render. */
  trigger: FunctionComponent<Values>;
}

function PlainTrigger({
  render,
  payload: _payload,
  shortcut: _shortcut,
  disabled = false,
  focusableWhenDisabled,
  ...props
}: PopupTriggerProps) {
  const attrs = disabledTriggerAttrs({ disabled, focusableWhenDisabled });
  const own = {
    type: 'button',
    disabled: attrs.disabled !== undefined,
    'aria-disabled': attrs['aria-disabled'],
  };
  return renderElement('button', { ...own, ...props }, render, { open: false, disabled });
}

/** A popup's trigger, wherever in the page it stands; a mere button while its popup isn't there. */
export function PopupTrigger({ primitive, trigger: Trigger, controller, ...props }: Joined) {
  return (
    <Connected
      primitive={primitive}
      controller={controller}
      fallback={() => <PlainTrigger {...props} />}
    >
      <Trigger {...props} />
    </Connected>
  );
}
