import { useSyncExternalStore } from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';
import { usePart } from './part';
import { type PrimitiveHandle, readIn } from './primitive';

// The kit writes what the fields hold; the framework only gives them their start.
function renderField({ value, ...props }: Values) {
  return <textarea {...props} defaultValue={value} />;
}

function renderValue({ value, ...props }: Values) {
  return <input {...props} defaultValue={value} />;
}

function ValueInput({ handle, value }: { handle: PrimitiveHandle; value: string }) {
  return usePart(handle, 'value-input', { value }, { render: renderValue }, 'input');
}

const none: readonly string[] = [];

/** The hidden fields that carry a list control's value into its form. */
export function FormInputs({ handle }: { handle: PrimitiveHandle }) {
  const read = (): readonly string[] =>
    readIn(handle, ({ multiple }) => (multiple ? handle.api.internal.serialized() : none));
  const keys = useSyncExternalStore(handle.instance.subscribe, read, read);
  return (
    <>
      {usePart(handle, 'form-input', undefined, { render: renderField }, 'textarea')}
      {[...new Set(keys)].map((key) => (
        <ValueInput key={key} handle={handle} value={key} />
      ))}
    </>
  );
}
