import { labelsOf } from '../forms/form';
import { afterBind } from '../kernel/after-bind';
import type { Attributes, Cleanup, Store } from '../kernel/types';

/** What names a text input, for the list that belongs to it. */
export type FieldName = { labelledBy: string } | { label: string } | null;

export function fieldNameOf(input: Element, id: string): FieldName {
  const labelledBy = input.getAttribute('aria-labelledby');
  if (labelledBy && labelledBy !== `${id}-label`) return { labelledBy };
  const labels = labelsOf(input)
    .map((label) => label.id)
    .filter(Boolean);
  if (labels.length > 0) return { labelledBy: labels.join(' ') };
  const label = input.getAttribute('aria-label');
  return label ? { label } : null;
}

/** Reads an input's name once all parts that are bound along with it are there. */
export function bindFieldName(
  input: Element,
  { id, store }: { id: string; store: Store<{ fieldName: FieldName }> },
): Cleanup {
  let bound = true;
  afterBind(() => {
    if (!bound) return;
    const fieldName = fieldNameOf(input, id);
    if (JSON.stringify(fieldName) !== JSON.stringify(store.get().fieldName)) {
      store.set({ fieldName });
    }
  });
  return () => {
    bound = false;
  };
}

/** The name of a list that belongs to a text input. */
export function listName(
  { labeled, fieldName }: { labeled: boolean; fieldName: FieldName },
  id: string,
): Attributes {
  if (labeled) return { 'aria-labelledby': `${id}-label` };
  if (fieldName && 'label' in fieldName) return { 'aria-label': fieldName.label };
  return { 'aria-labelledby': fieldName?.labelledBy ?? `${id}-input` };
}
