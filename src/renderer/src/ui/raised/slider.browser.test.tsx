import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Slider } from './slider';

test.each([
  [{ value: [5], thumbLabels: ['Replay time'] }, ['Replay time']],
  [{ value: [10, 40], thumbLabels: ['Range start'] }, ['Range start', 'Value']],
  [{ defaultValue: [10, 40], 'aria-label': 'Range' }, ['Range', 'Range']],
])('a thumb for each value, all of them named: %j', async (props, names) => {
  await render(<Slider {...props} />);
  const thumbs = page.getByRole('slider').elements();
  expect(thumbs.map((thumb) => thumb.getAttribute('aria-label'))).toEqual(names);
});
