import { beforeEach, expect, test, vi } from 'vitest';
import { createDragSession, type DragOptions, isDragPress, type WaitingOptions } from './pointer';

/** A mouse that a test moves; its events bubble from a box in the page. */
function createPointer(init: PointerEventInit = {}) {
  const box = document.createElement('button');
  document.body.replaceChildren(box);
  return {
    box,
    send(type: string, x: number, more: PointerEventInit = {}) {
      const event = new PointerEvent(type, {
        bubbles: true,
        cancelable: true,
        pointerId: 1,
        pointerType: 'mouse',
        isPrimary: true,
        buttons: type === 'pointerup' ? 0 : 1,
        clientX: x,
        ...init,
        ...more,
      });
      box.dispatchEvent(event);
      return event;
    },
  };
}

let clicked = vi.fn();

/** A session that follows the next press, and what it reports. */
function follow(options: Partial<WaitingOptions> = {}) {
  const pointer = createPointer();
  const session = createDragSession();
  const heard: string[] = [];
  const drag: DragOptions = {
    onMove: ({ x, movementX }) => heard.push(`move ${x} by ${movementX}`),
    onEnd: (_event, canceled) => heard.push(canceled ? 'canceled' : 'ended'),
    ...options,
  };
  const press = pointer.send('pointerdown', 100);
  expect(session.accepts(press)).toBe(true);
  if (options.pick) session.startOnMove(pointer.box, press, { ...drag, pick: options.pick });
  else session.start(pointer.box, press, drag);
  clicked = vi.fn();
  pointer.box.addEventListener('click', clicked);
  return { ...pointer, session, heard, press };
}

beforeEach(() => document.body.replaceChildren());

const nextTask = () => new Promise((resolve) => setTimeout(resolve, 10));

test('moves arrive together, and the click after a drag is swallowed once', async () => {
  const { send, heard, box, press, session } = follow();
  send('pointermove', 104);
  send('pointermove', 110);
  expect(heard).toEqual([]);
  send('pointerup', 110);
  box.click();
  expect(heard).toEqual(['move 110 by 10', 'ended']);
  expect(clicked).not.toHaveBeenCalled();
  await nextTask();
  box.click();
  expect(clicked).toHaveBeenCalledOnce();
  expect([isDragPress(press), session.accepts(send('pointerdown', 0))]).toEqual([true, true]);
});

test('a drag that its last move cancels ends once', () => {
  const { send, heard, session } = follow({ onMove: () => session.cancel() });
  send('pointermove', 120);
  send('pointerup', 120);
  expect(heard).toEqual(['canceled']);
});

test('a press that hardly moves stays a click', () => {
  const { send, heard, box } = follow({ threshold: 5 });
  send('pointermove', 104);
  send('pointerup', 102);
  box.click();
  expect(heard).toEqual(['ended']);
  expect(clicked).toHaveBeenCalledOnce();
});

test('a refused drag is forgotten', () => {
  const { send, heard, session } = follow({ onStart: () => false });
  send('pointermove', 110);
  send('pointerup', 120);
  expect(heard).toEqual([]);
  expect(session.accepts(send('pointerdown', 0))).toBe(true);
});

test('Escape cancels, and swallows the click of the later release', async () => {
  const { send, heard, box } = follow({ cancelOnEscape: true });
  const typed = vi.fn();
  box.addEventListener('keydown', typed);
  send('pointermove', 110);
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  expect(heard).toEqual(['move 110 by 10', 'canceled']);
  expect(typed).not.toHaveBeenCalled();
  await nextTask();
  send('pointerup', 110);
  send('click', 110);
  expect(clicked).not.toHaveBeenCalled();
});

test('which presses a session accepts', () => {
  const { send, heard, session } = follow();
  const accepts = (init: PointerEventInit) => session.accepts(send('pointerdown', 0, init));
  expect(accepts({ button: 2 })).toBe(false);
  expect(accepts({ pointerType: 'touch', pointerId: 2, isPrimary: false })).toBe(false);
  expect(accepts({ pointerType: 'touch', pointerId: 2 })).toBe(false);
  expect(heard).toEqual([]);
  // The release of the first one was lost.
  expect(accepts({})).toBe(true);
  expect(heard).toEqual(['canceled']);
});

test.each([
  ['a running drag', {}, ['ended']],
  ['a waiting press', { pick: () => true }, []],
])('a mouse that comes back without its button ends %s', (_case, options, expected) => {
  const { send, heard, session } = follow(options);
  send('pointermove', 150, { buttons: 0 });
  send('pointermove', 160, { buttons: 0 });
  expect(heard).toEqual(expected);
  expect(session.accepts(send('pointerdown', 0))).toBe(true);
});

test('a waiting press becomes a drag, a scroll or a tap', () => {
  const pick = vi.fn<() => boolean | undefined>().mockReturnValueOnce(undefined);
  pick.mockReturnValue(true);
  const dragged = follow({ pick });
  dragged.send('pointermove', 102);
  dragged.send('pointermove', 110);
  dragged.send('pointermove', 111);
  dragged.send('pointerup', 111);
  dragged.box.click();
  expect(dragged.heard).toEqual(['move 111 by 1', 'ended']);
  expect(clicked).not.toHaveBeenCalled();

  const scrolled = follow({ pick: () => false });
  scrolled.send('pointermove', 110);
  expect([scrolled.heard, scrolled.session.accepts(scrolled.send('pointerdown', 0))]).toEqual([
    [],
    true,
  ]);

  const onTap = vi.fn();
  const tapped = follow({ pick: () => undefined, onTap });
  tapped.send('pointerup', 100);
  expect(onTap).toHaveBeenCalledOnce();
});
