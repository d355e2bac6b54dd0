import type { MouseEvent, MouseEventHandler } from 'react';
import {
  type ActionDetails,
  type ButtonOptions,
  button,
} from 'tessel/core/components/button/button';
import type { Values } from 'tessel/core/foundation/kernel/types';
import type { PartProps } from './create-parts';
import { usePart } from './part';
import { usePrimitive } from './primitive';
import { renderElement } from './render-element';

export type ButtonProps = Omit<PartProps<'button', Omit<ButtonOptions, 'action'>>, 'onClick'> & {
  /** The button's action. While a promise that it answers is pending, the button is busy. */
  onClick?: (event: MouseEvent<HTMLButtonElement>, details: ActionDetails) => unknown;
  debug?: boolean;
};

export function Button({
  disabled,
  focusableWhenDisabled,
  type,
  pendingAnnouncement,
  debug,
  onClick,
  render,
  ...props
}: ButtonProps) {
  const options = { disabled, focusableWhenDisabled, type, pendingAnnouncement, debug };
  const handle = usePrimitive(button, options);

  const press: MouseEventHandler<HTMLButtonElement> = (event) => {
    handle.api.internal.press(event.nativeEvent, (details) => onClick?.(event, details));
    if (event.nativeEvent.defaultPrevented) event.preventDefault();
  };

  // The press takes the place of the part's own click handler, which knows no action.
  const rendered = (given: Values, state: Values) =>
    renderElement('button', { ...given, onClick: press }, render, state);
  return usePart(handle, 'root', undefined, { ...props, render: rendered }, 'button');
}
