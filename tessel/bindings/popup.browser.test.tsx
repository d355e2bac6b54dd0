import { Activity, type ReactNode, StrictMode, useState } from 'react';
import { OWNER_TIME } from 'tessel/core/foundation/kernel/change';
import { activeLayers } from 'tessel/core/foundation/platform/layers';
import type { PopupApi } from 'tessel/core/foundation/popups/popup';
import { createPopupController } from 'tessel/core/foundation/popups/popup-attributes';
import { beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { watchListeners } from '../../tests/support/listeners';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from './dialog';
import { HoverCard, HoverCardContent, HoverCardTrigger } from './hover-card';
import { Popover, PopoverContent, PopoverTrigger } from './popover';

const el = (text: string) => page.getByText(text, { exact: true });
const press = (text: string) => el(text).click({ force: true });

/** A real press on a spot of the page, whatever is there. */
const pressAt = (x: number, y: number) =>
  userEvent.click(document.documentElement, { position: { x, y }, force: true });

const pointAt = (x: number, y: number) =>
  userEvent.hover(document.documentElement, { position: { x, y }, force: true });

function Button({ children }: { children: string }) {
  return <button type="button">{children}</button>;
}

beforeEach(async () => {
  document.body.style.margin = '0';
  await userEvent.unhover(document.documentElement);
});

test('a press on a button of the page closes a popover and keeps the focus it gave', async () => {
  const onOpenChange = vi.fn();
  const onClick = vi.fn();
  await render(
    <>
      <button type="button" style={{ marginLeft: 500 }} onClick={onClick}>
        elsewhere
      </button>
      <label htmlFor="field">label</label>
      <input id="field" />
      <Popover onOpenChange={onOpenChange}>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent>content</PopoverContent>
      </Popover>
    </>,
  );
  await press('open');
  await press('label');
  await expect.element(el('content')).not.toBeInTheDocument();
  await expect.element(page.getByLabelText('label')).toHaveFocus();
  onOpenChange.mockClear();
  await press('open');
  await press('elsewhere');
  await expect.element(el('content')).not.toBeInTheDocument();
  await expect.element(el('elsewhere')).toHaveFocus();
  expect(onClick).toHaveBeenCalledOnce();
  expect(onOpenChange.mock.calls).toMatchObject([
    [true, { reason: 'trigger-press', source: 'mouse' }],
    [false, { reason: 'outside-press', source: 'mouse' }],
  ]);
});

function Modal({ children, ...options }: Parameters<typeof Dialog>[0]) {
  return (
    <Dialog {...options}>
      <DialogTrigger>open dialog</DialogTrigger>
      <DialogBackdrop style={{ position: 'fixed', inset: 0, background: 'rgb(0 0 0 / 0.4)' }} />
      <DialogContent style={{ position: 'fixed', inset: '200px', background: 'white' }}>
        <DialogTitle>Title</DialogTitle>
        {children}
        <DialogClose>done</DialogClose>
      </DialogContent>
    </Dialog>
  );
}

test('nothing behind a modal dialog can be reached', async () => {
  const onClick = vi.fn();
  await render(
    <div style={{ height: 3000 }}>
      <button type="button" onClick={onClick}>
        behind
      </button>
      <Modal>
        <input aria-label="name" />
      </Modal>
    </div>,
  );
  const behind = el('behind').element();
  await press('open dialog');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveAttribute('aria-modal', 'true');
  await expect.element(dialog).toHaveAccessibleName('Title');
  await expect.element(page.getByLabelText('name')).toHaveFocus();
  await expect.poll(() => behind.closest('[inert]')).not.toBeNull();
  expect(getComputedStyle(document.documentElement).overflowY).toBe('hidden');

  for (const focused of ['done', 'name', 'done']) {
    await userEvent.keyboard('{Tab}');
    const active = document.activeElement;
    expect(active?.textContent || active?.getAttribute('aria-label')).toBe(focused);
  }
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  expect(document.activeElement?.textContent).toBe('done');

  await userEvent.click(document.documentElement, { position: { x: 10, y: 10 }, force: true });
  expect(onClick).not.toHaveBeenCalled();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.poll(() => behind.closest('[inert]')).toBeNull();
  await expect.element(el('open dialog')).toHaveFocus();
  expect(document.documentElement.style.overflowY).toBe('');
  await press('behind');
  expect(onClick).toHaveBeenCalledOnce();
});

function Question() {
  const [editing, setEditing] = useState(false);
  const [asking, setAsking] = useState(false);
  return (
    <>
      <style>
        {'.fade { transition: opacity 50ms; } .fade[data-ending-style] { opacity: 0; }'}
      </style>
      <button type="button" onClick={() => setEditing(true)}>
        edit
      </button>
      <Dialog open={editing}>
        <DialogContent className="fade">
          <button type="button" onClick={() => setAsking(true)}>
            delete
          </button>
        </DialogContent>
      </Dialog>
      <Dialog open={asking}>
        <DialogContent className="fade">
          <button
            type="button"
            onClick={() => {
              setEditing(false);
              setAsking(false);
            }}
          >
            yes
          </button>
        </DialogContent>
      </Dialog>
    </>
  );
}

test('a question that closes its dialog along with itself gives focus back to the page', async () => {
  await render(<Question />);
  await press('edit');
  await press('delete');
  await expect.poll(() => el('delete').element().closest('[inert]')).not.toBeNull();
  await press('yes');
  await expect.element(el('delete')).not.toBeInTheDocument();
  await expect.element(el('edit')).toHaveFocus();
});

test('a backdrop that is rendered after its dialog lies beneath it all the same', async () => {
  await render(
    <Dialog>
      <DialogTrigger>open</DialogTrigger>
      <DialogContent>
        <Button>inside</Button>
      </DialogContent>
      <DialogBackdrop data-testid="backdrop" style={{ inset: 0 }} />
    </Dialog>,
  );
  await press('open');
  await expect.element(el('inside')).toHaveFocus();
  await expect.poll(() => el('open').element().closest('[inert]')).not.toBeNull();
  await el('inside').click();
  await page.getByTestId('backdrop').click({ position: { x: 500, y: 300 } });
  await expect.element(el('inside')).not.toBeInTheDocument();
  await expect.element(el('open')).toHaveFocus();
});

test('a dialog that refuses to be dismissed says so', async () => {
  const onDismissAttempt = vi.fn();
  await render(<Modal dismissible={false} onDismissAttempt={onDismissAttempt} />);
  await press('open dialog');
  await userEvent.keyboard('{Escape}');
  await pressAt(5, 5);
  expect(onDismissAttempt.mock.calls).toMatchObject([
    [{ reason: 'escape-key' }],
    [{ reason: 'outside-press' }],
  ]);
  await press('done');
  await expect.element(el('done')).not.toBeInTheDocument();
});

function Anchored({ top }: { top: number }) {
  return (
    <div style={{ position: 'absolute', top, left: 300 }}>
      <Popover defaultOpen>
        <PopoverTrigger style={{ width: 100, height: 20 }}>anchor</PopoverTrigger>
        <PopoverContent side="bottom" sideOffset={10} style={{ width: 200, height: 100 }}>
          content
        </PopoverContent>
      </Popover>
    </div>
  );
}

test('a popup follows its anchor, and turns to the other side where there is no room', async () => {
  const { rerender } = await render(<Anchored top={300} />);
  const box = () => el('content').element().getBoundingClientRect();
  await expect.poll(() => [box().x, box().y]).toEqual([250, 330]);
  await rerender(<Anchored top={100} />);
  await expect.poll(() => [box().x, box().y]).toEqual([250, 130]);
  const room = document.documentElement.clientHeight;
  await rerender(<Anchored top={room - 60} />);
  await expect.poll(() => [box().x, box().y]).toEqual([250, room - 170]);
  await expect.element(el('content')).toHaveAttribute('data-side', 'top');
});

function Moving() {
  const [side, setSide] = useState('right');
  return (
    <div style={{ padding: 200 }}>
      <Popover>
        <PopoverTrigger>anchor</PopoverTrigger>
        <PopoverContent side={side} anchor="#nothing-there">
          <button type="button" onClick={() => setSide('left')}>
            turn
          </button>
        </PopoverContent>
      </Popover>
    </div>
  );
}

test('a popup is placed anew when its placement props change', async () => {
  await render(<Moving />);
  await press('anchor');
  const side = () => {
    const anchor = el('anchor').element().getBoundingClientRect();
    return el('turn').element().getBoundingClientRect().left > anchor.right ? 'right' : 'left';
  };
  await expect.poll(side).toBe('right');
  await press('turn');
  await expect.poll(side).toBe('left');
});

test('a second trigger takes an open popover over, with what it carries', async () => {
  const onPayloadChange = vi.fn();
  const onOpenChange = vi.fn();
  await render(
    <div style={{ padding: 100, display: 'flex', gap: 300 }}>
      <Popover onPayloadChange={onPayloadChange} onOpenChange={onOpenChange}>
        <PopoverTrigger payload="A">first</PopoverTrigger>
        <PopoverTrigger payload="B">second</PopoverTrigger>
        <PopoverContent>{({ payload }) => `about ${payload}`}</PopoverContent>
      </Popover>
    </div>,
  );
  await press('first');
  await expect.element(el('about A')).toBeVisible();
  const x = el('about A').element().getBoundingClientRect().x;
  await press('second');
  await expect.element(el('about B')).toBeVisible();
  await expect
    .poll(() => el('about B').element().getBoundingClientRect().x)
    .toBeGreaterThan(x + 300);
  await expect.element(el('first')).toHaveAttribute('aria-expanded', 'false');
  await expect.element(el('first')).not.toHaveAttribute('aria-controls');
  await expect.element(el('second')).toHaveAttribute('aria-expanded', 'true');
  expect(onOpenChange).toHaveBeenCalledOnce();
  expect(onPayloadChange.mock.calls.map(([payload]) => payload)).toEqual(['A', 'B']);
  await userEvent.keyboard('{Escape}');
  await expect.element(el('second')).toHaveFocus();
});

function Controlled() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger>toggle</PopoverTrigger>
        <PopoverContent>controlled</PopoverContent>
      </Popover>
      <output>{String(open)}</output>
    </>
  );
}

