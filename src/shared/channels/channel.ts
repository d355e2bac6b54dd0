import { OVERLAY_WIDGETS } from '../overlay/overlay';
import { isFiniteNumber } from '../value-rules';

/** The windows of the overlay: its stage and its widgets. */
export const OVERLAY_WINDOWS = ['stage', ...OVERLAY_WIDGETS] as const;

export type OverlayWindow = (typeof OVERLAY_WINDOWS)[number];
export type SenderName = 'main' | OverlayWindow;

export interface Senders {
  /** Null lets every page in. */
  windows: readonly SenderName[] | null;
  /** What a refused request fails with. Without it, the request gets the channel's neutral answer. */
  refusal?: string;
  /** A sentence of its own for the right window showing the wrong page, or a frame inside it. */
  frameRefusal?: string;
}

/** Makes a clean argument of what a page sent, or throws the sentence that the page gets to see. */
export type Rebuild<Value> = (value: unknown) => Value;
type RebuildAll<Args extends unknown[]> = { [Index in keyof Args]-?: Rebuild<Args[Index]> };

export interface Request<Args extends unknown[], Answer> {
  from: Senders;
  rebuild: RebuildAll<Args>;
  /** Answers a page that may not ask, or that asked for something unusable, in place of a failure. */
  otherwise?: Answer;
}

export interface Send<Args extends unknown[]> {
  from: Senders;
  rebuild: RebuildAll<Args>;
}

export function request<Args extends unknown[], Answer>(
  from: Senders,
  rebuild: RebuildAll<Args>,
  otherwise?: Answer,
): Request<Args, Answer> {
  return { from, rebuild, otherwise };
}

export function send<Args extends unknown[]>(from: Senders, rebuild: RebuildAll<Args>): Send<Args> {
  return { from, rebuild };
}

export const anyone: Senders = { windows: null };

export function only(windows: readonly SenderName[], refusal?: string): Senders {
  return { windows, refusal };
}

export const mainWindow = (refusal?: string) => only(['main'], refusal);
export const overlayWindows = (refusal?: string) => only(OVERLAY_WINDOWS, refusal);
export const appWindows = (refusal?: string) => only(['main', ...OVERLAY_WINDOWS], refusal);

/** The main window, and nothing but the app's own page in it. */
export const mainPage: Senders = {
  ...mainWindow('Addon access is only available in the main app window.'),
  frameRefusal: 'Addon access is only available in the app.',
};

/** For arguments that only the handler can judge. */
export const asGiven: Rebuild<unknown> = (value) => value;

/** Only `true` itself switches something on. */
export const isTrue: Rebuild<boolean> = (value) => value === true;

export function checked<Value>(
  accepts: (value: unknown) => value is Value,
  refusal: string,
): Rebuild<Value> {
  return (value) => {
    if (!accepts(value)) throw new Error(refusal);
    return value;
  };
}

export const flag = (refusal: string) =>
  checked((value): value is boolean => typeof value === 'boolean', refusal);

export const number = (refusal: string) => checked(isFiniteNumber, refusal);

export const text = (refusal: string, maxLength = Number.POSITIVE_INFINITY) =>
  checked(
    (value): value is string => typeof value === 'string' && value.length <= maxLength,
    refusal,
  );

export const matching = (pattern: RegExp, refusal: string) =>
  checked((value): value is string => typeof value === 'string' && pattern.test(value), refusal);

export const oneOf = <const Value>(values: readonly Value[], refusal: string) =>
  checked((value): value is Value => values.some((known) => known === value), refusal);

export function optional<Value>(rebuild: Rebuild<Value>): Rebuild<Value | undefined> {
  return (value) => (value === undefined ? undefined : rebuild(value));
}
