import { type PopoverContentOptions, popover } from 'tessel/core/components/popover/popover';
import { createParts, type PartProps } from './create-parts';
import { renderPopup, sheetViewport } from './popup';
import { createPopupRoot } from './popup-root';
import { PopupTrigger, type PopupTriggerProps } from './popup-trigger';
import { useHandle } from './primitive';

const parts = createParts(popover, {
  trigger: 'button',
  content: 'div',
  title: 'h2',
  description: 'p',
  close: 'button',
  arrow: 'div',
  shortcut: 'span',
});

const { Root, useContainer } = createPopupRoot(popover);

export const Popover = Root;
export const PopoverTitle = parts.Title;
export const PopoverDescription = parts.Description;
export const PopoverClose = parts.Close;
export const PopoverArrow = parts.Arrow;
export const PopoverShortcut = parts.Shortcut;

export function PopoverTrigger(props: PopupTriggerProps) {
  return <PopupTrigger {...props} primitive={popover} trigger={parts.Trigger} />;
}

export type PopoverContentProps = PartProps<'div', PopoverContentOptions>;

export function PopoverContent({ render, ...props }: PopoverContentProps) {
  const handle = useHandle(popover);
  const container = useContainer(props.container);
  const element = <parts.Content {...props} render={sheetViewport(handle, render)} />;
  return props.inline ? element : renderPopup(element, container);
}
