/** Takes a picture of VUD ODO for the main window's page to read. */
export const ROB_RUN_CAPTURE_HOTKEY = 'Control+Shift+F10';
/** The same keys, as they are named to the player. */
export const ROB_RUN_CAPTURE_LABEL = 'Ctrl+Shift+F10';

/** A picture of the game on its way to the page that reads it. */
export interface RobRunFrame {
  id: number;
  /** When the key was pressed. */
  capturedAt: number;
  png: Uint8Array;
}
