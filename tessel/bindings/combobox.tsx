import { createContext, type ReactNode, useContext, useState } from 'react';
import { type ComboboxOptions, combobox } from 'tessel/core/components/combobox/combobox';
import type { ComboboxContentOptions } from 'tessel/core/components/combobox/combobox-slots';
import type { Values } from 'tessel/core/foundation/kernel/types';
import {
  hasChild,
  learnLabels,
  PlacementContext,
  usePlaceContent,
  usePlacedContent,
} from './children';
import { useControllerEntry } from './controller-target';
import { createParts, type PartProps } from './create-parts';
import { controlRender, FieldContext, useFieldControl } from './field-context';
import { FormInputs } from './form-inputs';
import { type ListItemEntry, ListItems } from './list-items';
import {
  type Container,
  inSheetHeader,
  renderPopup,
  SheetHeaderContext,
  sheetHeader,
  sheetViewport,
  useOwnContainer,
  usePopupContainer,
} from './popup';
import { HandleScope, readIn, useHandle, usePrimitive } from './primitive';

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
export const ComboboxStatus = parts.Status;
export const ComboboxClear = parts.Clear;
export const ComboboxArrow = parts.Arrow;

const listParts = {
  Item: ComboboxItem,
  Group: ComboboxGroup,
  GroupLabel: ComboboxGroupLabel,
  Separator: ComboboxSeparator,
};

/** What isn't read as an item's label. */
const decorations = new Set<unknown>([ComboboxItemIndicator]);

const ComboboxContainer = createContext<Container>(undefined);

/** The nearest combobox. */
export function useCombobox() {
  return useHandle(combobox);
}

export type ComboboxProps = ComboboxOptions & { children?: ReactNode };

export function Combobox({ children, ...options }: ComboboxProps) {
  const field = useContext(FieldContext);
  const handle = usePrimitive(combobox, {
    ...options,
    name: options.name ?? field?.name,
    disabled: options.disabled || field?.disabled,
  });
  useControllerEntry(options.controller, handle);
  readIn(handle, () => learnLabels(handle.api.internal, children, decorations));
  const header = useState<HTMLElement | null>(null);
  const needsContent = !!options.items && !hasChild(children, ComboboxContent);
  const [placed, place] = usePlacedContent(needsContent);
  return (
    <HandleScope handle={handle}>
      <ComboboxContainer value={options.container}>
        <SheetHeaderContext value={header}>
          <PlacementContext value={place}>{children}</PlacementContext>
          {needsContent && !placed && (
            <PlacementContext value={null}>
              <ComboboxContent />
            </PlacementContext>
          )}
          <FormInputs handle={handle} />
        </SheetHeaderContext>
      </ComboboxContainer>
    </HandleScope>
  );
}

export type ComboboxInputProps = PartProps<'input'>;

export function ComboboxInput({ render, ...props }: ComboboxInputProps) {
  const field = useFieldControl();
  const [header] = useContext(SheetHeaderContext);
  return inSheetHeader(
    <parts.Input {...props} render={controlRender(field, 'input', render)} />,
    header,
  );
}

export function ComboboxItems({ items }: { items: readonly ListItemEntry[] }) {
  const handle = useCombobox();
  const { keyOf } = handle.api.internal;
  return <ListItems items={items} parts={listParts} keyOf={keyOf} handle={handle} />;
}

function stateOr(children: unknown, otherwise: (state: Values) => ReactNode) {
  return (state: Values): ReactNode => {
    if (typeof children === 'function') return children(state);
    return (children as ReactNode) ?? otherwise(state);
  };
}

export type ComboboxListProps = PartProps<'div'>;

export function ComboboxList({ children, ...props }: ComboboxListProps) {
  return (
    <parts.List {...props}>
      {stateOr(children, ({ items }) => (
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

export type ComboboxContentProps = PartProps<'div', ComboboxContentOptions>;

export function ComboboxContent({ render, children, ...props }: ComboboxContentProps) {
  const handle = useCombobox();
  const [, setHeader] = useContext(SheetHeaderContext);
  const container = usePopupContainer(useOwnContainer(props.container, ComboboxContainer));
  usePlaceContent();
  const shown = stateOr(children, () => (handle.state.items ? <ComboboxList /> : null));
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
