/*
 * Defines the field primitive and its root, label, description, error and control parts. The
 * root's binding starts the reading of validity and, where no control part exists, serves a plain
 * control found in the page. Labels, descriptions and errors register their element ids while they
 * are bound, and the control's attributes are built from those lists. A control part reports its
 * id back, which the label then points to.
 */
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { Cleanup } from '../../foundation/kernel/types';
import {
  type ControlSlotProps,
  controlAttrs,
  type ErrorSlotProps,
  errorShown,
  type FieldApi,
  type FieldOptions,
  type FieldState,
  fieldApiBody,
  fieldDataAttrs,
  fieldFromOptions,
  fieldState,
  initialFieldState,
} from './field-api';
import { bindFoundControl } from './found-control';

interface LabelSlotProps {
  id?: string;
}

interface DescriptionSlotProps {
  id?: string;
  /** Tells several descriptions apart. */
  value?: string;
}

interface FieldSlots {
  root: object;
  label: LabelSlotProps;
  description: DescriptionSlotProps;
  error: ErrorSlotProps;
  control: ControlSlotProps;
}

/** What the parts of a field render from where there is no field. */
export const fieldOutsideState = {
  disabled: false,
  required: false,
  focused: false,
  invalid: false,
  valid: false,
  message: '',
};

/**
 * Gives the slot name a field prefix, so "label" becomes "field-label".
 */
export function fieldOutsideAttrs(slot: string) {
  return { 'data-slot': `field-${slot}` };
}

/** Registers an element's id, and every other that it gets. */
function registerById(el: HTMLElement, register: (id: string) => Cleanup): Cleanup {
  // Keeps the registered id apart from the element's current one, because removing the old entry
  // needs the old id. On a change from "a" to "b", "a" is unregistered before "b" is registered.
  // Cleanup stops the observer first, then removes whichever id is current.
  let { id } = el;
  let unregister = register(id);
  const observer = new MutationObserver(() => {
    if (el.id === id) return;
    unregister();
    id = el.id;
    unregister = register(id);
  });
  observer.observe(el, { attributeFilter: ['id'] });
  return () => {
    observer.disconnect();
    unregister();
  };
}

/**
 * The sync function yields just the values that come from options, so focus, validity and
 * registered ids aren't reset when options change.
 */
export const field = definePrimitive<FieldState, FieldApi, FieldOptions, FieldSlots>({
  name: 'field',
  options: { name: 'string', disabled: 'boolean', invalid: 'boolean' },
  state: initialFieldState,
  sync: fieldFromOptions,
  slots: (slot) => ({
    root: slot({
      state: fieldState,
      attrs: fieldDataAttrs,
      bind(el, { api, store }) {
        const stops = [api.internal.bindRoot(el)];
        // A control part writes its own attributes on render, so the found control is looked for
        // just when there is none at binding. It comes after bindRoot because finding a control
        // needs the root to be set.
        if (!api.internal.hasControlPart()) stops.push(bindFoundControl(el, api, store));
        return () => {
          for (const stop of stops) stop();
        };
      },
    }),
    label: slot<LabelSlotProps>({
      props: { id: 'string' },
      state: fieldState,
      // Elements that a label can't serve get no for attribute. Otherwise the adopted id is used,
      // and until one is known, the default control id of the field.
      attrs: (state, { id, props }) => ({
        id: props.id ?? `${id}-label`,
        for: state.labelable ? (state.controlId ?? `${id}-control`) : undefined,
        ...fieldDataAttrs(state),
      }),
      // For a label tied to a control, a second activation would undo the first, for instance by
      // toggling a checkbox twice. The control property is null or missing on other elements, and
      // activating is then up to the field.
      press({ el, api }, event) {
        // The browser passes the press on by itself where it can.
        if (!(el as HTMLLabelElement).control) api.activate(event);
      },
      bind: (el, { api }) => registerById(el, (id) => api.internal.register('labels', id)),
    }),
    description: slot<DescriptionSlotProps>({
      props: { id: 'string', value: 'string' },
      state: fieldState,
      attrs: (state, { key, props, api }) => ({
        id: props.id ?? api.internal.descriptionId(key),
        ...fieldDataAttrs(state),
      }),
      bind: (el, { api }) => registerById(el, (id) => api.internal.register('descriptions', id)),
    }),
    error: slot<ErrorSlotProps>({
      props: { id: 'string', match: 'value', value: 'string' },
      state: (state) => ({ ...fieldState(state), message: state.validity.message }),
      present: (state, { props }) => errorShown(state, props),
      // An explicit id is used as given. Otherwise the id depends on which other error parts show,
      // so it can change during the part's life, which the registration below follows.
      attrs: (state, { key, props, api }) => ({
        id: props.id ?? api.internal.errorId(state, key),
        ...fieldDataAttrs(state),
      }),
      // The error's id goes into the control's description list, its claim to the base id is
      // noted, and its text is watched for announcing. All three end together when the part
      // unbinds.
      bind(el, { key, api }) {
        const { internal } = api;
        const stops = [
          registerById(el, (id) => internal.register('errors', id)),
          internal.holdError(el, key),
          internal.announce(el),
        ];
        return () => {
          for (const stop of stops) stop();
        };
      },
    }),
    control: slot<ControlSlotProps>({
      props: { id: 'string', describedBy: 'string' },
      state: fieldState,
      attrs: controlAttrs,
      // Returns no cleanup: the control's id stays in the state until another control is adopted.
      bind: (el, { api }) => api.internal.adopt(el),
    }),
  }),
  api: fieldApiBody,
});
