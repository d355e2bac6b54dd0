import { useRef } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { LiveMeter, playedBridge, recordStatuses } from '../../../../../tests/support/live-meter';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { TEXT_TICK_MS } from './frames/meter-ticker';
import { type MeterBridge, useAion2Meter, useAion2MeterSummary } from './frames/use-aion2-meter';

const statuses = recordStatuses({ from: 20_000, until: 30_000, everyMs: 1000 });
const first = statuses[0]!;
const last = statuses.at(-1)!;

function lengthOf(fill: Element) {
  const { transform } = (fill as HTMLElement).style;
  return 100 + Number.parseFloat(transform.slice('translateX('.length));
}

test('bars follow every status, components only some', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => {
    // The beat of all meters ends when one of its ticks has brought nothing new.
    vi.advanceTimersByTime(2 * TEXT_TICK_MS);
    vi.useRealTimers();
  });
  const { bridge, push } = playedBridge(first);
  const { container } = await render(
    <TooltipProvider>
      <LiveMeter bridge={bridge} />
    </TooltipProvider>,
  );
  await expect.poll(() => container.querySelectorAll('ol li').length).toBe(8);
  const party = first.party!;
  const shown = () => container.querySelector('[data-row-part="total"]')?.textContent;
  const text = shown();
  push(last);
  push({
    ...last,
    party: { ...party, members: party.members.map((one) => ({ ...one, damage: 7 })) },
  });
  const fills = [...container.querySelectorAll('ol .bv-bar-fill')];
  await expect.poll(() => fills.map(lengthOf)).toEqual(fills.map(() => 100));
  expect(shown()).toBe(text);
  vi.advanceTimersByTime(TEXT_TICK_MS);
  await expect.poll(shown).toBe('7');
});

test('a new target is there at once, the same one glides', async () => {
  const { bridge, push } = playedBridge(first);
  const { container } = await render(
    <TooltipProvider>
      <LiveMeter bridge={bridge} />
    </TooltipProvider>,
  );
  const fill = () => container.querySelector<HTMLElement>('[data-target-health-fill]');
  await expect.poll(fill).not.toBeNull();
  const width = fill()!.parentElement!.getBoundingClientRect().width;
  const drawn = () =>
    (fill()!.getBoundingClientRect().right - fill()!.parentElement!.getBoundingClientRect().left) /
    width;

  function against(key: string, hpLast: number): MeterStatus {
    const seen = first.party!.inspection!;
    const target = { ...seen.targets[0]!, key, hpMax: 100, hpLast };
    const inspection = { ...seen, targets: [target], currentTargetKey: key };
    return { ...first, party: { ...first.party!, inspection } };
  }
  const nextFrame = () => new Promise(requestAnimationFrame);
  push(against('t2', 20));
  await nextFrame();
  expect(drawn()).toBeCloseTo(0.2, 2);
  await nextFrame();
  push(against('t2', 90));
  await nextFrame();
  expect(drawn()).toBeLessThan(0.9);
  await expect.poll(drawn).toBeCloseTo(0.9, 2);
});

function Follower({ bridge, active }: { bridge: MeterBridge; active?: boolean }) {
  const { meter, inCombat, pending, error, start } = useAion2Meter(bridge, active);
  return (
    <button type="button" onClick={start}>
      {meter.enabled ? 'on' : 'off'} {inCombat ? 'fight' : 'peace'}{' '}
      {meter.encounter?.damage ?? 'none'} {pending && 'asking'} {error && 'failed'}
    </button>
  );
}

const damage = (amount: number): MeterStatus => ({
  ...first,
  encounter: { ...first.encounter!, damage: amount },
});

test('a view tells that it is there; without one, there are no figures', async () => {
  const { bridge, push } = playedBridge(damage(5));
  const setAion2MeterPresent = vi.fn(async () => null);
  const main = { ...bridge, setAion2MeterPresent } as unknown as MeterBridge;
  const { rerender, unmount } = await render(<Follower bridge={main} />);
  const button = page.getByRole('button');
  await expect.element(button).toHaveTextContent('on fight 5');
  await rerender(<Follower bridge={main} active={false} />);
  await expect.element(button).toHaveTextContent('on fight none');
  push({ ...damage(6), encounter: null, party: null, enabled: false });
  await expect.element(button).toHaveTextContent('off peace none');
  await rerender(<Follower bridge={main} />);
  await unmount();
  expect(setAion2MeterPresent.mock.calls).toEqual([[true], [false], [true], [false]]);
});

test('a push is newer than any answer', async () => {
  const { bridge, push } = playedBridge(damage(1));
  const answers: ((value: never) => void)[] = [];
  const slow = () => new Promise<never>((resolve) => answers.push(resolve));
  const { rerender } = await render(
    <Follower bridge={{ ...bridge, getAion2Meter: slow, startAion2Encounter: slow }} />,
  );
  const button = page.getByRole('button');
  push(damage(2));
  answers[0]!(damage(1) as never);
  await expect.element(button).toHaveTextContent('on fight 2');

  await button.click();
  await expect.element(button).toHaveTextContent('asking');
  push(damage(3));
  answers[1]!(damage(1).encounter as never);
  await expect.element(button).toHaveTextContent(/fight 3\s*$/);
  await button.click();
  answers[2]!(damage(9).encounter as never);
  await expect.element(button).toHaveTextContent(/fight 9\s*$/);

  const broken = { ...bridge, getAion2Meter: () => Promise.reject(new Error('gone')) };
  await rerender(<Follower bridge={broken} />);
  await expect.element(button).toHaveTextContent('failed');
  push(damage(4));
  await expect.element(button).not.toHaveTextContent('failed');
});

function Summary({ bridge }: { bridge: MeterBridge }) {
  const draws = useRef(0);
  draws.current += 1;
  return (
    <p>
      {JSON.stringify(useAion2MeterSummary(bridge))} {draws.current}
    </p>
  );
}

test('a summary is drawn only when it changes', async () => {
  const { bridge, push } = playedBridge(first);
  const { container } = await render(<Summary bridge={bridge} />);
  await expect.poll(() => container.textContent).toMatch(/"inCombat":true} 2$/);
  for (const status of statuses) push(status);
  push({ ...first, available: false });
  await expect.poll(() => container.textContent).toMatch(/"available":false,.* 3$/);
});
