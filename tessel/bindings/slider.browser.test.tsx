import { useState } from 'react';
import type { SliderValue as Value } from 'tessel/core/components/slider/slider-values';
import { OWNER_TIME } from 'tessel/core/foundation/kernel/change';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Field, FieldLabel } from './field';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
  SliderValue,
} from './slider';

interface Thumbs {
  thumbs?: number;
  /** Leaves the names to the field around. */
  unnamed?: boolean;
}

/** A slider of 200 px, two for each step. */
function Time({ thumbs = 1, unnamed, ...props }: SliderProps & Thumbs) {
  return (
    <Slider style={{ width: 200, margin: 20 }} {...props}>
      <SliderControl data-testid="control" style={{ height: 20, display: 'grid' }}>
        <SliderTrack style={{ height: 4 }}>
          <SliderIndicator />
          {Array.from({ length: thumbs }, (_, index) => (
            <SliderThumb
              key={index}
              index={index}
              aria-label={unnamed ? undefined : `Thumb ${index}`}
              style={{ width: 12, height: 12 }}
            />
          ))}
        </SliderTrack>
      </SliderControl>
      <SliderValue>{({ text }) => text}</SliderValue>
    </Slider>
  );
}

const thumb = (index = 0) => page.getByRole('slider', { name: `Thumb ${index}` });
const value = (index = 0) => (thumb(index).element() as HTMLInputElement).value;
const shown = () => page.getByRole('status').element().textContent;

const press = (x: number) =>
  userEvent.click(page.getByTestId('control'), { position: { x, y: 10 } });

test('a press on the track moves the thumb there and commits once', async () => {
  const onValueChange = vi.fn();
  const onValueCommit = vi.fn();
  await render(<Time onValueChange={onValueChange} onValueCommit={onValueCommit} />);
  await press(80);
  expect([value(), shown()]).toEqual(['40', '40']);
  expect(document.activeElement).toBe(thumb().element());
  const details = { reason: 'track-press', thumb: 0, source: 'mouse' };
  expect(onValueChange.mock.calls).toMatchObject([[40, details]]);
  expect(onValueCommit.mock.calls).toMatchObject([[40, details]]);
});

test('a thumb is dragged from where it was taken', async () => {
  const onValueCommit = vi.fn();
  await render(<Time defaultValue={20} onValueCommit={onValueCommit} />);
  const handle = document.querySelector('[data-slot=slider-thumb]')!;
  await userEvent.dragAndDrop(handle, page.getByTestId('control'), {
    sourcePosition: { x: 8, y: 6 },
    targetPosition: { x: 162, y: 10 },
  });
  expect(value()).toBe('80');
  expect(onValueCommit.mock.calls).toMatchObject([[80, { reason: 'drag', thumb: 0 }]]);
});

test('thumbs at one place part in the direction of the press', async () => {
  await render(<Time thumbs={2} defaultValue={[50, 50]} />);
  await press(120);
  expect([value(0), value(1)]).toEqual(['50', '60']);
  await press(80);
  expect([value(0), value(1)]).toEqual(['40', '60']);
});

test('the keys, as one series', async () => {
  const onValueCommit = vi.fn();
  await render(
    <Time
      thumbs={2}
      defaultValue={[20, 80]}
      minStepsBetweenThumbs={5}
      onValueCommit={onValueCommit}
    />,
  );
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Home}');
  expect([value(1), thumb(0).element().getAttribute('max')]).toEqual(['25', '20']);
  await userEvent.keyboard('{ArrowRight}{ArrowUp}{ArrowLeft}{PageUp}{Shift>}{ArrowDown}{/Shift}');
  expect(value(1)).toBe('26');
  await userEvent.keyboard('{End}');
  expect(shown()).toBe('20 \u2013 100');
  expect(onValueCommit.mock.calls[0]).toMatchObject([[20, 25], { reason: 'step-key', thumb: 1 }]);
});

test('right to left, and upright', async () => {
  const { rerender } = await render(
    <div dir="rtl">
      <Time />
    </div>,
  );
  await press(180);
  expect(value()).toBe('10');
  await userEvent.keyboard('{ArrowRight}');
  expect(value()).toBe('9');
  await rerender(
    <div>
      <Time orientation="vertical" />
    </div>,
  );
  await userEvent.keyboard('{ArrowUp}{ArrowRight}');
  await expect.poll(value).toBe('11');
  await expect.element(thumb()).toHaveAttribute('aria-orientation', 'vertical');
});

