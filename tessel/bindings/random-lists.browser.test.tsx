import { Activity, type ReactNode, StrictMode, useState } from 'react';
import type { Random } from 'stand-ins/backend/world/random';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { randomRuns } from '../../tests/support/random-runs';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxGroup,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from './combobox';

interface Fruit {
  id: string;
  name: string;
}

const NAMES = ['Apple', 'Apricot', 'Banana', 'Berry', 'Cherry', 'Cranberry', 'Grape', 'Pear'];

/** How the choices are given: as data, or as parts whose label is a prop or their text. */
type Given = 'data' | 'labels' | 'texts';

interface Shown {
  groups: Fruit[][];
  hidden: boolean;
}

function Items({ groups, given }: { groups: Fruit[][]; given: Given }) {
  return groups.map((group, at) => (
    <ComboboxGroup key={at} data-testid="group">
      {group.map(({ id, name }) => (
        <ComboboxItem key={id} value={id} label={given === 'labels' ? name : undefined}>
          {name}
        </ComboboxItem>
      ))}
    </ComboboxGroup>
  ));
}

let show: (next: Shown) => void;

function Fruits({ first, given }: { first: Shown; given: Given }) {
  const [{ groups, hidden }, setShown] = useState(first);
  show = setShown;
  const items = groups.map((group) => ({
    type: 'group' as const,
    items: group.map(({ id, name }) => ({ value: id, label: name })),
  }));
  return (
    <Activity mode={hidden ? 'hidden' : 'visible'}>
      <Combobox items={given === 'data' ? items : undefined}>
        <ComboboxInput aria-label="Fruit" />
        <ComboboxContent>
          <ComboboxEmpty>None</ComboboxEmpty>
          <ComboboxList>
            {given === 'data' ? undefined : <Items groups={groups} given={given} />}
          </ComboboxList>
        </ComboboxContent>
      </Combobox>
    </Activity>
  );
}

/** What somebody who has read the description of a combobox expects to see. */
function createModel(groups: Fruit[][]) {
  const model = {
    groups,
    open: false,
    value: null as string | null,
    text: '',
    /** Whether the text was typed, and not put there for the value. */
    typed: false,
    /** What was chosen before the input was emptied. */
    cleared: null as string | null,

    find: (id: string | null) => model.groups.flat().find((fruit) => fruit.id === id),
    type(text: string) {
      model.text = text;
      model.typed = true;
      model.open = true;
      if (text || !model.value) return;
      model.cleared = model.value;
      model.value = null;
    },
    choose({ id, name }: Fruit) {
      Object.assign(model, { value: id, text: name, typed: false, open: false, cleared: null });
    },
    escape() {
      if (!model.open) return;
      model.open = false;
      if (model.typed) {
        model.value ??= model.cleared;
        model.text = model.find(model.value)?.name ?? '';
      }
      model.typed = false;
      model.cleared = null;
    },
    matching() {
      const query = model.typed ? model.text.toLowerCase() : '';
      if (!query) return model.groups;
      return model.groups
        .map((group) => group.filter(({ name }) => name.toLowerCase().includes(query)))
        .filter((group) => group.length > 0);
    },
    shown() {
      const matching = model.open ? model.matching() : [];
      return {
        text: model.text,
        options: matching.flat().map(({ name }) => name),
        groups: matching.length,
        empty: model.open && matching.flat().length === 0,
      };
    },
  };
  return model;
}

const input = page.getByRole('combobox', { includeHidden: true });

function seen() {
  const visible = (selector: string) =>
    [...document.querySelectorAll(selector)].filter((el) => el.checkVisibility());
  return {
    text: (input.element() as HTMLInputElement).value,
    options: visible('[role=option]').map((el) => el.textContent),
    groups: visible('[role=group]').length,
    empty: visible('[data-empty]').length > 0,
  };
}

async function act(model: ReturnType<typeof createModel>, random: Random) {
  const { groups } = model;
  const update = (next: Fruit[][]) => {
    model.groups = next;
    show({ groups: next, hidden: false });
  };
  const isChosen = ({ id }: Fruit) => id === model.value || id === model.cleared;
  const changing = groups.flat().length > 0 ? random.pick(groups.flat()) : undefined;
  const free = random.pick(
    NAMES.filter((name) => !groups.flat().some((each) => each.name === name)),
  );

  const actions: Record<string, () => unknown> = {
    async type() {
      const letter = random.pick([...'aeprbn']);
      await userEvent.keyboard(letter);
      model.type(model.text + letter);
    },
    async erase() {
      if (!model.text) return;
      await userEvent.keyboard('{Backspace}');
      model.type(model.text.slice(0, -1));
    },
    async escape() {
      await userEvent.keyboard('{Escape}');
      model.escape();
    },
    async choose() {
      const options = model.open ? model.matching().flat() : [];
      if (options.length === 0) return;
      const option = random.pick(options);
      await userEvent.click(page.getByRole('option', { name: option.name, exact: true }));
      model.choose(option);
    },
    async highlight() {
      await userEvent.keyboard(random.pick(['{ArrowDown}', '{ArrowUp}']));
      model.open = true;
      if (model.matching().flat().length === 0) return;
      await expect
        .poll(() => document.querySelector('[data-highlighted]')?.checkVisibility())
        .toBe(true);
    },
    rename() {
      // Nobody knows of a new name before the list is rendered again.
      if (!changing || (isChosen(changing) && !model.open)) return;
      if (changing.id === model.value && !model.typed) model.text = free;
      update(
        groups.map((group) =>
          group.map((each) => (each === changing ? { ...each, name: free } : each)),
        ),
      );
    },
    add() {
      if (groups.flat().length > 5) return;
      const at = random.int(0, groups.length - 1);
      const fruit = { id: `fruit-${random.int(0, 1e9)}`, name: free };
      update(groups.map((group, index) => (index === at ? [...group, fruit] : group)));
    },
    remove() {
      if (!changing || isChosen(changing)) return;
      update(groups.map((group) => group.filter((each) => each !== changing)));
    },
    async hide() {
      if (model.open) return;
      show({ groups, hidden: true });
      await expect.poll(() => document.querySelector('input')?.checkVisibility()).toBe(false);
      show({ groups, hidden: false });
      await expect.element(input).toBeVisible();
      (input.element() as HTMLElement).focus();
    },
  };
  const name = random.pick(Object.keys(actions));
  await actions[name]!();
  return name;
}

test.each(randomRuns('lists', 6))('a combobox shows what matches: %s', async (_run, random) => {
  const given = random.pick(['data', 'labels', 'texts'] as const);
  const names = random.shuffled(NAMES).slice(0, 4);
  const fruits = names.map((name, at) => ({ id: `fruit ${at}`, name }));
  const groups = [fruits.slice(0, 2), fruits.slice(2)];
  const model = createModel(groups);
  const wrapper = random.chance(0.5)
    ? StrictMode
    : ({ children }: { children: ReactNode }) => children;
  await render(<Fruits first={{ groups, hidden: false }} given={given} />, { wrapper });
  (input.element() as HTMLElement).focus();
  const log: string[] = [given];
  for (let step = 0; step < 30; step++) {
    log.push(await act(model, random));
    await expect.poll(seen, { message: log.join(', ') }).toEqual(model.shown());
  }
});
