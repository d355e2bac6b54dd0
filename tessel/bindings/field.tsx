import { useContext, useMemo } from 'react';
import { field, fieldOutsideAttrs, fieldOutsideState } from 'tessel/core/components/field/field';
import type { FieldOptions } from 'tessel/core/components/field/field-api';
import type { PartProps } from './create-parts';
import { FieldContext } from './field-context';
import { usePart } from './part';
import { extendHandle, usePrimitive } from './primitive';
import { renderElement } from './render-element';

export type FieldProps = PartProps<'div', FieldOptions & { debug?: boolean }>;

/** Ties the control inside to its label, its descriptions and its errors. */
export function Field({ name, disabled, invalid, debug, ...props }: FieldProps) {
  const handle = usePrimitive(field, { name, disabled, invalid, debug });
  const joined = useMemo(() => extendHandle(handle, { name, disabled }), [handle, name, disabled]);
  return <FieldContext value={joined}>{usePart(handle, 'root', undefined, props)}</FieldContext>;
}

export type FieldLabelProps = PartProps<'label'>;

function JoinedLabel(props: FieldLabelProps) {
  return usePart(field, 'label', { id: props.id }, props, 'label');
}

export function FieldLabel(props: FieldLabelProps) {
  if (useContext(FieldContext)) return <JoinedLabel {...props} />;
  const { render, ...rest } = props;
  return renderElement(
    'label',
    { ...fieldOutsideAttrs('label'), ...rest },
    render,
    fieldOutsideState,
  );
}
