/** The board is a screen of the main window and of the panel over the game. */
const bridge = () => window.bvOverlay ?? window.bvVantor;

/** A text that names the keys for pasting, as they are on this computer. */
export function withPasteKeys(text: string): string {
  return bridge().platform === 'darwin' ? text.replace(/\w+\+V/, 'Cmd+V') : text;
}

/** The item code on the clipboard; nothing when something else is there. */
export function readClipboard(): Promise<string> {
  return bridge().readMarketClipboard();
}

/** Puts a whisper on the clipboard, ready to be pasted in the game. */
export function copyWhisper(line: string): Promise<void> {
  return bridge().copyMarketWhisper(line);
}
