import type Electron from 'electron';

/** A question that the app asks the person in front of it. */
export interface AskedDialog {
  id: number;
  kind: 'message' | 'open' | 'save';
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

const told = new Set<string>();

/** Says once what only looks as if it had happened. */
export function pretend(what: string) {
  if (told.has(what)) return;
  told.add(what);
  console.log(`[shell] This stand-in only pretends: ${what}.`);
}

/** What the real shell only writes down and then goes on; whoever starts the app for a test looks for it. */
export const FAILURE = '[shell] Something failed:';

export function noteFailure(what: string, cause: unknown) {
  console.error(FAILURE, what, cause);
}

/** What a browser can't do, kept where tests can read it and press it. */
export const shellState = {
  notifications: [] as ShownNotification[],
  openedAddresses: [] as string[],
  openedPaths: [] as string[],
  dialogs: [] as AskedDialog[],
  /** Answers for the next dialogs, in order. */
  answers: [] as DialogAnswer[],
  shortcuts: new Map<string, () => void>(),
  /** Key combinations that another program holds. */
  takenShortcuts: new Set<string>(),
  loginItem: null as Electron.Settings | null,
  tray: null as { items: Electron.MenuItemConstructorOptions[]; press(): void } | null,
  /** Whoever started the app holds a channel to it. */
  hasParentChannel: false,
  /** The app runs as administrator, and has asked to hear from programs that don't. */
  hearsOrdinaryPrograms: false,

  answerDialog(_id: number, _answer: DialogAnswer) {},
  pressShortcut(accelerator: string) {
    const pressed = shellState.shortcuts.get(accelerator);
    if (!pressed) throw new Error(`Nothing listens to ${accelerator}`);
    pressed();
  },
};