function Several({ names }: { names: string[] }) {
  return (
    <Popover>
      {names.map((name) => (
        <PopoverTrigger key={name}>{name}</PopoverTrigger>
      ))}
      <PopoverContent>content</PopoverContent>
    </Popover>
  );
}

test('a closed popover belongs to one trigger, whichever goes', async () => {
  const { rerender } = await render(<Several names={['a', 'b', 'c']} />);
  const active = () => [...document.querySelectorAll('button[id]')].map((each) => each.textContent);
  expect(active()).toEqual(['a']);
  await rerender(<Several names={['b', 'c']} />);
  await expect.poll(active).toEqual(['b']);
  await rerender(<Several names={[]} />);
  await rerender(<Several names={['c']} />);
  await expect.poll(active).toEqual(['c']);
});

test('a closing that its owner refused explains no later one', async () => {
  const controller = createPopupController<PopupApi>();
  const show = (open: boolean) => (
    <>
      <Button>beside</Button>
      <Popover controller={controller} open={open}>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent>
          <Button>inside</Button>
        </PopoverContent>
      </Popover>
    </>
  );
  const { rerender } = await render(show(false));
  (el('open').element() as HTMLElement).focus();
  await rerender(show(true));
  await expect.element(el('inside')).toHaveFocus();
  const result = controller.open();
  (el('beside').element() as HTMLElement).focus();
  await press('inside');
  await new Promise((resolve) => setTimeout(resolve, OWNER_TIME));
  await rerender(show(false));
  expect(await result).toEqual({ reason: 'imperative', source: 'programmatic' });
  await expect.element(el('open')).toHaveFocus();
});

