import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import { type SelectOptions, select } from 'tessel/core/components/select/select';
import type {
  SelectContentOptions,
  SelectTriggerOptions,
  SelectValueOptions,
} from 'tessel/core/components/select/select-slots';
import type { Values } from 'tessel/core/foundation/kernel/types';
import {
  hasChild,
  learnLabels,
  PlacementContext,
  usePlaceContent,
  usePlacedContent,
} from './children';
import { Connected } from './connected';
import { useControllerEntry } from './controller-target';
import { createParts, type PartProps } from './create-parts';
import { controlRender, FieldContext, useFieldControl } from './field-context';
import { FormInputs } from './form-inputs';
import { type ListItemEntry, ListItems } from './list-items';
import {
  type Container,
  renderPopup,
  sheetViewport,
  useOwnContainer,
  usePopupContainer,
} from './popup';
import { HandleScope, readIn, useHandle, useNearest, usePrimitive } from './primitive';
import { renderElement } from './render-element';

const parts = createParts(select, {
  trigger: 'button',
  value: 'span',
  content: 'div',
  label: 'div',
  input: 'input',
  list: 'div',
  status: 'div',
  item: 'div',
  'item-indicator': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  clear: 'button',
  arrow: 'div',
});

export const SelectLabel = parts.Label;
export const SelectInput = parts.Input;
/** Holds the options where the content holds something else too, like a text field. */
export const SelectList = parts.List;
export const SelectStatus = parts.Status;
export const SelectItem = parts.Item;
export const SelectItemIndicator = parts.ItemIndicator;
export const SelectGroup = parts.Group;
export const SelectGroupLabel = parts.GroupLabel;
export const SelectSeparator = parts.Separator;
export const SelectClear = parts.Clear;
export const SelectArrow = parts.Arrow;

const listParts = {
  Item: SelectItem,
  Group: SelectGroup,
  GroupLabel: SelectGroupLabel,
  Separator: SelectSeparator,
};

/** What isn't read as an item's label. */
const decorations = new Set<unknown>([SelectItemIndicator]);

const SelectContainer = createContext<Container>(undefined);

/** The nearest select. */
export function useSelect() {
  return useHandle(select);
}

export type SelectProps = SelectOptions & { children?: ReactNode };

export function Select({ children, ...options }: SelectProps) {
  const field = useContext(FieldContext);
  const handle = usePrimitive(select, {
    ...options,
    name: options.name ?? field?.name,
    disabled: options.disabled || field?.disabled,
  });
  useControllerEntry(options.controller, handle);
  readIn(handle, () => learnLabels(handle.api.internal, children, decorations));
  const needsContent = !!options.items && !hasChild(children, SelectContent);
  const [placed, place] = usePlacedContent(needsContent);
  return (
    <HandleScope handle={handle}>
      <SelectContainer value={options.container}>
        <PlacementContext value={place}>{children}</PlacementContext>
        {needsContent && !placed && (
          <PlacementContext value={null}>
            <SelectContent />
          </PlacementContext>
        )}
        <FormInputs handle={handle} />
      </SelectContainer>
    </HandleScope>
  );
}

export type SelectTriggerProps = PartProps<'button', Omit<SelectTriggerOptions, 'named'>> & {
  /** Joins the select with this controller, which may be elsewhere. */
  controller?: object | undefined;
};

export function SelectTrigger({
  controller,
  render,
  children = <SelectValue />,
  ...props
}: SelectTriggerProps) {
  const field = useFieldControl();
  const joined = controlRender(field, 'button', render);
  const { disabled = false } = props;
  const rest = { open: false, disabled, readOnly: false, required: false, placeholder: true };
  return (
    <Connected
      primitive={select}
      controller={controller}
      fallback={() => renderElement('button', { type: 'button', ...props, children }, joined, rest)}
    >
      <parts.Trigger
        {...props}
        named={field !== null || props['aria-labelledby'] !== undefined}
        render={joined}
      >
        {children}
      </parts.Trigger>
    </Connected>
  );
}

export type SelectValueProps = PartProps<'span', Omit<SelectValueOptions, 'text'>>;

const nothing = { value: null, label: '', labels: [], placeholder: true };

const never = () => () => {};

export function SelectValue({ placeholder, children, ...props }: SelectValueProps) {
  const handle = useNearest(select);
  const readPlaceholder = () => handle?.state.placeholder;
  const ofSelect = useSyncExternalStore(
    handle?.instance.subscribe ?? never,
    readPlaceholder,
    readPlaceholder,
  );
  if (!handle) {
    const { render, maxLabels: _max, getMoreLabel: _more, ...plain } = props;
    return renderElement('span', { ...plain, children: children ?? placeholder }, render, nothing);
  }
  const shown = (state: Values): ReactNode => {
    if (typeof children === 'function') return children(state);
    return children ?? (state.placeholder ? (placeholder ?? ofSelect) : state.label);
  };
  return (
    <parts.Value {...props} placeholder={placeholder}>
      {shown}
    </parts.Value>
  );
}

export function SelectItems({ items }: { items: readonly ListItemEntry[] }) {
  const handle = useSelect();
  const { keyOf } = handle.api.internal;
  return <ListItems items={items} parts={listParts} keyOf={keyOf} handle={handle} />;
}

export type SelectContentProps = PartProps<'div', SelectContentOptions>;

export function SelectContent({ render, children, ...props }: SelectContentProps) {
  const handle = useSelect();
  const container = usePopupContainer(useOwnContainer(props.container, SelectContainer));
  usePlaceContent();
  const shown = (state: Values): ReactNode => {
    if (typeof children === 'function') return children(state);
    return children ?? <SelectItems items={state.items} />;
  };
  return renderPopup(
    <parts.Content {...props} render={sheetViewport(handle, render)}>
      {shown}
    </parts.Content>,
    container,
  );
}
