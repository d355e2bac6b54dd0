import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

export interface Point {
  x: number;
  y: number;
}

function send(method: string, params: object): Promise<unknown> {
  const session = cdp() as unknown as { send(method: string, params: object): Promise<unknown> };
  return session.send(method, params);
}

/** Real input, as a device would send it. */
export const sendInput = (method: string, params: object) => send(`Input.${method}`, params);

const onTouchScreen = (media: string) =>
  media
    .replace(/\((hover: none|pointer: coarse)\)/g, '(min-width: 0)')
    .replace(/\((hover: hover|pointer: fine)\)/g, '(max-width: 0)');

function mediaRules(rules: CSSRuleList): CSSMediaRule[] {
  return [...rules].flatMap((rule) => [
    ...(rule instanceof CSSMediaRule ? [rule] : []),
    ...('cssRules' in rule ? mediaRules(rule.cssRules as CSSRuleList) : []),
  ]);
}

/**
 * Makes the page that of a phone or tablet, which has no mouse, until the test ends. After an emulation
 * of its own, the browser would believe for good that there is none.
 */
export function playTouchScreen() {
  const { matchMedia } = window;
  window.matchMedia = (query) => matchMedia.call(window, onTouchScreen(query));
  const changed = [...document.styleSheets]
    .flatMap(({ cssRules }) => mediaRules(cssRules))
    .map(({ media }) => ({ media, text: media.mediaText }))
    .filter(({ text }) => onTouchScreen(text) !== text);
  for (const { media, text } of changed) media.mediaText = onTouchScreen(text);
  onTestFinished(() => {
    window.matchMedia = matchMedia;
    for (const { media, text } of changed) media.mediaText = text;
  });
}

export const preferReducedMotion = (reduced: boolean) =>
  send('Emulation.setEmulatedMedia', {
    features: [{ name: 'prefers-reduced-motion', value: reduced ? 'reduce' : '' }],
  });

/** The browser's protocol counts from the corner of the whole page, in which a test is a frame. */
export function onScreen({ x, y }: Point): Point {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  return { x: frame.x + x * scale, y: frame.y + y * scale };
}

export const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Long enough that a finger which is lifted then flicks nothing. */
export const standStill = () => new Promise((resolve) => setTimeout(resolve, 60));

/** One finger. A test that fails may leave it on the screen: lift it after each. */
export function createFinger() {
  let at: Point | undefined;
  const touch = (type: string, touchPoints: Point[]) =>
    sendInput('dispatchTouchEvent', { type, touchPoints: touchPoints.map(onScreen) });

  const finger = {
    async press(point: Point) {
      at = point;
      await touch('touchStart', [point]);
    },
    /** In steps, as real ones move. */
    async drag({ x = 0, y = 0 }: Partial<Point>, steps = 5) {
      const from = at!;
      for (let step = 1; step <= steps; step++) {
        at = { x: from.x + (x * step) / steps, y: from.y + (y * step) / steps };
        await touch('touchMove', [at]);
        await nextFrame();
      }
    },
    async lift() {
      if (!at) return;
      at = undefined;
      await touch('touchEnd', []);
    },
    async tap(el: Element) {
      const { x, y, width, height } = el.getBoundingClientRect();
      await finger.press({ x: x + width / 2, y: y + height / 2 });
      await finger.lift();
    },
    async swipe(from: Point, by: Partial<Point>) {
      await finger.press(from);
      await finger.drag(by);
      await finger.lift();
    },
  };
  return finger;
}
