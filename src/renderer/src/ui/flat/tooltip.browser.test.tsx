import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tip, TooltipProvider } from './tooltip';
import '../ui.css';

const trigger = page.getByRole('button');
const isOpen = () => document.querySelector('[role=tooltip]')?.matches(':popover-open');
const leave = () =>
  userEvent.hover(document.documentElement, { position: { x: 2, y: 500 }, force: true });

test.each([undefined, null, ''])(
  'a tip without content (%j) is its trigger alone',
  async (content) => {
    const { container } = await render(
      <Tip content={content}>
        <button type="button">Send</button>
      </Tip>,
    );
    expect(container.innerHTML).toBe('<button type="button">Send</button>');
  },
);

test('a tip describes its trigger, and opens above it', async () => {
  await render(
    <TooltipProvider delay={0}>
      <Tip content={'Two\nlines'}>
        <button type="button" className="mine" style={{ margin: 100 }}>
          Send
        </button>
      </Tip>
    </TooltipProvider>,
  );
  await expect.element(trigger).toHaveClass('mine');
  await expect.element(trigger).toHaveAttribute('aria-description', 'Two\nlines');
  // It is placed by its size, and must not cover what is pressed just then.
  let opening = '';
  const open = ({ target }: Event) => {
    opening = (target as Element).textContent;
  };
  document.addEventListener('beforetoggle', open, { capture: true, once: true });
  await trigger.hover();
  await expect.poll(isOpen).toBe(true);
  expect(opening).toBe('Two\nlines');
  const panel = document.querySelector('[role=tooltip]')!;
  expect(panel.parentElement).toBe(document.body);
  await expect.poll(() => panel.getAttribute('data-side')).toBe('top');
  await leave();
  await expect.poll(isOpen).toBe(false);
});

test('a held tip stays open, and goes once it is let go', async () => {
  const tip = (held: boolean) => (
    <TooltipProvider delay={0}>
      <Tip content={0} held={held}>
        <button type="button">Delete</button>
      </Tip>
    </TooltipProvider>
  );
  const { rerender } = await render(tip(false));
  await trigger.hover();
  await expect.poll(isOpen).toBe(true);
  await rerender(tip(true));
  await trigger.click();
  await leave();
  expect(isOpen()).toBe(true);
  await rerender(tip(false));
  await expect.poll(isOpen).toBe(false);
  await trigger.hover();
  await expect.poll(isOpen).toBe(true);
});

test('what a tip covers can still be pressed', async () => {
  const press = vi.fn();
  await render(
    <TooltipProvider delay={0}>
      <div style={{ display: 'grid', width: 80 }}>
        <Tip content="Notifications" side="bottom">
          <button type="button">Bell</button>
        </Tip>
        <button type="button" style={{ height: 40 }} onClick={press}>
          Home
        </button>
      </div>
    </TooltipProvider>,
  );
  await page.getByRole('button', { name: 'Bell' }).hover();
  await expect.poll(isOpen).toBe(true);
  await page.getByRole('button', { name: 'Home' }).click();
  expect(press).toHaveBeenCalled();
});
