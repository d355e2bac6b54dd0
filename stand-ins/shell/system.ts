/** Where this runs. An app may be told of another system, whose shell is then played for it. */
export const machine = process.platform;

/** How the real shell behaves on a system, where systems differ and an app can notice. */
interface System {
  /** Whether a window can begin and stop taking the keyboard after it was opened. */
  focusableChanges: boolean;
  /** A change of that also changes the window's place in the taskbar, and moves the keyboard on. */
  focusableMovesKeyboard: boolean;
  /** A window that leaves the screen hands the keyboard to the next one above the other programs. */
  hidingMovesKeyboard: boolean;
  /** The first press on a window without the keyboard only brings it to the front. */
  losesFirstPress: boolean;
  /** A window that comes to a display with another scale is scaled once more than it should be. */
  scalesArrivals: boolean;
  /** A page outside the sandbox ends when the app was started with a channel to its parent. */
  breaksOnParentChannel: boolean;
  /** An ordinary process can't tell one with more rights about its start. */
  separatesElevated: boolean;
  /** The modifier of the menu's keys. */
  menuKey: 'Control' | 'Meta';
}

const linux: System = {
  focusableChanges: false,
  focusableMovesKeyboard: false,
  hidingMovesKeyboard: false,
  losesFirstPress: false,
  scalesArrivals: false,
  breaksOnParentChannel: true,
  separatesElevated: false,
  menuKey: 'Control',
};

const SYSTEMS: Partial<Record<NodeJS.Platform, System>> = {
  linux,
  win32: {
    focusableChanges: true,
    focusableMovesKeyboard: true,
    hidingMovesKeyboard: true,
    losesFirstPress: false,
    scalesArrivals: true,
    breaksOnParentChannel: false,
    separatesElevated: true,
    menuKey: 'Control',
  },
  darwin: {
    focusableChanges: true,
    focusableMovesKeyboard: false,
    hidingMovesKeyboard: false,
    losesFirstPress: true,
    scalesArrivals: false,
    breaksOnParentChannel: false,
    separatesElevated: false,
    menuKey: 'Meta',
  },
};

/** The system that the app believes to run on. */
export const system = () => SYSTEMS[process.platform] ?? linux;
