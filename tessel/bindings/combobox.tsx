import { type ComponentProps, type ReactNode, useContext, useState } from 'react';
import { combobox } from 'tessel/core/components/combobox/combobox';
import type { ComboboxOptions } from 'tessel/core/components/combobox/combobox-state';
import type { PlacedContentOptions } from 'tessel/core/foundation/popups/popup-slots';
import { childrenOr } from './children';
import { createParts, type PartProps } from './create-parts';
import { controlRender, FieldContext, useFieldControl } from './field-context';
import { createListRoot } from './list-root';
import {
  inSheetHeader,
  renderPopup,
  SheetHeaderContext,
  sheetHeader,
  sheetViewport,
} from './popup';
import { useHandle } from './primitive';

const parts = createParts(combobox, {
  label: 'label',
  input: 'input',
  trigger: 'button',
  content: 'div',
  list: 'div',
  item: 'div',
  'item-indicator': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  empty: 'div',
  status: 'div',
  clear: 'button',
  arrow: 'div',
});

export const ComboboxLabel = parts.Label;
export const ComboboxTrigger = parts.Trigger;
export const ComboboxItem = parts.Item;
export const ComboboxItemIndicator = parts.ItemIndicator;
export const ComboboxGroup = parts.Group;
export const ComboboxGroupLabel = parts.GroupLabel;
export const ComboboxSeparator = parts.Separator;
/** Tells of the results in the author's own words; without it the kit speaks of them. */
export const ComboboxStatus = parts.Status;
export const ComboboxClear = parts.Clear;
export const ComboboxArrow = parts.Arrow;

const { Root, Items, useContent } = createListRoot<ComboboxOptions>(
  combobox,
  parts,
  ComboboxContent,
);

export const ComboboxItems = Items;

export type ComboboxProps = ComponentProps<typeof Root>;

export function Combobox(props: ComboboxProps) {
  return (
    <SheetHeaderContext value={useState<HTMLElement | null>(null)}>
      <Root {...props} />
    </SheetHeaderContext>
  );
}

/** The nearest combobox. */
export function useCombobox() {
  return useHandle(combobox);
}

export type ComboboxInputProps = PartProps<'input'>;

export function ComboboxInput({ render, ...props }: ComboboxInputProps) {
  const field = useFieldControl();
  const [header] = useContext(SheetHeaderContext);
  return inSheetHeader(
    // An input of the kit that it renders as is no second control of the field.
    <FieldContext value={null}>
      <parts.Input {...props} render={controlRender(field, 'input', render)} />
    </FieldContext>,
    header,
  );
}

export type ComboboxListProps = PartProps<'div'>;

export function ComboboxList({ children, ...props }: ComboboxListProps) {
  return (
    <parts.List {...props}>
      {childrenOr(children, ({ items }) => (
        <ComboboxItems items={items} />
      ))}
    </parts.List>
  );
}

export type ComboboxEmptyProps = PartProps<'div'>;

export function ComboboxEmpty({ children, ...props }: ComboboxEmptyProps) {
  return (
    <parts.Empty {...props}>
      {(state) => {
        if (typeof children === 'function') return children(state);
        return state.empty ? children : null;
      }}
    </parts.Empty>
  );
}

export type ComboboxContentProps = PartProps<'div', PlacedContentOptions>;

export function ComboboxContent({ render, children, ...props }: ComboboxContentProps): ReactNode {
  const handle = useCombobox();
  const [, setHeader] = useContext(SheetHeaderContext);
  const container = useContent(props.container);
  const shown = childrenOr(children, () => (handle.state.items ? <ComboboxList /> : null));
  return renderPopup(
    <parts.Content {...props} render={sheetViewport(handle, render)}>
      {(state) => (
        <>
          {sheetHeader(handle, setHeader)}
          {shown(state)}
        </>
      )}
    </parts.Content>,
    container,
  );
}
