import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { LiveTargetHealth, MeterClock } from './frames/combat-time';
import { HeaderFitContext } from './header/header-fit-context';
import {
  MeterMeasureControl,
  type MeterRange,
  MeterRangeControl,
  MeterResetControl,
} from './header/meter-controls';
import { MeterHeader } from './header/meter-header';
import { MeterSession } from './meter-session';

const health: LiveTargetHealth = {
  last: 26,
  max: 100,
  percent: 26,
  atMs: 30_000,
  bossOrNamed: true,
  timeToKillMs: 20_000,
};

test.each<[string, MeterClock, RegExp]>([
  ['a fight', { phase: 'active', elapsedMs: 35_000 }, /^LudraCombat0:3526 .*Time to kill ~0:15$/],
  [
    'a timed parse',
    { phase: 'active', elapsedMs: 45_500, timedParse: 60_000 },
    /^LudraParse0:14.*~0:04$/,
  ],
  [
    'a timed parse that is over',
    { phase: 'ended', elapsedMs: 60_000, recordedMs: 60_000, timedParse: 'finished' },
    /^LudraParse done1:0026 \/ 100 · 26%$/,
  ],
  ['a session', { phase: 'session', elapsedMs: 75_000, title: 'Since 9:05' }, /^Ludra1:1526 /],
  [
    'nothing',
    { phase: 'idle', hint: 'Waiting', heading: { aside: 'By power' } },
    /^WaitingBy power$/,
  ],
])('says what is measured: %s', async (_name, clock, text) => {
  const { container } = await render(<MeterSession clock={clock} target="Ludra" health={health} />);
  // Closed tooltips hold their texts elsewhere in the page.
  expect(container.textContent).toMatch(text);
});

test('the exact time of a fight that is over is that of its hits', async () => {
  const clock: MeterClock = { phase: 'ended', elapsedMs: 8060, recordedMs: 7452 };
  await render(<MeterSession clock={clock} />);
  await expect
    .element(page.getByText('0:08'))
    .toHaveAccessibleDescription('7.452 seconds between first and latest hit');
});

test('time to kill is for bosses, and for the current fight', async () => {
  const clock: MeterClock = { phase: 'active', elapsedMs: 0 };
  const line = () => document.querySelector('[data-time-to-kill]');
  const { rerender } = await render(<MeterSession clock={clock} health={health} />);
  expect(line()).not.toBeNull();
  await rerender(<MeterSession clock={clock} health={health} total />);
  expect(line()).toBeNull();
  await rerender(<MeterSession clock={clock} health={{ ...health, bossOrNamed: false }} />);
  expect(line()).toBeNull();
  await rerender(<MeterSession clock={clock} health={health} showHealth={false} incomplete />);
  expect(page.getByRole('progressbar').elements()).toEqual([]);
  await expect.element(page.getByRole('img')).toHaveAccessibleName('Some damage may be missing');
});

const nextFrames = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

test('controls fold where there is no room, and the card knows its title band', async () => {
  const onScope = vi.fn();
  const onReset = vi.fn(async () => {});
  const { container, unmount } = await render(
    <div className="bv-meter-shell" style={{ width: 500, padding: 6 }}>
      <MeterHeader
        controls={
          <>
            <MeterRangeControl scope="total" onScope={onScope} />
            <MeterMeasureControl
              measure="damage"
              onMeasure={() => {}}
              detached={false}
              onDetach={() => {}}
            />
            <MeterResetControl onPress={onReset} />
          </>
        }
      />
    </div>,
  );
  const card = container.querySelector<HTMLElement>('.bv-meter-shell')!;
  const wholeWidth = container.querySelector<HTMLElement>('[data-header-controls]')!.offsetWidth;
  const range = page.getByRole('group', { name: 'Combat range' });
  await expect.element(range.getByRole('button', { pressed: true })).toHaveTextContent('Total');
  expect(card.style.getPropertyValue('--bv-title-h')).toBe('30px');

  card.style.width = '200px';
  await expect.element(range).toHaveTextContent(/^Total$/);
  await range.getByRole('button', { name: 'Total, switch to Segment' }).click();
  expect(onScope).toHaveBeenCalledWith('segment');
  card.style.width = '500px';
  await expect.element(range).toHaveTextContent('SegmentTotal');
  // Here not even the folded ones fit, which says nothing of what the whole ones need.
  card.style.width = '60px';
  await expect.element(range).toHaveTextContent(/^Total$/);
  await nextFrames();
  card.style.width = `${wholeWidth + 12}px`;
  await expect.element(range).toHaveTextContent('SegmentTotal');

  const reset = page.getByRole('button', { name: 'Reset meter' });
  await reset.click();
  expect(onReset).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Click again to reset the meter' }).click();
  expect(onReset).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('button', { name: 'Meter reset' })).toBeVisible();
  await unmount();
});

function FoldedRange() {
  const [scope, setScope] = useState<MeterRange>('segment');
  return (
    <HeaderFitContext value="narrow">
      <MeterRangeControl scope={scope} onScope={setScope} />
    </HeaderFitContext>
  );
}

test('the keyboard can go through a folded choice', async () => {
  await render(<FoldedRange />);
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Total');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button')).toHaveTextContent('Segment');
});
