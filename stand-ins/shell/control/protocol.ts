import type { DialogAnswer } from '../desktop/shell-state';

export interface HeldMemory {
  /** Of the page; null for the main process. */
  url: string | null;
  heapBytes: number;
  nodes: number;
  listeners: number;
}

export interface ControlledPage {
  /** Names the page in every other request. */
  id: string;
  /** "window" and "view" belong to the app, "outside" is a page in the user's browser. */
  kind: 'window' | 'view' | 'outside';
  title: string;
  url: string;
  visible: boolean;
  focused: boolean;
  bounds: { x: number; y: number; width: number; height: number } | null;
}

export interface StateReport {
  notifications: { id: number; title: string; body: string; silent: boolean }[];
  dialogs: { id: number; kind: string; options: Record<string, unknown> }[];
  openedAddresses: string[];
  openedPaths: string[];
  shortcuts: string[];
  loginItem: unknown;
}

/** What a test in another process can ask for: arguments and answer of every request. */
export interface ControlRequests {
  pages: { with: object; gives: ControlledPage[] };
  evaluate: { with: { page: string; expression: string }; gives: unknown };
  click: { with: { page: string; x: number; y: number; count?: number }; gives: null };
  move: { with: { page: string; x: number; y: number }; gives: null };
  drag: {
    with: { page: string; from: { x: number; y: number }; to: { x: number; y: number } };
    gives: null;
  };
  press: { with: { page: string; keys: string }; gives: null };
  type: { with: { page: string; text: string }; gives: null };
  /** Presses the window's own button for that. */
  close: { with: { page: string }; gives: null };
  screenshot: { with: { page: string; file: string }; gives: null };
  state: { with: object; gives: StateReport };
  /** For the next dialog, when none is open. */
  answerDialog: { with: { answer: DialogAnswer }; gives: null };
  pressShortcut: { with: { keys: string }; gives: null };
  pressTray: { with: object; gives: null };
  /** Windows ends its session: the app hears of it and is gone in the same moment. */
  endSession: { with: object; gives: null };
  /** Seconds of a processor, and the memory that belongs to one process alone, over all of them. */
  taken: { with: object; gives: { seconds: number; bytes: number } };
  /** What the main process and each page still hold after everything else was collected. */
  held: { with: object; gives: HeldMemory[] };
  quit: { with: object; gives: null };
}

export type ControlName = keyof ControlRequests;