function Controlled({ most, onCommit }: { most: number; onCommit: (value: Value) => void }) {
  const [time, setTime] = useState<Value>(10);
  const take = (next: Value) => setTime(Math.min(Number(next), most));
  return <Time value={time} onValueChange={take} onValueCommit={onCommit} />;
}

test.each([
  ['takes everything', 100, [50, 51]],
  ['takes less', 30, [30]],
  ['takes nothing', 10, []],
])('a slider commits what its owner has taken, one that %s', async (_owner, most, committed) => {
  const onCommit = vi.fn();
  await render(<Controlled most={most} onCommit={onCommit} />);
  await press(100);
  await userEvent.keyboard('{ArrowRight}');
  await new Promise((resolve) => setTimeout(resolve, 2 * OWNER_TIME));
  expect(onCommit.mock.calls.map(([value]) => value)).toEqual(committed);
  expect(value()).toBe(String(committed.at(-1) ?? 10));
});

test('a slider commits where it was let go, although its owner lags behind', async () => {
  const onCommit = vi.fn();
  const asked: Value[] = [];
  const show = (time: Value) => (
    <div onPointerUp={answer}>
      <Time value={time} onValueChange={(next) => asked.push(next)} onValueCommit={onCommit} />
    </div>
  );
  const { rerender } = await render(show(10));
  function answer() {
    for (const [at, time] of asked.entries()) setTimeout(() => rerender(show(time)), at * 10);
  }
  const control = page.getByTestId('control');
  await userEvent.dragAndDrop(control, control, {
    sourcePosition: { x: 60, y: 10 },
    targetPosition: { x: 160, y: 10 },
  });
  await expect.poll(() => onCommit.mock.calls).toMatchObject([[80, { reason: 'drag' }]]);
  expect(asked[0]).toBe(30);
});

test('a slider commits what its owner takes long after it was let go', async () => {
  const onCommit = vi.fn();
  const show = (time: number) => <Time value={time} onValueCommit={onCommit} />;
  const { rerender } = await render(show(10));
  await press(60);
  await new Promise((resolve) => setTimeout(resolve, 2 * OWNER_TIME));
  expect(onCommit).not.toHaveBeenCalled();
  await rerender(show(30));
  await expect.poll(() => onCommit.mock.calls).toMatchObject([[30, { reason: 'track-press' }]]);
  await rerender(show(40));
  expect(onCommit).toHaveBeenCalledOnce();
});

test('forms know the value, reset it and lock it', async () => {
  const heard: string[] = [];
  const show = (disabled: boolean) => (
    <form>
      <fieldset disabled={disabled}>
        <Time thumbs={2} name="range" defaultValue={[20, 80]} />
      </fieldset>
      <button type="reset">Reset</button>
    </form>
  );
  const { rerender } = await render(show(false));
  const form = document.querySelector('form')!;
  const sent = () => new FormData(form).get('range');
  for (const type of ['input', 'change']) form.addEventListener(type, () => heard.push(type));
  expect(sent()).toBe('20/80');
  await press(20);
  expect([sent(), heard]).toEqual(['10/80', ['input', 'change']]);
  await userEvent.click(page.getByText('Reset'));
  await expect.poll(sent).toBe('20/80');
  await rerender(show(true));
  await expect.element(thumb()).toBeDisabled();
  await press(20);
  expect(value()).toBe('20');
});

test('an assistive step moves the thumb', async () => {
  const onValueCommit = vi.fn();
  await render(<Time defaultValue={20} onValueCommit={onValueCommit} />);
  const input = thumb().element() as HTMLInputElement;
  input.stepUp();
  input.dispatchEvent(new Event('input', { bubbles: true }));
  await expect.poll(shown).toBe('21');
  expect(onValueCommit.mock.calls).toMatchObject([[21, { reason: 'accessibility-adjust' }]]);
});

test.each([
  ['its thumb', 30, 'slider'],
  ['the whole range', [10, 30], 'group'],
] as const)('a field names %s', async (_case, defaultValue, role) => {
  await render(
    <Field>
      <FieldLabel>Replay</FieldLabel>
      <Time defaultValue={defaultValue as Value} thumbs={role === 'group' ? 2 : 1} unnamed />
    </Field>,
  );
  await expect.element(page.getByRole(role, { name: 'Replay' })).toBeInTheDocument();
  await userEvent.click(page.getByText('Replay'));
  expect(document.activeElement?.getAttribute('role')).toBe('slider');
});
