import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OVERLAY_APPEARANCE_KEY } from '@/shared/overlay/overlay-appearance';
import {
  followOverlayAppearance,
  motionReduced,
  useMotionReduced,
  useOverlayAppearance,
  useOverlayScale,
} from './use-overlay-appearance';

const root = document.documentElement;

afterEach(() => localStorage.clear());

function Settings() {
  const { appearance, change } = useOverlayAppearance();
  const scale = useOverlayScale('meter');
  return (
    <button type="button" onClick={() => change({ accent: 'rose', reduceMotion: true })}>
      {appearance.accent} {scale} {useMotionReduced() ? 'still' : 'moving'}
    </button>
  );
}

test('paints the page now, after a change and after one in another window', async () => {
  const stop = followOverlayAppearance();
  await render(<Settings />);
  const button = page.getByRole('button');
  await expect.element(button).toHaveTextContent('indigo 1 moving');
  expect(root.style.getPropertyValue('--color-primary')).toBe('');
  expect(motionReduced()).toBe(false);

  await button.click();
  await expect.element(button).toHaveTextContent('rose 1 still');
  expect(root.style.getPropertyValue('--color-primary')).toBe('#e11d48');
  expect(motionReduced()).toBe(true);
  expect(JSON.parse(localStorage.getItem(OVERLAY_APPEARANCE_KEY)!).accent).toBe('rose');

  localStorage.setItem(OVERLAY_APPEARANCE_KEY, JSON.stringify({ sizes: { meter: 150 } }));
  window.dispatchEvent(new StorageEvent('storage', { key: 'another' }));
  await expect.element(button).toHaveTextContent('rose 1 still');
  window.dispatchEvent(new StorageEvent('storage', { key: OVERLAY_APPEARANCE_KEY }));
  await expect.element(button).toHaveTextContent('indigo 1.5 moving');
  expect(root.style.getPropertyValue('--color-accent-foreground')).toBe('');
  expect(root).not.toHaveAttribute('data-reduce-motion');
  stop();
});