test('a canceled opening leaves the popup as it was; a controlled one obeys its owner', async () => {
  const onPayloadChange = vi.fn();
  await render(
    <Popover onOpenChange={(_open, details) => details.cancel()} onPayloadChange={onPayloadChange}>
      <PopoverTrigger payload="A">canceled</PopoverTrigger>
      <PopoverContent>never</PopoverContent>
    </Popover>,
  );
  await press('canceled');
  await expect.element(el('never')).not.toBeInTheDocument();

  await render(<Controlled />);
  await press('toggle');
  await expect.element(el('controlled')).toBeVisible();
  await press('toggle');
  await expect.element(el('controlled')).not.toBeInTheDocument();
  await expect.element(page.getByRole('status')).toHaveTextContent('false');
});

test('Tab visits an open popover right after its trigger, and goes on from there', async () => {
  await render(
    <>
      <Popover container={document.body}>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent initialFocus="none">
          <Button>inside</Button>
        </PopoverContent>
      </Popover>
      <Button>after</Button>
    </>,
  );
  await userEvent.keyboard('{Tab}{Enter}{Tab}');
  await expect.element(el('inside')).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(el('open')).toHaveFocus();
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(el('after')).toHaveFocus();
  await expect.element(el('inside')).not.toBeInTheDocument();
});

