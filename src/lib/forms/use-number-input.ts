import { useState } from 'react';

type Value = number | null | undefined;

function textOf(value: Value) {
  return value === null || value === undefined ? '' : String(value);
}

function numberOf(text: string) {
  return text === '' ? undefined : Number(text);
}

/** Lets a number be typed undisturbed: what its owner makes of it shows once the field is left. */
export function useNumberInput(value: Value, onChange: (value: number | undefined) => void) {
  const [text, setText] = useState(() => textOf(value));
  const [focused, setFocused] = useState(false);
  const [lastValue, setLastValue] = useState(value);

  if (!Object.is(value, lastValue)) {
    setLastValue(value);
    if (!focused && !Object.is(numberOf(text), value)) setText(textOf(value));
  }

  return {
    value: text,
    focused,
    focus: () => setFocused(true),
    blur() {
      setFocused(false);
      setText(textOf(value));
    },
    change(raw: string) {
      setText(raw);
      onChange(numberOf(raw));
    },
  };
}
