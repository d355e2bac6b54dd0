import { pretend } from './shell-state';

/** Nobody could press an icon that a browser can't show, so the app ends with its window. */
export class Tray {
  constructor() {
    throw new Error('A browser has no place among the icons of the system.');
  }
}

export const Menu = {
  buildFromTemplate: (template: object[]) => template,
  setApplicationMenu: () => pretend('the menu of the app'),
};