function Vanishing({ children }: { children?: ReactNode }) {
  const [there, setThere] = useState(true);
  return (
    <div>
      <Button>before</Button>
      <Popover>
        {children}
        {there && <PopoverTrigger>trigger</PopoverTrigger>}
        <PopoverContent>
          <button type="button" onClick={() => setThere(false)}>
            remove
          </button>
        </PopoverContent>
      </Popover>
      <Button>after</Button>
    </div>
  );
}

test.each([
  ['no other', undefined],
  ['another', <PopoverTrigger key="other">other</PopoverTrigger>],
])('focus finds a place when the trigger has gone, with %s trigger left', async (_left, other) => {
  await render(<Vanishing>{other}</Vanishing>);
  await press('trigger');
  await press('remove');
  await expect.element(el('trigger')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(el('after')).toHaveFocus();
});

test('a caret comes back to where it was', async () => {
  await render(
    <Popover>
      <PopoverTrigger render={<div contentEditable suppressContentEditableWarning />}>
        some text
      </PopoverTrigger>
      <PopoverContent>
        <Button>inside</Button>
      </PopoverContent>
    </Popover>,
  );
  const field = el('some text').element() as HTMLElement;
  field.focus();
  getSelection()?.setBaseAndExtent(field.firstChild!, 7, field.firstChild!, 2);
  await userEvent.keyboard('{Enter}');
  await expect.element(el('inside')).toHaveFocus();
  getSelection()?.removeAllRanges();
  await userEvent.keyboard('{Escape}');
  await expect.element(el('some text')).toHaveFocus();
  const { anchorOffset, focusOffset } = getSelection()!;
  expect([anchorOffset, focusOffset]).toEqual([7, 2]);
});

test.each([
  ['none', 'BODY'],
  ['#chosen', 'chosen'],
  ['#missing', 'open'],
])('finalFocus %s gives focus to %s', async (finalFocus, focused) => {
  await render(
    <>
      <Popover>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent finalFocus={finalFocus}>
          <Button>inside</Button>
        </PopoverContent>
      </Popover>
      <button type="button" id="chosen">
        chosen
      </button>
    </>,
  );
  await press('open');
  await expect.element(el('inside')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect
    .poll(() => {
      const active = document.activeElement;
      return active === document.body ? 'BODY' : active?.textContent;
    })
    .toBe(focused);
});

test('a frame in a modal dialog does not let Tab escape', async () => {
  await render(
    <Modal>
      <iframe title="frame" srcDoc="<button>in frame</button>" />
    </Modal>,
  );
  await press('open dialog');
  const frame = page.getByTitle('frame');
  await expect.element(frame).toHaveFocus();
  await expect
    .poll(() => (frame.element() as HTMLIFrameElement).contentDocument?.querySelector('button'))
    .toBeTruthy();
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(el('done')).toHaveFocus();
});

test('a form with the method "dialog" closes its dialog with the pressed value', async () => {
  const onOpenChange = vi.fn();
  await render(
    <Modal onOpenChange={onOpenChange}>
      <form method="dialog">
        <button type="submit" value="yes">
          agree
        </button>
      </form>
    </Modal>,
  );
  await press('open dialog');
  await press('agree');
  await expect.element(el('agree')).not.toBeInTheDocument();
  expect(onOpenChange).toHaveBeenLastCalledWith(
    false,
    expect.objectContaining({ reason: 'close-press', returnValue: 'yes' }),
  );
});

test('a popup leaves the page only when its animation has ended', async () => {
  const onOpenChangeComplete = vi.fn();
  await render(
    <>
      <style>{`
        .fade { transition: opacity 60s; }
        .fade[data-starting-style], .fade[data-ending-style] { opacity: 0; }
      `}</style>
      <Popover onOpenChangeComplete={onOpenChangeComplete}>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent className="fade">content</PopoverContent>
      </Popover>
    </>,
  );
  await press('open');
  const content = el('content').element();
  const endAnimation = async () => {
    await expect.poll(() => content.getAnimations()).toHaveLength(1);
    for (const animation of content.getAnimations()) animation.finish();
  };
  expect(onOpenChangeComplete).not.toHaveBeenCalled();
  await endAnimation();
  await expect.poll(() => onOpenChangeComplete.mock.calls).toEqual([[true]]);
  await press('open');
  expect(content.isConnected).toBe(true);
  expect(content).toHaveAttribute('data-ending-style');
  expect(content).toHaveAttribute('data-closed');

  // Opened again on its way out, it stays.
  await press('open');
  expect(el('content').element()).toBe(content);
  await expect
    .poll(() => content.matches('[data-open]:popover-open:not([data-ending-style])'))
    .toBe(true);
  await endAnimation();
  await press('open');
  await endAnimation();
  await expect.element(el('content')).not.toBeInTheDocument();
  expect(onOpenChangeComplete.mock.lastCall).toEqual([false]);
});

test('a popup that opens again on its way out comes before those that opened meanwhile', async () => {
  const names = ['first', 'second'] as const;
  const controllers = names.map(() => createPopupController<PopupApi>());
  await render(
    <>
      <style>{'.slow { transition: opacity 60s; } .slow[data-ending-style] { opacity: 0; }'}</style>
      {names.map((name, at) => (
        <Dialog key={name} modal={false} controller={controllers[at]}>
          <DialogContent className="slow" style={{ position: 'fixed', inset: 100 }}>
            {name}
          </DialogContent>
        </Dialog>
      ))}
    </>,
  );
  const onTop = () => document.elementFromPoint(300, 300)?.textContent;
  const [first, second] = controllers;
  first?.open();
  await expect.poll(onTop).toBe('first');
  first?.close();
  second?.open();
  await expect.poll(onTop).toBe('second');
  first?.open();
  await expect.poll(onTop).toBe('first');
});

test('a hover card opens by pointing, stays on the way into it, and closes behind the pointer', async () => {
  const onOpenChange = vi.fn();
  await render(
    <div style={{ padding: 200 }}>
      <HoverCard delay={30} closeDelay={0} onOpenChange={onOpenChange}>
        <HoverCardTrigger style={{ width: 100, height: 20 }}>point here</HoverCardTrigger>
        <HoverCardContent sideOffset={60} style={{ width: 100, height: 50 }}>
          card
        </HoverCardContent>
      </HoverCard>
    </div>,
  );
  await el('point here').hover();
  await expect.element(el('card')).toBeVisible();
  const { x, bottom } = el('point here').element().getBoundingClientRect();
  for (const y of [10, 30, 50]) await pointAt(x + 50, bottom + y);
  await el('card').hover();
  expect(onOpenChange).toHaveBeenCalledOnce();
  await pointAt(5, 5);
  await expect.element(el('card')).not.toBeInTheDocument();
});

test('a popover that was opened by pointing stays open once it is pressed', async () => {
  const onOpenChange = vi.fn();
  await render(
    <Popover openOnHover delay={0} onOpenChange={onOpenChange}>
      <PopoverTrigger style={{ margin: 100 }}>open</PopoverTrigger>
      <PopoverContent>content</PopoverContent>
    </Popover>,
  );
  await el('open').hover();
  await expect.element(el('content')).toBeVisible();
  await el('open').click();
  await pointAt(5, 5);
  await pointAt(6, 500);
  expect(onOpenChange.mock.calls).toMatchObject([[true, { reason: 'trigger-hover' }]]);
  await el('open').click();
  await expect.element(el('content')).not.toBeInTheDocument();
});

test('the result of an opening tells why the popup closed', async () => {
  const controller = createPopupController<PopupApi>();
  await render(
    <Dialog controller={controller}>
      <DialogContent>
        <DialogClose>close</DialogClose>
      </DialogContent>
    </Dialog>,
  );
  const first = controller.open();
  expect(controller.open()).toBe(first);
  await press('close');
  await expect(first).resolves.toEqual({ reason: 'close-press', source: 'mouse' });

  const abort = new AbortController();
  const second = controller.open({ signal: abort.signal });
  expect(controller.isOpen()).toBe(true);
  abort.abort();
  await expect(second).resolves.toEqual({ reason: 'imperative', source: 'programmatic' });
  expect(controller.isOpen()).toBe(false);
  await controller.open({ signal: abort.signal });
  expect(controller.isOpen()).toBe(false);
});

test('a popover that closes by itself leaves focus where the player types', async () => {
  const controller = createPopupController<PopupApi>();
  await render(
    <>
      <Button>before</Button>
      <input aria-label="name" />
      <Popover controller={controller} dismissible={false}>
        <PopoverContent initialFocus="none">content</PopoverContent>
      </Popover>
    </>,
  );
  const name = page.getByLabelText('name');
  (el('before').element() as HTMLElement).focus();
  controller.open();
  await expect.element(el('content')).toBeVisible();
  (name.element() as HTMLElement).focus();
  controller.close();
  expect(name).toHaveFocus();
});

test('a finger opens a popover without calling up the keyboard', async () => {
  await render(
    <Popover>
      <PopoverTrigger>open</PopoverTrigger>
      <PopoverContent data-testid="content">
        <input aria-label="name" />
      </PopoverContent>
    </Popover>,
  );
  const frame = window.frameElement!.getBoundingClientRect();
  const { x, y, width, height } = el('open').element().getBoundingClientRect();
  const scale = frame.width / window.innerWidth;
  const touch = {
    x: frame.x + (x + width / 2) * scale,
    y: frame.y + (y + height / 2) * scale,
  };
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [touch] });
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect.element(page.getByTestId('content')).toHaveFocus();
});

