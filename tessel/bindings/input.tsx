import { type InputOptions, input } from 'tessel/core/components/input/input';
import { inputGroup } from 'tessel/core/components/input/input-group';
import { createParts, type PartProps } from './create-parts';
import { controlRender, useFieldControl } from './field-context';
import { usePart } from './part';
import { usePrimitive } from './primitive';

type Text = 'value' | 'defaultValue';

/** A number shows as it is typed: "0.0" becomes no "0" on the way to "0.05". */
export type InputProps = PartProps<
  'input',
  Omit<InputOptions, Text> & { [Name in Text]?: string | number | undefined } & { debug?: boolean }
>;

/** The element is controlled, but the kit and not the framework hears what is typed. */
function ignoreChange() {}

export function Input({
  value,
  defaultValue,
  onValueChange,
  controller,
  debug,
  render,
  ...props
}: InputProps) {
  const field = useFieldControl();
  const text = { value: value?.toString(), defaultValue: defaultValue?.toString() };
  const handle = usePrimitive(input, { ...text, onValueChange, controller, debug });
  const { disabled, readOnly, required, onChange } = props;
  const isControlled = value !== undefined;
  const element = {
    ...props,
    name: props.name ?? field?.name,
    // Given both, the framework takes the value and complains about the other.
    ...(isControlled ? { value } : { defaultValue }),
    onChange: onChange ?? (isControlled ? ignoreChange : undefined),
    render: controlRender(field, 'input', render),
  };
  const slotProps = { disabled: disabled || field?.disabled, readOnly, required };
  return usePart(handle, 'root', slotProps, element, 'input');
}

const groupParts = createParts(inputGroup, { clear: 'button' });

type InputGroupProps = PartProps<'div'>;

function InputGroupBox(props: InputGroupProps) {
  return usePart(inputGroup, 'group', undefined, props);
}

/** A box around a text control and its decorations. */
export function InputGroup(props: InputGroupProps) {
  return (
    <groupParts.Root>
      <InputGroupBox {...props} />
    </groupParts.Root>
  );
}

/** Empties the group's control; there only while that makes sense. */
export const InputClear = groupParts.Clear;
