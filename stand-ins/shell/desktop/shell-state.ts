import type Electron from 'electron';
import type { Menu } from './menu';

/** A question that the app asks the person in front of it. */
export interface AskedDialog {
  id: number;
  kind: 'message' | 'open' | 'save' | 'error';
  options: Partial<
    Electron.MessageBoxOptions & Electron.OpenDialogOptions & Electron.SaveDialogOptions
  >;
}

/** A button's number for a message, paths for the choice of files, null to cancel. */
export type DialogAnswer = number | string | string[] | null;

export interface ShownNotification {
  id: number;
  title: string;
  body: string;
  silent: boolean;
  click(): void;
  close(): void;
}

export interface ShownTray {
  tooltip: string;
  /** The labels of its menu; a line reads "-". */
  menu: string[];
  click(): void;
  choose(label: string): void;
}

const told = new Set<string>();

/** Says once what only looks as if it had happened. */
export function pretend(what: string) {
  if (told.has(what)) return;
  told.add(what);
  console.log(`[shell] This stand-in only pretends: ${what}.`);
}

/** What a browser can't do, kept where tests can read it and press it. */
export const shellState = {
  tray: null as ShownTray | null,
  notifications: [] as ShownNotification[],
  openedAddresses: [] as string[],
  openedPaths: [] as string[],
  dialogs: [] as AskedDialog[],
  /** Answers for the next dialogs, in order. */
  answers: [] as DialogAnswer[],
  shortcuts: new Map<string, () => void>(),
  /** Key combinations that another program holds. */
  takenShortcuts: new Set<string>(),
  applicationMenu: null as Menu | null,
  aboutPanel: {} as Electron.AboutPanelOptionsOptions,
  loginItem: null as Electron.Settings | null,
  protocols: new Set<string>(),
  cursor: { x: 0, y: 0 },

  answerDialog(_id: number, _answer: DialogAnswer) {},
  pressShortcut(accelerator: string) {
    const pressed = shellState.shortcuts.get(accelerator);
    if (!pressed) throw new Error(`Nothing listens to ${accelerator}`);
    pressed();
  },
};
