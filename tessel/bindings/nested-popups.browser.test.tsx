import { type ReactNode, StrictMode, useState } from 'react';
import { activeLayers } from 'tessel/core/foundation/platform/layers';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Combobox, ComboboxInput } from './combobox';
import { Dialog, DialogClose, DialogContent, DialogTitle, DialogTrigger } from './dialog';
import { HoverCard, HoverCardContent, HoverCardTrigger } from './hover-card';
import { Popover, PopoverContent, PopoverTrigger } from './popover';
import { Select, SelectTrigger, SelectValue } from './select';
import { Tooltip, TooltipContent, TooltipTrigger } from './tooltip';

const el = (text: string) => page.getByText(text, { exact: true });
const press = (text: string) => el(text).click({ force: true });
const focused = () => {
  const active = document.activeElement;
  return active?.getAttribute('aria-label') ?? active?.textContent;
};

/** A real press on a spot of the page, whatever is there. */
const pressAt = (x: number, y: number, button: 'left' | 'right' = 'left') =>
  userEvent.click(document.documentElement, { position: { x, y }, force: true, button });

const pointAt = (x: number, y: number) =>
  userEvent.hover(document.documentElement, { position: { x, y }, force: true });

beforeEach(async () => {
  document.body.style.margin = '0';
  await userEvent.unhover(document.documentElement);
});

function Button({ children }: { children: string }) {
  return <button type="button">{children}</button>;
}

/** Where popups are rendered: in place unless given. */
let container: Element | undefined;

function Window({ children, ...options }: Parameters<typeof Dialog>[0]) {
  return (
    <Dialog container={container} {...options}>
      <DialogTrigger>open dialog</DialogTrigger>
      <DialogContent style={{ position: 'fixed', inset: 200, background: 'white' }}>
        <DialogTitle>Title</DialogTitle>
        {children}
      </DialogContent>
    </Dialog>
  );
}

function Pop({ name, children }: { name: string; children: ReactNode }) {
  return (
    <Popover container={container}>
      <PopoverTrigger>{name}</PopoverTrigger>
      <PopoverContent>{children}</PopoverContent>
    </Popover>
  );
}

function List({ items = ['red', 'green'] }: { items?: string[] }) {
  return (
    <Select items={items} container={container}>
      <SelectTrigger aria-label="list">
        <SelectValue placeholder="colour" />
      </SelectTrigger>
    </Select>
  );
}

function Nested() {
  return (
    <div style={{ padding: 200 }}>
      <Pop name="one">
        <p>first</p>
        <Pop name="two">
          <p>second</p>
          <Pop name="three">
            <Button>last</Button>
          </Pop>
        </Pop>
      </Pop>
    </div>
  );
}

function Question({ inside }: { inside: boolean }) {
  const [asking, setAsking] = useState(false);
  const question = (
    <Dialog open={asking} onOpenChange={setAsking} container={container}>
      <DialogContent>
        <DialogTitle>sure?</DialogTitle>
        <DialogClose>yes</DialogClose>
      </DialogContent>
    </Dialog>
  );
  return (
    <>
      <Pop name="menu">
        <button type="button" onClick={() => setAsking(true)}>
          delete
        </button>
        {inside && question}
      </Pop>
      {!inside && question}
    </>
  );
}

/** Two steps of one task, of which the owner shows one at a time. */
function Steps() {
  const [step, setStep] = useState('');
  return (
    <>
      <button type="button" onClick={() => setStep('first')}>
        begin
      </button>
      {['second', 'first'].map((name) => (
        <Dialog
          key={name}
          container={container}
          open={step === name}
          onOpenChange={(open) => setStep(open ? name : '')}
        >
          <DialogContent>
            <button type="button" onClick={() => setStep(name === 'first' ? 'second' : 'first')}>
              leave {name}
            </button>
          </DialogContent>
        </Dialog>
      ))}
    </>
  );
}

const stops = {
  list: () => <List />,
  popover: () => (
    <Pop name="more">
      <Button>inner</Button>
    </Pop>
  ),
  radios: () => (
    <Pop name="more">
      <input type="radio" name="size" aria-label="small" />
      <input type="radio" name="size" aria-label="large" />
    </Pop>
  ),
  combobox: () => (
    <Combobox items={['red', 'green']} container={container}>
      <ComboboxInput aria-label="list" />
    </Combobox>
  ),
};

