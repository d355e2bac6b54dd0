import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Select, SelectContent, SelectInput, SelectTrigger, SelectItem } from './select';
import { createController } from 'tessel/core/foundation/kernel/controller';
import type { SelectApi } from 'tessel/core/components/select/select';

const count = 10_000;
const items = Array.from({ length: count }, (_each, index) => ({
  value: `v${index}`,
  label: `Item ${index} ${['아이온', 'Wächter', 'Слово', 'plain'][index % 4]}`,
}));

function time(name: string, run: () => void) {
  const start = performance.now();
  flushSync(run);
  const end = performance.now();
  console.log(name, (end - start).toFixed(1));
}

const settle = () => new Promise((resolve) => setTimeout(resolve, 50));

test.each([false, true])('perf search=%s', async (search) => {
  const controller = createController<SelectApi>();
  await render(
    <Select items={items} controller={controller} defaultValue="v5000">
      <SelectTrigger aria-label="x" />
      <SelectContent style={{ maxHeight: 300, overflow: 'auto' }}>
        {(state) => (
          <>
            {search && <SelectInput />}
            <SelectItems items={state.items} />
          </>
        )}
      </SelectContent>
    </Select>,
  );
  await settle();
  time('open', () => controller.open());
  await settle();
  const { internal } = controller as never as SelectApi;
  const el = document.querySelector('[data-slot=select-content]')!;
  console.log('elements', el.querySelectorAll('[role=option]').length, document.activeElement?.textContent);
  for (const key of ['ArrowDown', 'ArrowDown', 'End', 'ArrowUp', 'Home', 'PageDown']) {
    time(key, () =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
    await settle();
    console.log(document.querySelector('[data-highlighted]')?.textContent, document.activeElement?.textContent.slice(0,30));
  }
  if (search) {
    for (const query of ['1', '12', '123', '12', '', 'с', 'сл']) {
      time(`query ${query}`, () => controller.setQuery(query));
      await settle();
    console.log('elements', el.querySelectorAll('[role=option]').length);
    }
  }
  time('close', () => controller.close());
  await settle();
  time('open', () => controller.open());
  await settle();
});
import { SelectItems } from './select';
