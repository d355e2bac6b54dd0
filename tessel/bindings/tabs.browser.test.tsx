import { type ComponentProps, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tabs, TabsIndicator, TabsList, TabsPanel, TabsTab, TabsTabIcon } from './tabs';

const NAMES = ['Damage', 'Healing', 'Deaths'];

type Props = ComponentProps<typeof Tabs> & { names?: string[]; disabled?: string };

function Fight({ names = NAMES, disabled, children, ...props }: Props) {
  return (
    <Tabs {...props}>
      <TabsList aria-label="Fight" style={{ position: 'relative' }}>
        {names.map((name) => (
          <TabsTab key={name} value={name} disabled={name === disabled}>
            {name}
          </TabsTab>
        ))}
        <TabsIndicator data-testid="indicator" />
      </TabsList>
      {names.map((name) => (
        <TabsPanel key={name} value={name}>
          {name} figures
        </TabsPanel>
      ))}
    </Tabs>
  );
}

const tab = (name: string) => page.getByRole('tab', { name });
const panel = page.getByRole('tabpanel');
const selected = () =>
  [...document.querySelectorAll('[role=tab][aria-selected=true]')].map((el) => el.textContent);
const focused = () => document.activeElement?.textContent;

test('tabs and panels name each other, and only the first enabled one shows', async () => {
  const onValueChange = vi.fn();
  await render(<Fight disabled="Damage" onValueChange={onValueChange} />);
  await expect.element(panel).toHaveTextContent('Healing figures');
  await expect.element(page.getByRole('tabpanel', { name: 'Healing' })).toBeVisible();
  await expect
    .element(tab('Healing'))
    .toHaveAttribute('aria-controls', panel.element().getAttribute('id')!);
  await expect.element(tab('Deaths')).not.toHaveAttribute('aria-controls');
  await expect.element(tab('Damage')).toHaveAttribute('aria-disabled', 'true');
  expect(onValueChange).not.toHaveBeenCalled();
});

test('the keys of automatic tabs', async () => {
  const onValueChange = vi.fn();
  await render(<Fight disabled="Healing" onValueChange={onValueChange} />);
  await userEvent.tab();
  expect(focused()).toBe('Damage');
  await userEvent.keyboard('{ArrowRight}');
  // A disabled tab takes focus, but is never selected.
  expect([focused(), selected()]).toEqual(['Healing', ['Damage']]);
  await userEvent.keyboard('{ArrowRight}');
  expect([focused(), selected()]).toEqual(['Deaths', ['Deaths']]);
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(focused()).toBe('Deaths');
  await userEvent.keyboard('{ArrowRight}');
  expect(selected()).toEqual(['Damage']);
  await userEvent.keyboard('{End}');
  expect(selected()).toEqual(['Deaths']);
  await userEvent.tab();
  expect(document.activeElement).toBe(panel.element());
  expect(onValueChange.mock.calls.map(([, { reason, source }]) => [reason, source])).toEqual(
    Array(3).fill(['list-navigation', 'keyboard']),
  );
});

test('Tab only stops at the panel that shows', async () => {
  await render(
    <>
      <Fight hiddenUntilFound />
      <button type="button">after</button>
    </>,
  );
  await userEvent.keyboard('{Tab}{ArrowRight}{Tab}');
  expect(focused()).toBe('Healing figures');
  await userEvent.tab();
  expect(focused()).toBe('after');
});

test('the keys of manual tabs', async () => {
  const onValueChange = vi.fn();
  await render(<Fight activation="manual" loop={false} onValueChange={onValueChange} />);
  await userEvent.tab();
  await userEvent.keyboard('{ArrowLeft}');
  expect(focused()).toBe('Damage');
  await userEvent.keyboard('{ArrowRight}');
  expect([focused(), selected()]).toEqual(['Healing', ['Damage']]);
  await userEvent.keyboard('{Enter}');
  expect(selected()).toEqual(['Healing']);
  expect(onValueChange.mock.calls).toMatchObject([['Healing', { reason: 'item-press' }]]);
});

