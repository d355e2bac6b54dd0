/*
 * Defines the file input as a primitive: its options, its state, and the attributes and events of
 * its slots. The slots derive what they show from the shared state; presses, keys and drops go to
 * the api from `fileInputApiBody`, whose changes come back as new state. The native input is
 * hidden and serves forms and the picker, while the trigger is what the user presses.
 */
import { fileKey } from '../../foundation/forms/files';
import { hiddenInputStyle, isDisabled } from '../../foundation/forms/form';
import { flag } from '../../foundation/kernel/attributes';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { Attributes } from '../../foundation/kernel/types';
import { bindDropzone, type DropzoneSlotProps } from './dropzone';
import {
  type FileInputApi,
  type FileInputOptions,
  type FileInputState,
  fileInputApiBody,
  fileInputFromOptions,
} from './file-input-api';

interface ItemSlotProps {
  file: File;
  value?: string;
}

interface RemoveSlotProps {
  /** Taken from the item around it. */
  file?: File;
}

interface FileInputSlots {
  root: object;
  input: object;
  trigger: object;
  dropzone: DropzoneSlotProps;
  list: object;
  item: ItemSlotProps;
  'item-remove': RemoveSlotProps;
}

function isDragging({ drags }: FileInputState) {
  return Object.keys(drags).length > 0;
}

/**
 * Boils `drags` down to one flag, and takes `disabled` from `isDisabled` rather than from the
 * option alone.
 */
function publicState(state: FileInputState) {
  const { value, required } = state;
  return { value, disabled: isDisabled(state), required, dragging: isDragging(state) };
}

/** What the trigger renders from where there is no file input. */
export const fileInputOutsideState = {
  value: [],
  disabled: false,
  required: false,
  dragging: false,
};

function flagAttrs(state: FileInputState): Attributes {
  return {
    'data-disabled': flag(isDisabled(state)),
    'data-required': flag(state.required),
  };
}

/**
 * Keeps one tab stop in the list. With keys [a, b, c] and b active, b answers true; once b is
 * removed, or before any item had focus, the first does. `key` must equal what `fileKey` gives for
 * the file, or no item matches.
 */
function isActiveItem({ value, activeItem }: FileInputState, key: string) {
  const keys = value.map(fileKey);
  return key === (activeItem !== null && keys.includes(activeItem) ? activeItem : keys[0]);
}

/** Reads the capture option from an attribute. */
function captureAttribute(text: string | null) {
  // A missing attribute gives undefined, a bare one or "true" gives true, "false" gives false, and
  // other text such as "user" passes as it is.
  if (text === null) return undefined;
  if (text === '' || text === 'true') return true;
  return text === 'false' ? false : text;
}

export const fileInput = definePrimitive<
  FileInputState,
  FileInputApi,
  FileInputOptions,
  FileInputSlots
