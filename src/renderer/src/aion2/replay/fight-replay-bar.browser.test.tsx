import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import { TooltipProvider } from '../../ui/tooltip';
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
  const replay = await open();
  replay.play();
  await thumb.element().focus();
  await userEvent.keyboard('{ArrowRight>}');
  const held = replay.position();
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(replay.position()).toBe(held);
  await userEvent.keyboard('{/ArrowRight}');
  await expect.poll(() => replay.position()).toBeGreaterThan(held);
});

test('a search that comes back to its start lets go too', async () => {
  const replay = await open();
  replay.seek(50);
  replay.play();
  thumb.element().focus();
  await userEvent.keyboard('{ArrowRight>}{ArrowLeft}{/ArrowRight}');
  const found = replay.position();
  await expect.poll(() => replay.position()).toBeGreaterThan(found);
});

test('only offered speeds can be chosen, and they are remembered', async () => {
  const replay = await open();
  await userEvent.selectOptions(page.getByLabelText('Replay speed'), '8×');
  expect(replay.speed()).toBe(8);
  expect(localStorage.getItem('bv-fight-replay-speed')).toBe('8');
});

test('nothing runs while the page is hidden', async () => {
  const replay = await open();
  replay.play();
  await expect.poll(() => replay.position()).toBeGreaterThan(0);
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  const left = replay.position();
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(replay.position()).toBe(left);
  hidden.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => replay.position()).toBeGreaterThan(left);
  expect(replay.position()).toBeLessThan(left + 0.15);
});
