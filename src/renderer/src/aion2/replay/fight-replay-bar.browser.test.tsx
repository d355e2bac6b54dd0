import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import { TooltipProvider } from '../../ui/flat/tooltip';
import { createFightReplay } from './fight-replay';
import { FightReplayBar } from './fight-replay-bar';

beforeEach(() => localStorage.clear());

async function open(duration = 100) {
  const replay = createFightReplay({ duration, speed: 1 });
  await render(
    <TooltipProvider>
      <div style={{ width: 600 }}>
        <FightReplayBar replay={replay} onExit={() => {}} wholeFight />
      </div>
    </TooltipProvider>,
  );
  return replay;
}

/** Lets a replay's time pass only when it is told to. */
function holdTime() {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  return (ms: number) => void vi.advanceTimersByTime(ms);
}

const thumb = page.getByRole('slider', { name: 'Replay time' });

test('its keys work at once, and leave other keys alone', async () => {
  const replay = await open();
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{ArrowRight}');
  expect(replay.position()).toBe(11);
  await expect.element(page.getByText('0:11 / 1:40')).toBeVisible();
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}{ArrowLeft}');
  expect(replay.position()).toBe(10);
  await userEvent.keyboard('{End}');
  expect(replay.position()).toBe(100);
  await userEvent.keyboard(' ');
  expect(replay.playing()).toBe(true);
  await page.getByRole('button', { name: 'Pause' }).click();
  await userEvent.keyboard(' ');
  expect(replay.playing()).toBe(true);
});

test('the slider holds the replay until it is let go', async () => {
  const pass = holdTime();
  const replay = await open();
  replay.play();
  thumb.element().focus();
  await userEvent.keyboard('{ArrowRight>}');
  pass(2000);
  expect(replay.position()).toBe(1);
  await userEvent.keyboard('{/ArrowRight}');
  pass(2000);
  expect(replay.position()).toBe(3);
});

test('a search that comes back to its start lets go too', async () => {
  const pass = holdTime();
  const replay = await open();
  replay.seek(50);
  replay.play();
  thumb.element().focus();
  await userEvent.keyboard('{ArrowRight>}{ArrowLeft}{/ArrowRight}');
  pass(2000);
  expect(replay.position()).toBe(52);
});

test('only offered speeds can be chosen, and they are remembered', async () => {
  const replay = await open();
  await userEvent.selectOptions(page.getByLabelText('Replay speed'), '8×');
  expect(replay.speed()).toBe(8);
  expect(localStorage.getItem('bv-fight-replay-speed')).toBe('8');
});

test('nothing runs while the page is hidden', async () => {
  const pass = holdTime();
  const replay = await open();
  replay.play();
  pass(2000);
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(vi.getTimerCount()).toBe(0);
  pass(60_000);
  hidden.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  pass(2000);
  expect(replay.position()).toBe(4);
});
