import { nextFrame, onScreen, type Point, sendInput } from './touch';

/** A mouse whose button stays down between calls. A test that fails may leave it so. */
export function createMouse() {
  let at: Point = { x: 0, y: 0 };
  let buttons = 0;

  const send = (type: string, button = 'none', clickCount = 0) =>
    sendInput('dispatchMouseEvent', { type, ...onScreen(at), button, buttons, clickCount });

  return {
    async moveTo(point: Point) {
      at = point;
      await send('mouseMoved', buttons ? 'left' : 'none');
      await nextFrame();
    },
    async moveBy({ x = 0, y = 0 }: Partial<Point>) {
      await this.moveTo({ x: at.x + x, y: at.y + y });
    },
    async press() {
      buttons = 1;
      await send('mousePressed', 'left', 1);
    },
    async release() {
      buttons = 0;
      await send('mouseReleased', 'left', 1);
    },
  };
}

export function middleOf(element: Element): Point {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}
