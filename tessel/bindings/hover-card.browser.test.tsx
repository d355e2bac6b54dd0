import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '@/renderer/src/ui/raised/hover-card';

const el = (text: string) => page.getByText(text, { exact: true });

beforeEach(async () => {
  await userEvent.unhover(document.documentElement);
});

function Item({ children, ...options }: { children: ReactNode } & Parameters<typeof HoverCard>[0]) {
  return (
    <div style={{ padding: 100 }}>
      <HoverCard delay={20} closeDelay={0} {...options}>
        <HoverCardTrigger href="#bow">Bow</HoverCardTrigger>
        <HoverCardContent>{children}</HoverCardContent>
      </HoverCard>
      <a href="#next">next</a>
    </div>
  );
}

test('Tab visits what a card holds, and goes on after its trigger', async () => {
  const onOpenChange = vi.fn();
  await render(
    <Item onOpenChange={onOpenChange}>
      <a href="#smith">Made by a smith</a>
    </Item>,
  );
  await userEvent.keyboard('{Tab}');
  await expect.element(el('Made by a smith')).toBeVisible();
  await expect.element(el('Bow')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(el('Made by a smith')).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(el('next')).toHaveFocus();
  await expect.element(el('Made by a smith')).not.toBeInTheDocument();
  expect(onOpenChange.mock.calls).toMatchObject([
    [true, { reason: 'trigger-focus', source: 'keyboard' }],
    [false, { reason: 'focus-out' }],
  ]);
});

test('Tab passes a card that holds nothing to use', async () => {
  await render(<Item>Made by a smith</Item>);
  await userEvent.keyboard('{Tab}');
  await expect.element(el('Made by a smith')).toBeVisible();
  await userEvent.keyboard('{Tab}');
  await expect.element(el('next')).toHaveFocus();
  await expect.element(el('Made by a smith')).not.toBeInTheDocument();
});

test('a press follows the link and leaves the card alone', async () => {
  await render(<Item>Made by a smith</Item>);
  await el('Bow').hover();
  await expect.element(el('Made by a smith')).toBeVisible();
  await el('Bow').click();
  expect(window.location.hash).toBe('#bow');
  await expect.element(el('Made by a smith')).toBeVisible();
});

test('a link without a card is a link', async () => {
  await render(<HoverCardTrigger href="#bow">Bow</HoverCardTrigger>);
  await expect.element(page.getByRole('link', { name: 'Bow' })).not.toHaveAttribute('data-slot');
});
