/*
 * Answers the app's dialogs from three sources: an answer queued beforehand,
 * shellState.answerDialog, or a window where there is a display. The message, save and open
 * methods go through ask, which lists an open question in shellState.dialogs and settles its
 * promise on the first answer; they then shape that answer into Electron's return value. Error
 * boxes skip all this and are only logged.
 */
import type Electron from 'electron';
import { needReady } from '../app/ready';
import { hasDisplay } from '../browser/chromium';
import { showDialogWindow } from '../windows/dialog-window';
import { type AskedDialog, type DialogAnswer, noteFailure, shellState } from './shell-state';

type Options = AskedDialog['options'];

const waiting = new Map<number, (answer: DialogAnswer) => void>();
let lastId = 0;

shellState.answerDialog = (id, answer) => {
  const answered = waiting.get(id);
  if (!answered) throw new Error(`No dialog ${id} is open`);
  answered(answer);
};

/** The answer that a test has prepared, or that somebody gives. */
function ask(kind: AskedDialog['kind'], options: Options): Promise<DialogAnswer> {
  needReady('The dialog module cannot be used');
  // An empty queue gives undefined, while null is a prepared answer that cancels, so only
  // undefined may lead to asking.
  const prepared = shellState.answers.shift();
  if (prepared !== undefined) return Promise.resolve(prepared);
  const dialog = { id: ++lastId, kind, options };
  shellState.dialogs.push(dialog);
  return new Promise((resolve) => {
    // Does nothing until the window is up, as an answer can come sooner; the check after opening
    // then closes the late window.
    let close = () => {};
    waiting.set(dialog.id, (answer) => {
      // The first answer wins: delete returns false for a later one, which is dropped.
      if (!waiting.delete(dialog.id)) return;
      shellState.dialogs = shellState.dialogs.filter((open) => open !== dialog);
      close();
      resolve(answer);
    });
    if (!hasDisplay()) return;
    void showDialogWindow(dialog, (answer) => waiting.get(dialog.id)?.(answer)).then(
      (closeWindow) => {
        close = closeWindow;
        if (!waiting.has(dialog.id)) close();
      },
      () => waiting.get(dialog.id)?.(null),
    );
  });
}

/** Every dialog may be given the window it belongs to before its options. */
const optionsOf = <T>(values: [window: unknown, options: T] | [options: T]) =>
  values[values.length - 1] as T;

/**
 * A single path becomes a list of one; null or a button's number becomes an empty list, which the
 * callers report as canceled.
 */
const paths = (answer: DialogAnswer) =>
  answer === null || typeof answer === 'number' ? [] : [answer].flat();

export const dialog = {
  async showMessageBox(
    ...values: [unknown, Electron.MessageBoxOptions] | [Electron.MessageBoxOptions]
  ): Promise<Electron.MessageBoxReturnValue> {
    const options = optionsOf(values);
    const answer = await ask('message', options);
    // A canceled message without a cancelId counts as button 0.
    const response = typeof answer === 'number' ? answer : (options.cancelId ?? 0);
    return { response, checkboxChecked: options.checkboxChecked ?? false };
  },
  async showSaveDialog(
    ...values: [unknown, Electron.SaveDialogOptions] | [Electron.SaveDialogOptions]
  ): Promise<Electron.SaveDialogReturnValue> {
    const [filePath = ''] = paths(await ask('save', optionsOf(values) as Options));
    return { canceled: filePath === '', filePath };
  },
  async showOpenDialog(
    ...values: [unknown, Electron.OpenDialogOptions] | [Electron.OpenDialogOptions]
  ): Promise<Electron.OpenDialogReturnValue> {
    const filePaths = paths(await ask('open', optionsOf(values) as Options));
    return { canceled: filePaths.length === 0, filePaths };
  },
  /** Only for what has gone wrong, also before the app is ready. */
  showErrorBox: noteFailure,
} satisfies Partial<Record<keyof Electron.Dialog, unknown>>;
