import {
  cloneElement,
  createContext,
  type ElementType,
  isValidElement,
  type ReactNode,
  useContext,
  useSyncExternalStore,
} from 'react';
import { fieldControlId } from 'tessel/core/foundation/forms/form';
import { madeLabel } from 'tessel/core/foundation/kernel/attributes';
import { renderVersion } from 'tessel/core/foundation/kernel/primitive';
import type { Values } from 'tessel/core/foundation/kernel/types';
import type { Render } from './create-parts';
import { slotIn } from './part';
import type { PrimitiveHandle } from './primitive';
import { renderElement, resolveLazy } from './render-element';

interface FieldHandle extends PrimitiveHandle {
  name?: string;
  disabled?: boolean;
}

/** What a control takes over from the field around it. */
interface FieldJoin {
  name: string | undefined;
  disabled: boolean | undefined;
  /** The control's element props with the field's names, descriptions and states. */
  props(props: Values): Values;
}

export const FieldContext = createContext<FieldHandle | null>(null);

const never = () => () => {};

export function useJoinField(
  field: FieldHandle | null | undefined,
  own?: { id?: string },
): FieldJoin | null {
  const instance = field?.instance;
  const version = () => (instance ? renderVersion(instance) : 0);
  useSyncExternalStore(instance?.subscribe ?? never, version, version);
  if (!field) return null;
  return {
    name: field.name,
    disabled: field.disabled,
    props({ id, ...props }) {
      const label = props['aria-labelledby'];
      const control = { id: own?.id ?? id, describedBy: props['aria-describedby'] };
      // A label of the control's own making is only there for want of the field's.
      const user = madeLabel(label) ? { ...props, 'aria-labelledby': undefined } : props;
      const joined = slotIn(field, 'control', control, user);
      return {
        ...joined,
        'aria-labelledby': joined['aria-labelledby'] ?? label,
        'data-slot': props['data-slot'],
      };
    },
  };
}

/** Joins the field around a control, if there is one. */
export function useFieldControl(own?: { id?: string }) {
  return useJoinField(useContext(FieldContext), own);
}

export function useFieldControlId() {
  const field = useContext(FieldContext);
  return field ? fieldControlId(field.instance.id) : undefined;
}

/** Moves a render element's own description into the props, so that the field can add to it. */
export function ownDescription(props: Values, render: unknown) {
  const resolved = resolveLazy(render);
  const description = isValidElement<Values>(resolved) && resolved.props['aria-describedby'];
  if (!description) return { props, render: resolved };
  return {
    props: { ...props, 'aria-describedby': description },
    render: cloneElement(resolved, { 'aria-describedby': undefined }),
  };
}

/** The render of a form control in a field, with a further element behind it. */
export function controlRender(
  field: FieldJoin | null,
  tag: ElementType,
  render: Render | undefined,
  after?: ReactNode,
): Render | undefined {
  if (!field && !after) return render;
  return (given: Values, state: Values) => {
    const own = field ? ownDescription(given, render) : { props: given, render };
    const props = field ? field.props(own.props) : own.props;
    return (
      <>
        {renderElement(tag, props, own.render, state)}
        {after}
      </>
    );
  };
}
