/** The board is a screen of the main window and of the panel over the game. */
const bridge = () => window.bvOverlay ?? window.bvVantor;

/** The item code on the clipboard; nothing when something else is there. */
export function readClipboard(): Promise<string> {
  return bridge().readMarketClipboard();
}

/** Puts a whisper on the clipboard, ready to be pasted in the game. */
export function copyWhisper(line: string): Promise<void> {
  return bridge().copyMarketWhisper(line);
}
