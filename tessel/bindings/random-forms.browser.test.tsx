import { Activity, type ReactNode, useState } from 'react';
import { field } from 'tessel/core/components/field/field';
import { OWNER_TIME } from 'tessel/core/foundation/kernel/change';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { randomRuns } from '../../tests/support/random-runs';
import { Field, FieldLabel } from './field';
import { Input } from './input';
import { usePart } from './part';
import { Select, SelectTrigger, SelectValue } from './select';
import { Slider, SliderControl, SliderThumb } from './slider';
import { Switch } from './switch';

const COLOURS = ['red', 'green', 'blue'];

/** What the form holds, as its owner knows it. */
const EMPTY = { place: '', note: '', colour: null as string | null, alert: false, volume: 5 };

type Values = typeof EMPTY;

/** How the owner answers a change that somebody else asks for. */
type Answer = 'takes it' | 'takes it late' | 'refuses';

function FieldError({ name }: { name: string }) {
  return usePart(field, 'error', {}, { children: `${name} missing`, 'data-testid': 'error' }, 'p');
}

function Labelled({ name, children }: { name: keyof Values; children: ReactNode }) {
  return (
    <Field name={name}>
      <FieldLabel>{name}</FieldLabel>
      {children}
      <FieldError name={name} />
    </Field>
  );
}

interface Situation {
  values: Values;
  locked: boolean;
  hidden: boolean;
}

const outside = {
  answer: 'takes it' as Answer,
  committed: 0,
  change: (_next: Partial<Situation>) => {},
};

function Report() {
  const [now, setNow] = useState<Situation>({ values: EMPTY, locked: false, hidden: false });
  const change = (next: Partial<Situation>) => setNow((before) => ({ ...before, ...next }));
  outside.change = change;
  const { values, locked, hidden } = now;

  function ask(next: Partial<Values>) {
    const take = () => setNow((before) => ({ ...before, values: { ...before.values, ...next } }));
    if (outside.answer === 'takes it') take();
    else if (outside.answer === 'takes it late') setTimeout(take, OWNER_TIME / 2);
  }

  return (
    <Activity mode={hidden ? 'hidden' : 'visible'}>
      <form onSubmit={(event) => event.preventDefault()}>
        <fieldset disabled={locked}>
          <Labelled name="place">
            <Input required value={values.place} onValueChange={(place) => ask({ place })} />
          </Labelled>
          <Labelled name="note">
            <input
              required
              value={values.note}
              onChange={({ currentTarget }) => ask({ note: currentTarget.value })}
            />
          </Labelled>
          <Labelled name="colour">
            <Select
              required
              items={COLOURS}
              value={values.colour}
              onValueChange={(colour) => ask({ colour })}
            >
              <SelectTrigger data-testid="colour">
                <SelectValue placeholder="none" />
              </SelectTrigger>
            </Select>
          </Labelled>
          <Labelled name="alert">
            <Switch checked={values.alert} onCheckedChange={(alert) => ask({ alert })} />
          </Labelled>
          <Labelled name="volume">
            <Slider
              value={values.volume}
              onValueChange={(volume) => ask({ volume: Number(volume) })}
              onValueCommit={(volume) => {
                outside.committed = Number(volume);
              }}
            >
              <SliderControl style={{ width: 100, height: 20 }}>
                <SliderThumb />
              </SliderControl>
            </Slider>
          </Labelled>
        </fieldset>
      </form>
    </Activity>
  );
}

const control = (name: keyof Values) =>
  page.getByLabelText(name, { exact: true }).first().element() as HTMLInputElement;

function seen() {
  const form = document.querySelector('form')!;
  return {
    sent: Object.fromEntries(new FormData(form)),
    errors: page
      .getByTestId('error')
      .elements()
      .map((el) => el.textContent),
    colour: page.getByTestId('colour').element().textContent,
    committed: outside.committed,
  };
}

test.each(randomRuns('forms'))('a form holds what its owner does: %s', async (_run, random) => {
  let values = EMPTY;
  let locked = false;
  let committed = EMPTY.volume;
  const revealed = new Set<keyof Values>();
  outside.committed = committed;
  const missing = (name: keyof Values) => values[name] === '' || values[name] === null;
  const required = ['place', 'note', 'colour'] as const;

  function expected() {
    const { place, note, colour, alert, volume } = values;
    return {
      sent: locked
        ? {}
        : { place, note, colour: colour ?? '', ...(alert && { alert: 'on' }), volume: `${volume}` },
      errors: locked
        ? []
        : required
            .filter((name) => revealed.has(name) && missing(name))
            .map((name) => `${name} missing`),
      colour: colour ?? 'none',
      committed,
    };
  }

  const actions: Record<string, () => unknown> = {
    async edit() {
      const name = random.pick(['place', 'note'] as const);
      const letter = random.pick([...'abc']);
      await userEvent.click(page.elementLocator(control(name)));
      await userEvent.keyboard(`{End}${letter}`);
      if (outside.answer !== 'refuses') values = { ...values, [name]: values[name] + letter };
    },
    async choose() {
      const colour = random.pick(COLOURS);
      await userEvent.click(page.getByTestId('colour'));
      await userEvent.click(page.getByRole('option', { name: colour }));
      if (outside.answer !== 'refuses') values = { ...values, colour };
    },
    async toggle() {
      await userEvent.click(page.getByRole('switch'));
      if (outside.answer !== 'refuses') values = { ...values, alert: !values.alert };
    },
    async louder() {
      control('volume').focus();
      await userEvent.keyboard('{ArrowRight}');
      if (outside.answer === 'refuses') return;
      values = { ...values, volume: values.volume + 1 };
      committed = values.volume;
    },
    fill() {
      const name = random.pick(['place', 'note'] as const);
      values = {
        ...values,
        [name]: random.pick(['', 'filled']),
        colour: random.pick([null, 'red']),
      };
      outside.change({ values });
    },
    submit() {
      document.querySelector('form')!.requestSubmit();
      if (!locked) for (const name of required) if (missing(name)) revealed.add(name);
    },
    async reset() {
      document.querySelector('form')!.reset();
      // The browser resets after it has asked.
      await new Promise((resolve) => setTimeout(resolve));
      revealed.clear();
    },
    lock() {
      locked = !locked;
      outside.change({ locked });
    },
    async hide() {
      outside.change({ hidden: true });
      await expect.poll(() => document.querySelector('form')!.checkVisibility()).toBe(false);
      outside.change({ hidden: false });
      await expect.poll(() => document.querySelector('form')!.checkVisibility()).toBe(true);
    },
  };

  const byHand = ['edit', 'choose', 'toggle', 'louder'];
  await render(<Report />);
  const log: string[] = [];
  for (let step = 0; step < 25; step++) {
    outside.answer = random.pick(['takes it', 'takes it', 'takes it late', 'refuses']);
    const possible = Object.keys(actions).filter((name) => !locked || !byHand.includes(name));
    const name = random.pick(possible);
    log.push(byHand.includes(name) ? `${name} (owner ${outside.answer})` : name);
    await actions[name]!();
    await expect.poll(seen, { message: log.join(', ') }).toEqual(expected());
    if (outside.answer === 'refuses' && byHand.includes(name)) {
      await new Promise((resolve) => setTimeout(resolve, 2 * OWNER_TIME));
      expect(seen(), log.join(', ')).toEqual(expected());
    }
  }
});
