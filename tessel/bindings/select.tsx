import { type ComponentProps, type ReactNode, useSyncExternalStore } from 'react';
import { select } from 'tessel/core/components/select/select';
import type {
  SelectContentOptions,
  SelectTriggerOptions,
  SelectValueOptions,
} from 'tessel/core/components/select/select-slots';
import type { SelectOptions } from 'tessel/core/components/select/select-state';
import { childrenOr } from './children';
import { Connected } from './connected';
import { createParts, type PartProps } from './create-parts';
import { controlRender, FieldContext, useFieldControl } from './field-context';
import { createListRoot } from './list-root';
import { renderPopup, sheetViewport } from './popup';
import { useHandle, useNearest } from './primitive';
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
export const SelectStatus = parts.Status;
export const SelectItem = parts.Item;
export const SelectItemIndicator = parts.ItemIndicator;
export const SelectGroup = parts.Group;
export const SelectGroupLabel = parts.GroupLabel;
export const SelectSeparator = parts.Separator;
export const SelectClear = parts.Clear;
export const SelectArrow = parts.Arrow;

const { Root, Items, useContent } = createListRoot<SelectOptions>(select, parts, SelectContent);

export const Select = Root;
export const SelectItems = Items;

export type SelectProps = ComponentProps<typeof Select>;

/** The nearest select. */
export function useSelect() {
  return useHandle(select);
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
  const shown = childrenOr(children, (state) =>
    state.placeholder ? (placeholder ?? ofSelect) : state.label,
  );
  return (
    <parts.Value {...props} placeholder={placeholder}>
      {shown}
    </parts.Value>
  );
}

export type SelectInputProps = PartProps<'input'>;

/** Searches the options. What is typed there is no value of the field around the select. */
export function SelectInput(props: SelectInputProps) {
  return (
    <FieldContext value={null}>
      <parts.Input {...props} />
    </FieldContext>
  );
}

export type SelectListProps = PartProps<'div'>;

/** Holds the options where the content holds something else too, like a text field. */
export function SelectList({ children, ...props }: SelectListProps) {
  return (
    <parts.List {...props}>
      {childrenOr(children, ({ items }) => (
        <SelectItems items={items} />
      ))}
    </parts.List>
  );
}

export type SelectContentProps = PartProps<'div', SelectContentOptions>;

export function SelectContent({ render, children, ...props }: SelectContentProps): ReactNode {
  const handle = useSelect();
  const container = useContent(props.container);
  return renderPopup(
    <parts.Content {...props} render={sheetViewport(handle, render)}>
      {childrenOr(children, ({ items }) => (
        <SelectItems items={items} />
      ))}
    </parts.Content>,
    container,
  );
}