>({
  name: 'file-input',
  options: {
    accept: 'string',
    maxFiles: 'number',
    maxSize: 'number',
    minSize: 'number',
    validate: 'callback',
    value: 'value',
    defaultValue: 'value',
    onValueChange: 'callback',
    onReject: 'callback',
    multiple: 'boolean',
    directory: 'boolean',
    capture: captureAttribute,
    name: 'string',
    form: 'string',
    required: 'boolean',
    disabled: 'boolean',
    announcement: 'callback',
    controller: 'value',
  },
  // With `value` [b] and `defaultValue` [a], the input starts with b and a reset aims for a.
  // Without a default, the starting value takes that place.
  state(options) {
    const value = options.value ?? options.defaultValue ?? [];
    return {
      ...fileInputFromOptions(options),
      value,
      initial: options.defaultValue ?? value,
      formDisabled: false,
      drags: {},
      activeItem: null,
    };
  },
  // A missing `value` is left out rather than set to undefined, so files the user chose stay. An
  // empty array counts as given and clears the list. `drags`, `formDisabled` and `activeItem` are
  // left alone, as they don't come from options.
  sync: (options) => ({
    ...fileInputFromOptions(options),
    ...(options.value && { value: options.value }),
    ...(options.defaultValue && { initial: options.defaultValue }),
  }),
  slots: (slot) => ({
    root: slot({
      state: publicState,
      attrs: (state) => ({
        ...flagAttrs(state),
        'data-dragging': flag(isDragging(state)),
      }),
    }),
    input: slot({
      // Out of the tab order and hidden from screen readers, as the trigger stands in for it. A
      // `capture` of true becomes an empty attribute, while text is written out.
      attrs: (state) => ({
        type: 'file',
        accept: state.accept,
        multiple: flag(state.multiple),
        webkitdirectory: flag(state.directory),
        capture: state.capture === true ? '' : state.capture,
        name: state.name,
        form: state.form,
        required: flag(state.required),
        disabled: flag(state.disabled),
        'aria-hidden': 'true',
        tabindex: '-1',
        style: hiddenInputStyle,
      }),
      // The cleanup that this returns ends the store subscription, the change listener and the tie
      // to the form.
      bind: (el, { api }) => api.internal.bindInput(el as HTMLInputElement),
    }),
    trigger: slot({
      state: publicState,
      attrs: (state) => ({
        type: 'button',
        disabled: flag(isDisabled(state)),
        ...flagAttrs(state),
      }),
      press: ({ api }) => void api.open(),
    }),
    dropzone: slot<DropzoneSlotProps>({
      props: { target: 'string', pasteTarget: 'value', id: 'id' },
      // Looks up this zone's own key, so with several zones each shows only its own drag, while
      // root and trigger react to a drag over any of them.
      state: (state, { key }) => ({
        dragging: key in state.drags,
        dragAccept: state.drags[key] === 'accept',
        dragReject: state.drags[key] === 'reject',
        disabled: isDisabled(state),
      }),
      attrs: (state, { key }) => ({
        'data-dragging': flag(key in state.drags),
        'data-drag-accept': flag(state.drags[key] === 'accept'),
        'data-drag-reject': flag(state.drags[key] === 'reject'),
        'data-disabled': flag(isDisabled(state)),
      }),
      bind: bindDropzone,
    }),
    list: slot({ role: 'list', state: publicState, attrs: flagAttrs }),
    item: slot<ItemSlotProps>({
      role: 'listitem',
      props: { file: 'key', value: 'string' },
      // `index` is -1 when the file is no longer in the value.
      state: (state, { props: { file } }) => ({
        file,
        index: state.value.indexOf(file),
        disabled: isDisabled(state),
      }),
      attrs: (state, { key }) => ({
        tabindex: isActiveItem(state, key) ? '0' : '-1',
        'data-disabled': flag(isDisabled(state)),
      }),
      on: {
        keydown: (event, { el, props, api }) => api.internal.itemKeydown(event, el, props.file),
        // This event bubbles, so focus on something inside the item also makes the item the list's
        // tab stop.
        focusin: (_event, { key, api }) => api.internal.setActiveItem(key),
      },
    }),
    'item-remove': slot<RemoveSlotProps>({
      props: {
        file: { kind: 'value', from: 'item', required: true },
        value: { kind: 'string', from: 'item' },
      },
      // Kept out of the tab order, as Delete and Backspace on the item do the same for keyboard
      // users.
      attrs: (state, { props: { file } }) => ({
        type: 'button',
        tabindex: '-1',
        'aria-label': `Remove ${file?.name}`,
        disabled: flag(isDisabled(state)),
        'data-disabled': flag(isDisabled(state)),
      }),
      // Goes through `removeItem` rather than `removeFile`, so that focus moves on to a neighbour
      // or the trigger.
      press({ props: { file }, api }, event) {
        if (file) api.internal.removeItem(file, event);
      },
    }),
  }),
  api: fileInputApiBody,
});
