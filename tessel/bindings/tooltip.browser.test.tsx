import { Activity, type ReactNode } from 'react';
import type { TooltipOptions } from 'tessel/core/components/tooltip/tooltip';
import { activeLayers } from 'tessel/core/foundation/platform/layers';
import { createPopupController } from 'tessel/core/foundation/popups/popup-attributes';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createMouse } from '../../tests/support/mouse';
import { createFinger } from '../../tests/support/touch';
import { Dialog, DialogContent } from './dialog';
import { Tooltip, TooltipArrow, TooltipContent, TooltipTrigger } from './tooltip';

const trigger = (name: string) => page.getByText(name, { exact: true });
const tip = (name: string) =>
  page.getByRole('tooltip', { includeHidden: true }).filter({ hasText: `about ${name}` });
const isOpen = (name: string) => tip(name).element().matches(':popover-open');
const leave = () =>
  userEvent.hover(document.documentElement, { position: { x: 2, y: 500 }, force: true });

function Hint({
  name,
  children,
  ...options
}: TooltipOptions & { name: string; children?: ReactNode }) {
  return (
    <Tooltip {...options}>
      <TooltipTrigger style={{ margin: 60 }}>{children ?? name}</TooltipTrigger>
      <TooltipContent>{`about ${name}`}</TooltipContent>
    </Tooltip>
  );
}

const now = performance.now.bind(performance);
let skipped = 0;

beforeEach(async () => {
  await leave();
  // The last tooltip of an earlier test would still keep the next ones from waiting.
  skipped += 1000;
  vi.spyOn(performance, 'now').mockImplementation(() => now() + skipped);
});

afterEach(() => {
  vi.restoreAllMocks();
});

test('resting on a trigger opens its tooltip, and the next one opens at once', async () => {
  let entered = 0;
  let opened = 0;
  const first = vi.fn(() => {
    opened ||= now();
  });
  const second = vi.fn();
  await render(
    <>
      <Hint name="one" delay={60} onOpenChange={first} />
      <Hint name="two" delay={60_000} onOpenChange={second} />
    </>,
  );
  trigger('one')
    .element()
    .addEventListener('pointerenter', () => {
      entered = now();
    });
  await trigger('one').hover();
  await expect.poll(() => isOpen('one')).toBe(true);
  expect(opened - entered).toBeGreaterThan(55);
  expect(tip('one').element()).not.toHaveAttribute('data-instant');

  await trigger('two').hover();
  await expect.poll(() => isOpen('two')).toBe(true);
  await expect.element(tip('two')).toHaveAttribute('data-instant');
  expect(isOpen('one')).toBe(false);
  expect(first.mock.calls).toMatchObject([
    [true, { reason: 'trigger-hover', source: 'mouse' }],
    [false, { reason: 'trigger-hover', source: 'mouse' }],
  ]);

  await leave();
  await expect.poll(() => isOpen('two')).toBe(false);
  await trigger('one').hover();
  expect(isOpen('one')).toBe(true);
});

test('a tooltip closes behind a pointer that leaves the window right beside its trigger', async () => {
  const mouse = createMouse();
  await render(
    <Tooltip delay={0}>
      <TooltipTrigger style={{ position: 'fixed', top: 0, left: 300 }}>edge</TooltipTrigger>
      <TooltipContent>about edge</TooltipContent>
    </Tooltip>,
  );
  await mouse.moveTo({ x: 310, y: 10 });
  await expect.poll(() => isOpen('edge')).toBe(true);
  await mouse.moveTo({ x: 310, y: -2 });
  await expect.poll(() => isOpen('edge')).toBe(false);
});

test.each([
  ['was open', 0],
  ['was about to open', 500],
])('a tooltip that %s when its screen was hidden does not come back with it', async (_, delay) => {
  const screen = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Hint name="row" delay={delay} />
    </Activity>
  );
  const { rerender } = await render(screen('visible'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.hover(trigger('row'));
  await expect.poll(() => isOpen('row')).toBe(delay === 0);
  await rerender(screen('hidden'));
  vi.advanceTimersByTime(delay);
  vi.useRealTimers();
  await leave();
  await rerender(screen('visible'));
  await expect.element(trigger('row')).toBeVisible();
  expect(isOpen('row')).toBe(false);
});

test('the keyboard opens a tooltip without delay, and Escape closes it before the dialog', async () => {
  await render(
    <Dialog defaultOpen>
      <DialogContent>
        <Hint name="field" />
        <Hint name="other" />
      </DialogContent>
    </Dialog>,
  );
  await expect.element(trigger('field')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => isOpen('other')).toBe(true);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.poll(() => [isOpen('field'), isOpen('other')]).toEqual([true, false]);
  await userEvent.keyboard('{Escape}');
  expect(isOpen('field')).toBe(false);
  await expect.element(trigger('field')).toHaveFocus();
  expect(activeLayers()).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger('field')).not.toBeInTheDocument();
});

