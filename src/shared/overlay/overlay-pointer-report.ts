import { MINUTE_MS } from '../clock';
import {
  boolean,
  lineUpTo,
  matching,
  maybe,
  named,
  nullOr,
  oneOf,
  type Read,
  record,
  where,
  whole,
} from '../readers';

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

const label = where(lineUpTo(POINTER_REPORT_LIMITS.text), (given) => given !== '');

/** What a page saw the pointer do, for finding out why a click went nowhere. */
export const pointerReport = record({
  kind: oneOf(...POINTER_REPORT_KINDS),
  /** The element's tag, and its role in brackets when it has one. */
  target: matching(/^[a-z][a-z\d-]{0,23}(?:\[[a-z]{1,20}\])?$/),
  /** The accessible label of the control under the pointer. */
  control: nullOr(label),
  /** -1 where no button is concerned. */
  button: whole(-1, 4),
  captured: boolean,
});
export type PointerReport = Read<typeof pointerReport>;
export const validPointerReport = maybe(named('pointer report', pointerReport));

/** Grants so many reports a minute; each call spends one. */
export function pointerReportBudget(
  perMinute: number = POINTER_REPORT_LIMITS.perMinute,
): (now?: number) => boolean {
  let startedAt = Number.NEGATIVE_INFINITY;
  let spent = 0;
  return (now = performance.now()) => {
    if (now - startedAt >= MINUTE_MS) {
      startedAt = now;
      spent = 0;
    }
    if (spent >= perMinute) return false;
    spent += 1;
    return true;
  };
}
