import { valueMissingMessage } from './form';

/** A control that the browser validates. */
export type ValidityControl = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

export const validityKeys = [
  'valueMissing',
  'typeMismatch',
  'patternMismatch',
  'tooLong',
  'tooShort',
  'rangeUnderflow',
  'rangeOverflow',
  'stepMismatch',
  'badInput',
  'customError',
] as const;

export type ValidityKey = (typeof validityKeys)[number];

export interface Validity {
  valid: boolean;
  flags: Partial<Record<ValidityKey, true>>;
  message: string;
}

export const validRecord: Validity = { valid: true, flags: {}, message: '' };

const FIELD = '[data-slot="field"]';

/** The hidden field that stands for a list in its form. */
const LIST_VALUE = '[data-slot$="-form-input"]';

const slots = [
  'slider',
  'color-picker',
  'date-input',
  'time-input',
  'checkbox-group',
  'file-input-trigger',
];

const roles = [
  'checkbox',
  'switch',
  'radiogroup',
  'radio',
  'combobox',
  'slider',
  'spinbutton',
  'textbox',
  'listbox',
];

export const controlSelector = [
  ...slots.map((slot) => `[data-slot="${slot}"]`),
  'input:not([type="hidden"], [aria-hidden="true"])',
  'select',
  'textarea',
  ...roles.map((role) => `[role="${role}"]`),
].join(',');

/** Of a slider with one thumb, the thumb is the control. */
function isSingleSlider(el: Element) {
  if (!el.matches('[data-slot="slider"]')) return false;
  return !el.querySelector('[data-slot="slider-thumb"][data-index="1"]');
}

function isControl(el: Element) {
  return el.matches(controlSelector) && !isSingleSlider(el);
}

export function findControl(
  root: HTMLElement,
  accepts: (el: HTMLElement) => boolean = () => true,
): HTMLElement | undefined {
  if (isControl(root)) return root;
  const candidates = root.querySelectorAll<HTMLElement>(controlSelector);
  return [...candidates].find((el) => isControl(el) && accepts(el));
}

/** Whether a field is the closest one around an element. */
export function ownsControl(root: Element, el: Element) {
  return el.closest(FIELD) === root;
}

const CHECKABLE = 'input:is([type="checkbox"], [type="radio"])';
const PRESSED = '[role="checkbox"], [role="switch"], [role="radio"], [role="radiogroup"]';

/** What a native label does with its control, for controls that a label can't have. */
export function activateControl(control: HTMLElement, event: Event) {
  if (control.matches(`${CHECKABLE}, ${PRESSED}, button:not([role])`)) {
    control.click();
  } else if (control.getAttribute('role') === 'group') {
    const first =
      control.querySelector<HTMLElement>('input:not([type="hidden"])') ??
      control.querySelector<HTMLElement>('[tabindex="0"]');
    first?.focus();
  } else {
    control.focus();
  }
  event.preventDefault();
}

/** The controls whose validity is a field's: not those of the fields inside it. */
export function controlsIn(root: Element): ValidityControl[] {
  const controls = root.querySelectorAll<ValidityControl>(
    'input:not([type="hidden"]), select, textarea',
  );
  return [...controls].filter((control) => ownsControl(root, control));
}

export function isRequired(control: Element) {
  return control.hasAttribute('required') || control.getAttribute('aria-required') === 'true';
}

/** What the browser has to say about the first invalid control. */
export function validityOf(controls: readonly ValidityControl[]): Validity {
  const invalid = controls.find((control) => control.willValidate && !control.validity.valid);
  if (!invalid) return validRecord;
  const flags: Validity['flags'] = {};
  for (const key of validityKeys) if (invalid.validity[key]) flags[key] = true;
  const isUnchosen = flags.valueMissing && invalid.matches(LIST_VALUE);
  const message = isUnchosen ? valueMissingMessage('select') : invalid.validationMessage;
  return { valid: false, flags, message };
}

export function sameValidity(a: Validity, b: Validity) {
  return (
    a.valid === b.valid &&
    a.message === b.message &&
    validityKeys.every((key) => a.flags[key] === b.flags[key])
  );
}