test('a tooltip names a trigger that has no name, and describes any other', async () => {
  await render(
    <>
      <Hint name="icon">
        <svg role="img" aria-hidden="true" width={10} height={10}>
          <title>hidden</title>
        </svg>
      </Hint>
      <Hint name="text" />
      <Hint name="forced" type="label" />
    </>,
  );
  const [icon, text, forced] = page.getByRole('button').all();
  await expect.element(icon!).toHaveAccessibleName('about icon');
  await expect.element(icon!).not.toHaveAttribute('aria-describedby');
  await expect.element(text!).toHaveAccessibleName('text');
  await expect.element(text!).toHaveAccessibleDescription('about text');
  await expect.element(forced!).toHaveAccessibleName('about forced');
});

test('only what is to be spoken labels the content', async () => {
  await render(
    <Tooltip defaultOpen>
      <TooltipTrigger>trigger</TooltipTrigger>
      <TooltipContent data-testid="content">
        Save <span aria-hidden="true">Ctrl+S</span>
        <TooltipArrow style={{ width: 8, height: 8 }} />
      </TooltipContent>
    </Tooltip>,
  );
  await expect.element(page.getByTestId('content')).toHaveAttribute('aria-label', 'Save');
  await expect.element(page.getByTestId('content')).toHaveAttribute('data-side', 'bottom');
  expect(document.querySelector('[data-slot=tooltip-arrow]')).toHaveAttribute(
    'data-side',
    'bottom',
  );
});

test('a press closes the tooltip until the pointer comes back', async () => {
  const onOpenChange = vi.fn();
  await render(<Hint name="press" delay={0} onOpenChange={onOpenChange} />);
  await trigger('press').hover();
  await expect.poll(() => isOpen('press')).toBe(true);
  await trigger('press').click();
  expect(isOpen('press')).toBe(false);
  await trigger('press').click({ position: { x: 3, y: 3 } });
  expect(onOpenChange).toHaveBeenCalledTimes(2);
  await leave();
  await trigger('press').hover();
  await expect.poll(() => isOpen('press')).toBe(true);
});

test('a tap does not keep the mouse from its tooltip', async () => {
  await render(<Hint name="tap" delay={0} />);
  await createFinger().tap(trigger('tap').element());
  await trigger('tap').hover();
  await expect.poll(() => isOpen('tap')).toBe(true);
});

test('a toggling tooltip opens by press, and is spoken', async () => {
  await render(<Hint name="toggle" toggleable delay={60_000} />);
  await trigger('toggle').click();
  await expect.poll(() => isOpen('toggle')).toBe(true);
  const region = () => document.querySelector('[data-tessel-announcer]')?.textContent;
  await expect.poll(region).toBe('about toggle');
  await leave();
  expect(isOpen('toggle')).toBe(true);
  await trigger('toggle').click();
  await expect.poll(() => isOpen('toggle')).toBe(false);
});

test('a disabled tooltip opens neither by pointing nor by focus', async () => {
  const onOpenChange = vi.fn();
  await render(<Hint name="off" disabled delay={0} onOpenChange={onOpenChange} />);
  await trigger('off').hover();
  await userEvent.keyboard('{Tab}');
  await expect.element(trigger('off')).toHaveFocus();
  expect(onOpenChange).not.toHaveBeenCalled();
});

test('a trigger joins the tooltip that has its controller as soon as that is there', async () => {
  const controller = createPopupController<{ open(): void; isOpen(): boolean }>();
  const page1 = (
    <TooltipTrigger key="trigger" controller={controller}>
      detached
    </TooltipTrigger>
  );
  const { rerender } = await render(<div>{page1}</div>);
  expect(controller.isOpen()).toBeUndefined();
  expect(trigger('detached').element()).not.toHaveAttribute('data-slot');
  await rerender(
    <div>
      {page1}
      <Tooltip controller={controller}>
        <TooltipContent>about detached</TooltipContent>
      </Tooltip>
    </div>,
  );
  await expect.element(trigger('detached')).toHaveAttribute('data-slot', 'tooltip-trigger');
  await expect.element(trigger('detached')).toHaveAccessibleDescription('about detached');
  controller.open();
  expect(controller.isOpen()).toBe(true);
  await expect.element(tip('detached')).toBeVisible();
});
