import { isRecord, isWholeBetween } from '../value-rules';

export const POINTER_REPORT_KINDS = [
  'down',
  'up',
  'click',
  'cancel',
  'capture',
  'release',
  'move',
] as const;

export const POINTER_REPORT_LIMITS = {
  /** The longest label of a control. */
  text: 48,
  perMinute: 60,
  moveEveryMs: 10_000,
} as const;

/** What a page saw the pointer do, for finding out why a click went nowhere. */
export interface PointerReport {
  kind: (typeof POINTER_REPORT_KINDS)[number];
  /** The element's tag, and its role in brackets when it has one. */
  target: string;
  /** The accessible label of the control under the pointer. */
  control: string | null;
  /** -1 where no button is concerned. */
  button: number;
  captured: boolean;
}

const TARGET = /^[a-z][a-z\d-]{0,23}(?:\[[a-z]{1,20}\])?$/;
const CONTROL_CHARACTER = /[\u0000-\u001f\u007f]/;

function isLabel(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value !== '' &&
    value.length <= POINTER_REPORT_LIMITS.text &&
    !CONTROL_CHARACTER.test(value)
  );
}

export function validPointerReport(input: unknown): PointerReport | null {
  if (!isRecord(input)) return null;
  const { target, control, button, captured } = input;
  const kind = POINTER_REPORT_KINDS.find((known) => known === input.kind);
  if (!kind || typeof target !== 'string' || !TARGET.test(target)) return null;
  if (typeof captured !== 'boolean' || !isWholeBetween(button, -1, 4)) return null;
  if (control !== null && !isLabel(control)) return null;
  return { kind, target, control, button, captured };
}

/** Grants so many reports a minute; each call spends one. */
export function pointerReportBudget(
  perMinute: number = POINTER_REPORT_LIMITS.perMinute,
): (now?: number) => boolean {
  let startedAt = Number.NEGATIVE_INFINITY;
  let spent = 0;
  return (now = performance.now()) => {
    if (now - startedAt >= 60_000) {
      startedAt = now;
      spent = 0;
    }
    if (spent >= perMinute) return false;
    spent += 1;
    return true;
  };
}
