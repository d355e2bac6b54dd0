import type { DevTools } from './devtools-pipe';

const MODIFIERS: Record<string, number> = { Alt: 1, Control: 2, Meta: 4, Shift: 8 };

const KEY_CODES: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Shift: 16,
  Control: 17,
  Alt: 18,
  Escape: 27,
  ' ': 32,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Insert: 45,
  Delete: 46,
  Meta: 91,
};

const TEXTS: Record<string, string> = { Enter: '\r', Space: ' ' };

function keyOf(name: string) {
  const key = name === 'Space' ? ' ' : name;
  const functionKey = /^F(\d+)$/.exec(key);
  const isLetter = /^[a-z]$/i.test(key);
  const isDigit = /^\d$/.test(key);
  return {
    key,
    code: isLetter ? `Key${key.toUpperCase()}` : isDigit ? `Digit${key}` : name,
    // The codes of other signs are those of keys like Delete.
    windowsVirtualKeyCode: functionKey
      ? 111 + Number(functionKey[1])
      : (KEY_CODES[key] ?? (isLetter || isDigit ? key.toUpperCase().charCodeAt(0) : 0)),
    text: TEXTS[name] ?? (key.length === 1 ? key : undefined),
  };
}

/** Moves the pointer there, as a hand would, and presses. */
export async function click(
  page: DevTools,
  { x, y, count = 1 }: { x: number; y: number; count?: number },
) {
  await movePointer(page, { x, y });
  for (let clickCount = 1; clickCount <= count; clickCount++) {
    const event = { x, y, button: 'left', clickCount };
    await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...event });
    await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...event });
  }
}

export async function movePointer(page: DevTools, { x, y }: { x: number; y: number }) {
  await page.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
}

export async function drag(
  page: DevTools,
  from: { x: number; y: number },
  to: { x: number; y: number },
) {
  await movePointer(page, from);
  const button = { button: 'left', clickCount: 1 };
  await page.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...from, ...button });
  for (let step = 1; step <= 8; step++) {
    const x = from.x + ((to.x - from.x) * step) / 8;
    const y = from.y + ((to.y - from.y) * step) / 8;
    await page.send('Input.dispatchMouseEvent', {
      type: 'mouseMoved',
      x,
      y,
      button: 'left',
      buttons: 1,
    });
  }
  await page.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...to, ...button });
}

/** Presses a key with its modifiers, written like "Control+Shift+K". */
export async function press(page: DevTools, combination: string) {
  const names = combination.split(/\+(?!$)/);
  const name = names.pop() as string;
  const { text, ...key } = keyOf(name);
  const modifiers = names.reduce((sum, modifier) => sum | (MODIFIERS[modifier] ?? 0), 0);
  const types = text && !(modifiers & ~(MODIFIERS.Shift as number));
  for (const modifier of names) {
    const down = keyOf(modifier);
    await page.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...down, modifiers });
  }
  await page.send('Input.dispatchKeyEvent', {
    type: types ? 'keyDown' : 'rawKeyDown',
    ...key,
    modifiers,
    ...(types ? { text } : {}),
  });
  await page.send('Input.dispatchKeyEvent', { type: 'keyUp', ...key, modifiers });
  for (const modifier of names.reverse()) {
    await page.send('Input.dispatchKeyEvent', { type: 'keyUp', ...keyOf(modifier), modifiers: 0 });
  }
}

export async function type(page: DevTools, text: string) {
  for (const letter of text) {
    if (letter === '\n') await press(page, 'Enter');
    else if (letter.charCodeAt(0) < 128) await press(page, letter);
    else await page.send('Input.insertText', { text: letter });
  }
}