function Everything({ children }: { children?: ReactNode }) {
  return (
    <Modal defaultOpen>
      <Popover defaultOpen container={document.body}>
        <PopoverTrigger>more</PopoverTrigger>
        <PopoverContent>
          <Button>inner</Button>
          {children}
        </PopoverContent>
      </Popover>
    </Modal>
  );
}

test('open popups that are taken out of the page leave nothing behind', async () => {
  const first = await render(<Everything />, { wrapper: StrictMode });
  await expect.poll(() => document.querySelectorAll('[inert]').length).toBeGreaterThan(0);
  await first.unmount();

  const listenersLeft = watchListeners();
  const second = await render(<Everything />, { wrapper: StrictMode });
  await expect.element(el('inner')).toBeVisible();
  await expect.poll(() => document.querySelectorAll('[inert]').length).toBeGreaterThan(0);
  expect(activeLayers()).toHaveLength(2);
  await second.unmount();

  expect(activeLayers()).toEqual([]);
  expect(document.querySelectorAll('[inert], [popover], [data-slot]')).toHaveLength(0);
  expect(document.documentElement.getAttribute('style') ?? '').toBe('');
  await expect.poll(listenersLeft).toEqual([]);
});

function Tabs() {
  const [mode, setMode] = useState<'visible' | 'hidden'>('visible');
  return (
    <>
      <button type="button" onClick={() => setMode(mode === 'visible' ? 'hidden' : 'visible')}>
        switch
      </button>
      <Activity mode={mode}>
        <Dialog defaultOpen modal={false} dismissible={false} container={document.body}>
          <DialogContent style={{ inset: '300px', display: 'grid' }}>
            <Button>inside</Button>
          </DialogContent>
        </Dialog>
      </Activity>
    </>
  );
}

test('a popup hides along with the tree that it belongs to, and comes back with it', async () => {
  await render(<Tabs />);
  const inside = el('inside');
  await expect.element(inside).toBeVisible();
  await press('switch');
  await expect.element(inside).not.toBeVisible();
  expect(activeLayers()).toEqual([]);
  await press('switch');
  await expect.element(inside).toBeVisible();
  expect(inside.element().parentElement?.style.display).toBe('grid');
  expect(activeLayers()).toHaveLength(1);
});

test('a popup that opens and closes at once is not left in the page', async () => {
  const controller = createPopupController<{ open(): void; close(): void }>();
  await render(
    <Popover controller={controller}>
      <PopoverContent inline keepMounted>
        inline
      </PopoverContent>
    </Popover>,
  );
  controller.open();
  expect(el('inline').element().checkVisibility()).toBe(true);
  controller.close();
  await expect.element(el('inline')).not.toBeVisible();
});
