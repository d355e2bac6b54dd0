import { useState } from 'react';
import type { Random } from 'stand-ins/backend/world/random';
import { activeLayers } from 'tessel/core/foundation/platform/layers';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { randomRuns } from '../../tests/support/random-runs';
import { Dialog, DialogContent, DialogTitle, DialogTrigger } from './dialog';
import { Popover, PopoverContent, PopoverTrigger } from './popover';
import { Select, SelectTrigger } from './select';

/** A popup and those that open from it. */
interface Popup {
  name: string;
  /** A question is a dialog without a trigger, which a button opens through its owner. */
  kind: 'dialog' | 'question' | 'popover' | 'list';
  inside: Popup[];
  /** Whether it has a button behind those that open others, too. */
  ends: boolean;
  /** Whether it stays in the page while it is closed. */
  kept: boolean;
}

const KINDS = ['dialog', 'question', 'popover', 'popover', 'list'] as const;

const isModal = (popup: Popup | undefined) =>
  popup?.kind === 'dialog' || popup?.kind === 'question';

const startOf = ({ name }: Popup) => `${name} start`;
const endOf = ({ name }: Popup) => `${name} end`;

function grow(random: Random, prefix = '', depth = 0): Popup[] {
  return Array.from({ length: random.int(1, 2) }, (_each, at) => {
    const name = prefix + 'abc'[at];
    const kind = depth < 3 ? random.pick(KINDS) : 'list';
    const inside = kind === 'list' ? [] : grow(random, name, depth + 1);
    return { name, kind, inside, ends: random.chance(0.5), kept: random.chance(0.3) };
  });
}

interface Shared {
  container: Element | undefined;
  className: string;
}

function Shown({ popup, shared }: { popup: Popup; shared: Shared }) {
  const { name, kind, inside, ends, kept } = popup;
  const { container, className } = shared;
  const [open, setOpen] = useState(false);
  if (kind === 'list') {
    return (
      <Select items={['red', 'green']} container={container}>
        <SelectTrigger>{name}</SelectTrigger>
      </Select>
    );
  }
  const content = (
    <>
      <button type="button">{startOf(popup)}</button>
      <Popups all={inside} shared={shared} />
      {ends && <button type="button">{endOf(popup)}</button>}
    </>
  );
  if (kind === 'popover') {
    return (
      <Popover container={container}>
        <PopoverTrigger>{name}</PopoverTrigger>
        <PopoverContent className={className} keepMounted={kept}>
          {content}
        </PopoverContent>
      </Popover>
    );
  }
  const owned = kind === 'question' && { open, onOpenChange: setOpen };
  return (
    <Dialog container={container} {...owned}>
      {owned ? (
        <button type="button" onClick={() => setOpen(true)}>
          {name}
        </button>
      ) : (
        <DialogTrigger>{name}</DialogTrigger>
      )}
      <DialogContent
        className={className}
        keepMounted={kept}
        style={{ position: 'fixed', inset: 200, background: 'white' }}
      >
        <DialogTitle>Title</DialogTitle>
        {content}
      </DialogContent>
    </Dialog>
  );
}

function Popups({ all, shared }: { all: Popup[]; shared: Shared }) {
  return all.map((popup) => <Shown key={popup.name} popup={popup} shared={shared} />);
}

