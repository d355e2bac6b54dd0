import { pretend } from './shell-state';

/** Nobody could press an icon that a browser can't show, and the app ends without one as it should. */
export class Tray {
  constructor() {
    throw new Error('A browser has no place among the icons of the system.');
  }
}

export const Menu = {
  buildFromTemplate: (template: object[]) => template,
  setApplicationMenu: () => pretend('the menu of the app'),
};
