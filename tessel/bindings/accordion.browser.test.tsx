import type { ComponentProps } from 'react';
import type { ChangeDetails } from 'tessel/core/foundation/kernel/types';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import {
  Accordion,
  AccordionHeader,
  AccordionItem,
  AccordionPanel,
  AccordionTrigger,
} from './accordion';

const NAMES = ['Access', 'Folder', 'Network'];

const STYLE = `
  [data-slot=accordion-panel] {
    height: var(--accordion-panel-height); overflow: hidden; transition: height 150ms;
  }
  [data-starting-style], [data-ending-style] { height: 0 !important }
`;

type Props = ComponentProps<typeof Accordion> & {
  names?: string[];
  item?: ComponentProps<typeof AccordionItem>;
  trigger?: ComponentProps<typeof AccordionTrigger>;
};

function Help({ names = NAMES, item, trigger, ...props }: Props) {
  return (
    <Accordion {...props}>
      <style>{STYLE}</style>
      {names.map((name) => (
        <AccordionItem key={name} value={name} {...item}>
          <AccordionHeader>
            <AccordionTrigger {...trigger}>{name}</AccordionTrigger>
          </AccordionHeader>
          <AccordionPanel>
            <div style={{ height: 60 }}>
              {name} help <button type="button">Try {name}</button>
            </div>
          </AccordionPanel>
        </AccordionItem>
      ))}
    </Accordion>
  );
}

const trigger = (name: string) => page.getByRole('button', { name, exact: true });
const panel = (name: string) => page.getByRole('region', { name, exact: true });
const open = () =>
  [...document.querySelectorAll('[aria-expanded=true]')].map((el) => el.textContent);

test('an item opens and shuts with its size, and another one takes its place', async () => {
  const onOpenChangeComplete = vi.fn();
  const onValueChange = vi.fn();
  await render(<Help item={{ onOpenChangeComplete }} onValueChange={onValueChange} />);
  await userEvent.click(trigger('Access'));
  const size = () =>
    (panel('Access').element() as HTMLElement).style.getPropertyValue('--accordion-panel-height');
  expect(size()).toBe('60px');
  await expect.poll(() => onOpenChangeComplete.mock.calls).toEqual([[true]]);
  expect(size()).toBe('auto');
  await expect
    .element(trigger('Access'))
    .toHaveAttribute('aria-controls', panel('Access').element().getAttribute('id')!);
  await userEvent.click(trigger('Folder'));
  expect(open()).toEqual(['Folder']);
  await expect.element(panel('Access')).not.toBeInTheDocument();
  await expect.element(panel('Folder')).toBeVisible();
  expect(onValueChange.mock.calls).toMatchObject([
    [['Access'], { reason: 'trigger-press', source: 'mouse' }],
    [['Folder'], { reason: 'trigger-press' }],
  ]);
});

test('a panel that was kept opens to its whole size, with boxes that take theirs from it', async () => {
  await render(
    <Accordion keepMounted>
      <style>{STYLE}</style>
      <AccordionItem value="help">
        <AccordionHeader>
          <AccordionTrigger>Help</AccordionTrigger>
        </AccordionHeader>
        <AccordionPanel>
          <div
            style={{
              boxSizing: 'border-box',
              height: 'var(--accordion-panel-height)',
              paddingBottom: 10,
            }}
          >
            <div style={{ height: 60 }} />
          </div>
        </AccordionPanel>
      </AccordionItem>
    </Accordion>,
  );
  await userEvent.click(trigger('Help'));
  const { style } = panel('Help').element() as HTMLElement;
  expect(style.getPropertyValue('--accordion-panel-height')).toBe('70px');
});

test('what is open from the start shows at once', async () => {
  const onOpenChangeComplete = vi.fn();
  await render(<Help defaultValue={['Folder']} item={{ onOpenChangeComplete }} />);
  expect(panel('Folder').element().getBoundingClientRect().height).toBe(60);
  expect(onOpenChangeComplete).not.toHaveBeenCalled();
});

test('the only open item can be locked, and any item can refuse', async () => {
  const refuse = (isOpen: boolean, details: ChangeDetails) => {
    if (isOpen) details.cancel();
  };
  const { rerender } = await render(<Help defaultValue={['Access']} collapsible={false} />);
  await expect.element(trigger('Access')).toHaveAttribute('aria-disabled', 'true');
  await userEvent.click(trigger('Access'), { force: true });
  expect(open()).toEqual(['Access']);
  await rerender(<Help collapsible={false} item={{ onOpenChange: refuse }} />);
  await userEvent.click(trigger('Folder'));
  expect(open()).toEqual(['Access']);
});

test('focus in a closing panel goes to its trigger', async () => {
  const { rerender } = await render(<Help value={['Access', 'Folder']} multiple />);
  (trigger('Try Access').element() as HTMLElement).focus();
  await rerender(<Help value={['Folder']} multiple />);
  await expect.element(panel('Access')).not.toBeInTheDocument();
  expect(document.activeElement).toBe(trigger('Access').element());
});

test('the page search opens a closed panel at once', async () => {
  const onValueChange = vi.fn();
  await render(<Help hiddenUntilFound onValueChange={onValueChange} />);
  const closed = document.querySelectorAll('[hidden="until-found"]');
  expect(closed.length).toBe(3);
  closed[1]!.dispatchEvent(new Event('beforematch', { bubbles: true }));
  await expect.element(panel('Folder')).toBeVisible();
  expect(panel('Folder').element().getBoundingClientRect().height).toBe(60);
  expect(onValueChange.mock.calls).toMatchObject([[['Folder'], { reason: 'find-in-page' }]]);
});

test('a trigger that is no button works like one, and items know their place', async () => {
  const props = { trigger: { render: <div /> } };
  const { rerender } = await render(<Help {...props} />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect(open()).toEqual(['Access']);
  const places = () =>
    [...document.querySelectorAll('[data-index]')].map((el) => el.getAttribute('data-index'));
  await expect.poll(places).toEqual(['0', '1', '2']);
  await rerender(<Help {...props} names={NAMES.toReversed()} />);
  await expect.poll(places).toEqual(['0', '1', '2']);
});
