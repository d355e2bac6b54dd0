/*
 * Defines a text input whose value handling, change reporting and element binding come from the
 * shared text-field code. The options feed the state, and binding the root element hands the
 * control to the api, which works on it from then on.
 */
import {
  syncText,
  type TextControl,
  type TextFieldApi,
  type TextFieldOptions,
  type TextFieldState,
  textAttrs,
  textFieldApi,
  textState,
} from '../../foundation/forms/text-field';
import { createChange } from '../../foundation/kernel/change';
import { definePrimitive } from '../../foundation/kernel/primitive';

export interface InputOptions extends TextFieldOptions {
  controller?: object;
}

interface InputSlotProps {
  disabled?: boolean;
  readOnly?: boolean;
  required?: boolean;
}

export const input = definePrimitive<
  TextFieldState,
  TextFieldApi,
  InputOptions,
  { root: InputSlotProps }
>({
  name: 'input',
  options: {
    value: 'string',
    defaultValue: 'string',
    onValueChange: 'callback',
    controller: 'value',
  },
  state: textState,
  sync: syncText,
  // The element shows the text by itself: nothing needs to render at every stroke.
  live: ['value'],
  slots: (slot) => ({
    root: slot<InputSlotProps>({
      props: { disabled: 'boolean', readOnly: 'boolean', required: 'boolean' },
      // Only filled comes from the store. The other flags are props of the root part, and an
      // absent one becomes false.
      state: ({ filled }, { props }) => ({
        filled,
        disabled: !!props.disabled,
        readOnly: !!props.readOnly,
        required: !!props.required,
      }),
      attrs: ({ filled }, { props }) => textAttrs({ ...props, filled }),
      bind: (el, { api }) => api.internal.bind(el as TextControl),
    }),
  }),
  api: (context) => textFieldApi(context, createChange(context), 'root'),
});