// The kit shows popups where they are declared; the app's own look puts all of them into the body.
describe.each(['in place', 'in the body'])('popups that are rendered %s', (place) => {
  beforeEach(() => {
    container = place === 'in the body' ? document.body : undefined;
  });

  test('Escape closes them one by one, and focus goes back the same way', async () => {
    await render(<Nested />, { wrapper: StrictMode });
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.element(el('two')).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(el('three')).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(el('last')).toHaveFocus();
    for (const [open, trigger] of [
      [2, 'three'],
      [1, 'two'],
      [0, 'one'],
    ] as const) {
      await userEvent.keyboard('{Escape}');
      await expect.element(el(trigger)).toHaveFocus();
      expect(activeLayers()).toHaveLength(open);
    }
  });

  test('a press closes those that it lies outside of', async () => {
    await render(<Nested />);
    for (const name of ['one', 'two', 'three']) await press(name);
    await expect.element(el('last')).toBeVisible();
    await press('second');
    await expect.element(el('last')).not.toBeInTheDocument();
    expect(activeLayers()).toHaveLength(2);
    await pressAt(2, 2);
    await expect.element(el('first')).not.toBeInTheDocument();
    expect(activeLayers()).toEqual([]);
    await expect.element(el('one')).toHaveFocus();
  });

  test('those opened from a modal dialog stay usable', async () => {
    const onClick = vi.fn();
    await render(
      <Window>
        <Popover container={container}>
          <PopoverTrigger>more</PopoverTrigger>
          {/* In the page already when the dialog makes it inert. */}
          <PopoverContent keepMounted>
            <button type="button" onClick={onClick}>
              choose
            </button>
          </PopoverContent>
        </Popover>
      </Window>,
    );
    await press('open dialog');
    await expect.poll(() => el('open dialog').element().closest('[inert]')).not.toBeNull();
    await press('more');
    await el('choose').click();
    expect(onClick).toHaveBeenCalledOnce();
    await userEvent.keyboard('{Escape}');
    await expect.element(el('choose')).not.toBeVisible();
    await expect.element(el('more')).toHaveFocus();
    await pressAt(5, 5);
    await expect.element(el('more')).not.toBeInTheDocument();
    await expect.element(el('open dialog')).toHaveFocus();
  });

  test('what belongs to a modal dialog stays usable beside it', async () => {
    const onClick = vi.fn();
    await render(
      <>
        <button type="button" id="help" onClick={onClick}>
          help
        </button>
        <Window persistentElements={['#help']}>text</Window>
      </>,
    );
    await press('open dialog');
    await expect.poll(() => el('open dialog').element().closest('[inert]')).not.toBeNull();
    await el('help').click();
    expect(onClick).toHaveBeenCalledOnce();
    await expect.element(page.getByRole('dialog')).toBeVisible();
  });

  test('a second modal dialog takes over, and gives the first one back', async () => {
    await render(
      <Window>
        <Dialog container={container}>
          <DialogTrigger>open second</DialogTrigger>
          <DialogContent>
            <DialogClose>done second</DialogClose>
          </DialogContent>
        </Dialog>
      </Window>,
    );
    await press('open dialog');
    await press('open second');
    await expect.element(el('done second')).toHaveFocus();
    await expect.poll(() => el('open second').element().closest('[inert]')).not.toBeNull();
    expect(el('done second').element().closest('[inert]')).toBeNull();
    await press('done second');
    await expect.poll(() => el('open second').element().closest('[inert]')).toBeNull();
    expect(el('open dialog').element().closest('[inert]')).not.toBeNull();
    expect(document.documentElement.style.overflowY).toBe('hidden');
  });

  test.each([
    ['inside of it', true],
    ['beside it', false],
  ])(
    'a popover stays beneath a dialog that its button opens, declared %s',
    async (_where, inside) => {
      await render(<Question inside={inside} />);
      await press('menu');
      await press('delete');
      await expect.element(el('yes')).toHaveFocus();
      expect(activeLayers()).toHaveLength(2);
      await press('yes');
      await expect.element(el('sure?')).not.toBeInTheDocument();
      await expect.element(el('delete')).toHaveFocus();
    },
  );

  test('a dialog that takes the place of another one stays', async () => {
    await render(<Steps />);
    await press('begin');
    for (const name of ['first', 'second', 'first']) {
      await expect.element(el(`leave ${name}`)).toHaveFocus();
      expect(activeLayers()).toHaveLength(1);
      await press(`leave ${name}`);
    }
    await userEvent.keyboard('{Escape}');
    await expect.element(el('begin')).toHaveFocus();
  });

  test.each([
    ['list', 'red', '{Tab}', 'field'],
    ['list', 'red', '{Shift>}{Tab}{/Shift}', 'field'],
    ['combobox', 'list', '{Tab}', 'field'],
    ['popover', 'inner', '{Tab}', 'field'],
    ['popover', 'inner', '{Shift>}{Tab}{/Shift}', 'more'],
    ['radios', 'small', '{Tab}', 'field'],
  ] as const)('a modal dialog that ends in a %s: from its %s, %s', async (stop, at, key, goal) => {
    await render(
      <Window>
        <input aria-label="field" />
        {stops[stop]()}
      </Window>,
    );
    await press('open dialog');
    await expect.poll(focused).toBe('field');
    await userEvent.keyboard(stop === 'combobox' ? '{Tab}{ArrowDown}' : '{Tab}{Enter}');
    await expect.poll(() => activeLayers().length).toBe(2);
    await expect.poll(focused).toBe(at);
    await userEvent.keyboard(key);
    await expect.poll(focused).toBe(goal);
  });

  test.each([
    ['list', 'red'],
    ['popover', 'inner'],
    ['radios', 'small'],
  ] as const)('Tab goes on behind a popover that ends in a %s', async (stop, at) => {
    await render(
      <>
        <Button>before</Button>
        <Pop name="outer">
          <Button>start</Button>
          {stops[stop]()}
        </Pop>
        <Button>after</Button>
      </>,
    );
    await press('outer');
    await expect.element(el('start')).toHaveFocus();
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.poll(focused).toBe(at);
    await userEvent.keyboard('{Tab}');
    await expect.element(el('after')).toHaveFocus();
    await expect.poll(activeLayers).toEqual([]);
  });

  test.each([
    ['left', 'list'],
    ['right', 'list'],
    ['left', 'popover'],
  ] as const)(
    'a %s press beside a dialog closes no more than the %s in it',
    async (button, stop) => {
      await render(<Window>{stops[stop]()}</Window>);
      await press('open dialog');
      await press(stop === 'list' ? 'colour' : 'more');
      await expect.poll(() => activeLayers().length).toBe(2);
      await pressAt(5, 5, button);
      await expect.poll(() => activeLayers().length).toBe(1);
      await pressAt(5, 5, 'right');
      expect(activeLayers()).toHaveLength(1);
      await pressAt(5, 5);
      await expect.poll(activeLayers).toEqual([]);
    },
  );

  test('a press beside a dialog closes it in spite of a tooltip', async () => {
    await render(
      <Window>
        <Button>first</Button>
        <Tooltip container={container}>
          <TooltipTrigger>second</TooltipTrigger>
          <TooltipContent>hint</TooltipContent>
        </Tooltip>
      </Window>,
    );
    await press('open dialog');
    await expect.element(el('first')).toHaveFocus();
    await userEvent.keyboard('{Tab}');
    await expect.element(el('hint')).toBeVisible();
    await pressAt(5, 5, 'right');
    await expect.element(el('second')).toBeVisible();
    await pressAt(5, 5);
    await expect.element(el('second')).not.toBeInTheDocument();
  });

  test.each([
    [
      'hover card',
      (children: ReactNode) => (
        <HoverCard container={container} delay={0} closeDelay={0}>
          <HoverCardTrigger href="#">point</HoverCardTrigger>
          <HoverCardContent style={{ width: 200, height: 60 }}>{children}</HoverCardContent>
        </HoverCard>
      ),
    ],
    [
      'popover',
      (children: ReactNode) => (
        <Popover container={container} openOnHover delay={0}>
          <PopoverTrigger>point</PopoverTrigger>
          <PopoverContent style={{ width: 200, height: 60 }}>{children}</PopoverContent>
        </Popover>
      ),
    ],
  ])('a %s that is open by pointing stays while its list is in use', async (_kind, card) => {
    const items = Array.from({ length: 12 }, (_each, at) => `colour ${at}`);
    await render(<div style={{ padding: 100 }}>{card(<List items={items} />)}</div>);
    await el('point').hover();
    await press('colour');
    await expect.element(el('colour 0')).toHaveFocus();
    const { x, y } = el('colour 11').element().getBoundingClientRect();
    await pointAt(x + 5, y + 5);
    await expect.element(el('colour 11')).toHaveFocus();
    expect(activeLayers()).toHaveLength(2);
    await press('colour 11');
    await pointAt(900, 700);
    await expect.poll(() => activeLayers().length).toBeLessThan(2);
  });
});
