/*
 * Drives `RadioGroup` with real keys and compares focus and choice after each one. `Sizes` holds
 * the choice and mixes disabled radios in among the enabled ones, and `press` records a "focused,
 * chosen" pair per key, so a whole walk is checked as one list.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Radio, RadioGroup } from './radio-group';

function Sizes({ choosesOnPress, dir }: { choosesOnPress?: boolean; dir?: 'rtl' }) {
  const [chosen, choose] = useState('');
  return (
    <div dir={dir}>
      <RadioGroup aria-label="Size" choosesOnPress={choosesOnPress}>
        {['none', 'small', 'sold out', 'middle', 'large'].map((size) => (
          <Radio
            key={size}
            checked={size === chosen}
            disabled={size === 'none' || size === 'sold out'}
            onClick={() => choose(size)}
          >
            {size}
          </Radio>
        ))}
      </RadioGroup>
      <button type="button">After</button>
    </div>
  );
}

const focused = () => document.activeElement?.textContent;
const chosen = () => page.getByRole('radio', { checked: true }).elements()[0]?.textContent;

/** What has the focus and what is chosen after each key. */
async function press(...keys: string[]) {
  // Read after each key and not at the end, so a wrong step in the middle can't be hidden by a
  // later one.
  const seen: string[] = [];
  for (const key of keys) {
    await userEvent.keyboard(`{${key}}`);
    seen.push(`${focused()}, ${chosen()}`);
  }
  return seen;
}

// Only small, middle and large are enabled, so the arrows skip the other two. The second ArrowDown
// wraps from large to small, and ArrowLeft wraps back to large.
test('Tab reaches one radio, and the arrows choose the others', async () => {
  await render(<Sizes />);
  expect(
    await press('Tab', 'ArrowRight', 'ArrowDown', 'ArrowDown', 'ArrowLeft', 'ArrowUp'),
  ).toEqual([
    'small, undefined',
    'middle, middle',
    'large, large',
    'small, small',
    'large, large',
    'middle, middle',
  ]);
  expect(await press('Home', 'End', 'Tab')).toEqual([
    'small, small',
    'large, large',
    'After, large',
  ]);
  // Coming back from the button after the group lands on the chosen radio.
  await userEvent.tab({ shift: true });
  expect(focused()).toBe('large');
});

// In right-to-left text ArrowLeft leads on, from small to middle, and ArrowRight leads back;
// ArrowDown leads on as before.
test('the arrows follow the direction of the text', async () => {
  await render(<Sizes dir="rtl" />);
  expect(await press('Tab', 'ArrowLeft', 'ArrowRight', 'ArrowDown')).toEqual([
    'small, undefined',
    'middle, middle',
    'small, small',
    'middle, middle',
  ]);
});

test('a choice with consequences waits for a press', async () => {
  await render(<Sizes choosesOnPress />);
  expect(await press('Tab', 'ArrowDown', 'Enter', 'ArrowDown', 'Tab')).toEqual([
    'small, undefined',
    'middle, undefined',
    'middle, middle',
    'large, middle',
    'After, middle',
  ]);
  // The focus left from large, but middle is chosen: once the focus is gone, the tab stop returns
  // to the choice.
  await userEvent.tab({ shift: true });
  expect(focused()).toBe('middle');
  expect(await press('ArrowUp', ' ')).toEqual(['small, middle', 'small, small']);
});
