import { expect, onTestFinished, test } from 'vitest';
import './ui.css';

test('without motion, what is moved stands there at once', () => {
  const root = document.documentElement;
  root.setAttribute('data-reduce-motion', '');
  const marker = document.createElement('div');
  document.body.append(marker);
  onTestFinished(() => {
    marker.remove();
    root.removeAttribute('data-reduce-motion');
  });
  const start = marker.getBoundingClientRect().x;
  marker.style.transform = 'translate(300px)';
  expect(marker.getBoundingClientRect().x - start).toBe(300);
});