test('right-to-left tabs move the other way', async () => {
  await render(
    <div dir="rtl">
      <Fight />
    </div>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{ArrowLeft}');
  expect(selected()).toEqual(['Healing']);
  await expect
    .element(page.getByRole('tablist'))
    .toHaveAttribute('data-activation-direction', 'left');
});

function Controlled({ refuse = false }) {
  const [value, setValue] = useState<string | null>('Damage');
  return <Fight value={value} onValueChange={(next) => !refuse && setValue(next)} />;
}

test('controlled tabs obey their owner', async () => {
  const { rerender } = await render(<Controlled />);
  await userEvent.click(tab('Deaths'));
  await expect.element(panel).toHaveTextContent('Deaths figures');
  await expect.element(tab('Deaths')).toHaveAttribute('tabindex', '0');
  await rerender(<Controlled refuse />);
  await userEvent.click(tab('Healing'));
  expect(selected()).toEqual(['Deaths']);
});

test('a default whose tab comes late takes over, and a removed tab hands on', async () => {
  const onValueChange = vi.fn();
  const show = (names: string[]) => (
    <Fight defaultValue="Deaths" names={names} onValueChange={onValueChange} />
  );
  const { rerender } = await render(show(['Damage', 'Healing']));
  await expect.poll(selected).toEqual(['Damage']);
  await rerender(show(NAMES));
  await expect.poll(selected).toEqual(['Deaths']);
  expect(onValueChange).not.toHaveBeenCalled();
  await rerender(show(['Damage', 'Healing']));
  await expect.poll(selected).toEqual(['Damage']);
  expect(onValueChange.mock.calls).toMatchObject([['Damage', { reason: 'item-removed' }]]);
});

test('the indicator follows the selected tab', async () => {
  await render(<Fight />);
  const indicator = page.getByTestId('indicator').element() as HTMLElement;
  const left = () => Number.parseFloat(indicator.style.getPropertyValue('--active-tab-left'));
  const place = (name: string) => {
    const list = page.getByRole('tablist').element().getBoundingClientRect();
    return tab(name).element().getBoundingClientRect().left - list.left;
  };
  await expect.poll(left).toBeCloseTo(place('Damage'), 1);
  await userEvent.click(tab('Deaths'));
  await expect.poll(left).toBeCloseTo(place('Deaths'), 1);
  expect(indicator.dataset.activationDirection).toBe('right');
});

test('a selected tab scrolls into view', async () => {
  await render(
    <Tabs>
      <TabsList style={{ width: 100, overflow: 'auto', display: 'flex' }}>
        {NAMES.map((name) => (
          <TabsTab key={name} value={name} style={{ flex: '0 0 80px' }}>
            {name}
          </TabsTab>
        ))}
      </TabsList>
    </Tabs>,
  );
  const list = page.getByRole('tablist').element();
  await userEvent.tab();
  await userEvent.keyboard('{End}');
  expect(list.scrollLeft).toBe(140);
});

test('the page search opens a hidden panel', async () => {
  const onValueChange = vi.fn();
  await render(<Fight hiddenUntilFound onValueChange={onValueChange} />);
  const hidden = [...document.querySelectorAll<HTMLElement>('[hidden="until-found"]')];
  expect(hidden.map((el) => el.textContent)).toEqual(['Healing figures', 'Deaths figures']);
  hidden[1]!.dispatchEvent(new Event('beforematch', { bubbles: true }));
  await expect.element(tab('Deaths')).toHaveAttribute('aria-selected', 'true');
  expect(onValueChange.mock.calls).toMatchObject([['Deaths', { reason: 'find-in-page' }]]);
  await expect
    .poll(() => document.querySelectorAll('[hidden="until-found"]').length, { timeout: 2000 })
    .toBe(2);
});

test('a panel leaves with its animation, and comes back from it', async () => {
  await render(
    <>
      <style>
        {'[role=tabpanel] { transition: opacity 60s } [data-ending-style] { opacity: 0 }'}
      </style>
      <Fight />
    </>,
  );
  await userEvent.click(tab('Healing'));
  const leaving = document.querySelector('[data-ending-style]');
  expect(leaving?.textContent).toBe('Damage figures');
  await userEvent.click(tab('Damage'));
  expect(leaving?.isConnected && !leaving.hasAttribute('data-ending-style')).toBe(true);
  for (const animation of document.getAnimations()) animation.finish();
  await expect
    .poll(() => document.querySelectorAll('[role=tabpanel]').length, { timeout: 2000 })
    .toBe(1);
  expect(leaving?.isConnected).toBe(true);
});

test('tabs that are links are followed, and icons mark their tab', async () => {
  await render(
    <Tabs activation="automatic">
      <TabsList>
        <TabsTab value="a" render={<a href="#a">A</a>} />
        <TabsTab value="b" render={<a href="#b" />}>
          <TabsTabIcon>*</TabsTabIcon>B
        </TabsTab>
      </TabsList>
    </Tabs>,
  );
  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}');
  expect([selected(), window.location.hash]).toEqual([['*B'], '#b']);
  window.location.hash = '';
  await userEvent.keyboard(' ');
  expect(window.location.hash).toBe('#b');
  expect(document.querySelectorAll('[role=tab][data-has-icon]').length).toBe(1);
  window.location.hash = '';
});