/** What somebody expects who knows that each popup belongs to the one that it was opened from. */
function createModel(all: Popup[]) {
  const model = {
    /** From the page up. */
    open: [] as Popup[],
    focus: 'before',

    top: () => model.open.at(-1),
    /** What Tab visits in a popup or in the page. */
    stops(popup: Popup | undefined) {
      if (!popup) return ['before', ...all.map(({ name }) => name), 'after'];
      const { inside, ends } = popup;
      return [startOf(popup), ...inside.map(({ name }) => name), ...(ends ? [endOf(popup)] : [])];
    },
    openable: () => model.top()?.inside ?? (model.open.length ? [] : all),

    show(popup: Popup) {
      model.open.push(popup);
      model.focus = popup.kind === 'list' ? 'red' : startOf(popup);
    },
    /** Focus goes to what the popup was opened with. */
    close() {
      model.focus = model.open.pop()?.name ?? model.focus;
    },
    tab(back: boolean) {
      const popup = model.top();
      if (popup && model.focus === popup.name) {
        // Its trigger, from which Tab goes into it.
        if (!back) {
          model.focus = startOf(popup);
          return;
        }
        model.close();
      } else if (popup?.kind === 'list') {
        model.close();
      }
      const around = model.top();
      const stops = model.stops(around);
      const next = stops.indexOf(model.focus) + (back ? -1 : 1);
      if (stops[next]) model.focus = stops[next];
      else if (isModal(around)) model.focus = stops.at(back ? -1 : 0)!;
      else if (around && back) model.focus = around.name;
      else if (around) {
        model.close();
        model.tab(false);
      }
    },
    pressBeside() {
      for (let closed = model.top(); closed; closed = model.top()) {
        model.close();
        if (isModal(closed) || isModal(model.top())) return;
      }
    },
    /** The popups beneath the topmost one that a press can still reach. */
    beneath() {
      const modal = model.open.findLastIndex(isModal);
      return model.open.slice(Math.max(0, modal), -1);
    },
    pressIn(popup: Popup) {
      const isUsedUp = model.top()?.kind === 'list';
      while (model.top() !== popup) model.close();
      if (!isUsedUp) model.focus = startOf(popup);
    },
  };
  return model;
}

const focused = () => document.activeElement?.textContent;

test.each(
  ['in place', 'in the body'].flatMap((place) =>
    randomRuns('popups', 2).map(([run, random]) => [place, run, random] as const),
  ),
)('popups rendered %s keep their order: %s', async (place, _run, random) => {
  const all = grow(random);
  const model = createModel(all);
  const shared = {
    container: place === 'in place' ? undefined : document.body,
    className: random.pick(['', 'fading']),
  };
  await render(
    <div style={{ padding: 100 }}>
      <style>
        {'.fading { transition: opacity 50ms } .fading[data-ending-style] { opacity: 0 }'}
      </style>
      <button type="button">before</button>
      <Popups all={all} shared={shared} />
      <button type="button">after</button>
    </div>,
  );
  const press = (name: string) => page.getByText(name, { exact: true }).click({ force: true });
  await press('before');

  const actions = {
    async open() {
      const popup = random.pick(model.openable());
      await press(popup.name);
      model.show(popup);
      return popup.name;
    },
    async tab() {
      await userEvent.keyboard('{Tab}');
      model.tab(false);
    },
    async tabBack() {
      await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
      model.tab(true);
    },
    async escape() {
      await userEvent.keyboard('{Escape}');
      model.close();
    },
    async pressBeneath() {
      const popup = random.pick(model.beneath());
      await press(startOf(popup));
      model.pressIn(popup);
      return popup.name;
    },
    async pressBeside() {
      // A dialog that is fading out still takes the presses beside it.
      await expect.poll(() => document.querySelector('[data-ending-style]')).toBeNull();
      await userEvent.click(document.documentElement, { position: { x: 2, y: 2 }, force: true });
      model.pressBeside();
    },
  };

  const log: string[] = [JSON.stringify(all)];
  for (let step = 0; step < 30; step++) {
    const possible = (Object.keys(actions) as (keyof typeof actions)[]).filter((name) => {
      if (name === 'open') return model.openable().length > 0;
      if (name === 'pressBeneath') return model.beneath().length > 0;
      // Beyond these the browser has buttons of its own.
      if (name === 'tab') return model.focus !== 'after';
      if (name === 'tabBack') return model.focus !== 'before';
      // From outside of a popup focus just goes where the press is.
      if (name === 'pressBeside' && model.focus === model.top()?.name) return false;
      return model.open.length > 0;
    });
    const name = random.pick(possible);
    const what = await actions[name]();
    log.push(what ? `${name} ${what}` : name);
    await expect
      .poll(() => [activeLayers().length, focused()], { message: log.join(', ') })
      .toEqual([model.open.length, model.focus]);
  }
});
