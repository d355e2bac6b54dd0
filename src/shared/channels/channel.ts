import { OVERLAY_WIDGETS } from '../overlay/overlay';
import type { Reader } from '../readers';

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

/** What makes a clean one of each argument. A page gets to see the sentence of its refusal. */
type Readers<Args extends unknown[]> = { [Index in keyof Args]-?: Reader<Args[Index]> };

export interface Request<Args extends unknown[], Answer> {
  from: Senders;
  args: Readers<Args>;
  /** Answers a page that may not ask, or that asked for something unusable, in place of a failure. */
  otherwise?: Answer;
}

export interface Send<Args extends unknown[]> {
  from: Senders;
  args: Readers<Args>;
}

export function request<Args extends unknown[], Answer>(
  from: Senders,
  args: Readers<Args>,
  otherwise?: Answer,
): Request<Args, Answer> {
  return { from, args, otherwise };
}

export function send<Args extends unknown[]>(from: Senders, args: Readers<Args>): Send<Args> {
  return { from, args };
}

export const anyone: Senders = { windows: null };

export function from(windows: readonly SenderName[], refusal?: string): Senders {
  return { windows, refusal };
}

export const mainWindow = (refusal?: string) => from(['main'], refusal);
export const overlayWindows = (refusal?: string) => from(OVERLAY_WINDOWS, refusal);
export const appWindows = (refusal?: string) => from(['main', ...OVERLAY_WINDOWS], refusal);

/** The main window, and nothing but the app's own page in it. */
export const mainPage: Senders = {
  ...mainWindow('Addon access is only available in the main app window.'),
  frameRefusal: 'Addon access is only available in the app.',
};

/** For arguments that only the handler can judge. */
export const asGiven: Reader<unknown> = (value) => value;
