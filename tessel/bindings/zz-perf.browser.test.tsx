import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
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
  let middle = 0;
  flushSync(() => { run(); middle = performance.now(); });
  const end = performance.now();
  console.log(name, (middle - start).toFixed(1), (end - middle).toFixed(1));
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
  const el = document.querySelector('[data-slot=select-content]')!;
  const where = () => {
    const box = el.querySelector('[data-highlighted]')?.getBoundingClientRect();
    const root = el.getBoundingClientRect();
    const all = [...el.querySelectorAll('[role=option]')].map((o) => Number(o.getAttribute('aria-posinset')));
    return JSON.stringify([el.scrollTop, el.scrollHeight, box && box.top - root.top, root.height, all.length, all[0], all.at(-1), all.filter((n, i) => n !== all[i - 1]! + 1)]);
  };
  console.log('where', where(), document.activeElement?.textContent);
  for (const key of ['ArrowDown', 'ArrowDown', 'End', 'ArrowUp', 'Home', 'PageDown']) {
    time(key, () =>
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
    );
    await settle();
    console.log(document.querySelector('[data-highlighted]')?.textContent, document.activeElement?.textContent.slice(0,30), where());
  }
  if (search) {
    const session = cdp() as any;
    await session.send('Profiler.enable');
    await session.send('Profiler.setSamplingInterval', { interval: 200 });
    await session.send('Profiler.start');
    for (const query of ['1', '12', '123', '12', '', 'с', 'сл', '', 'с', 'w', 'wa', 'e', '', '1']) {
      time(`query ${query}`, () => controller.setQuery(query));
      await settle();
    console.log('elements', el.querySelectorAll('[role=option]').length);
    }
  }
  if (search) {
    const { profile } = await (cdp() as any).send('Profiler.stop');
    const self = new Map<number, number>();
    profile.samples.forEach((id: number, i: number) => self.set(id, (self.get(id) ?? 0) + profile.timeDeltas[i] / 1000));
    const nodes = new Map<number, any>(profile.nodes.map((n: any) => [n.id, n]));
    const selfBy = new Map<string, number>();
    const totalBy = new Map<string, number>();
    const walk = (id: number, open: Set<string>): number => {
      const n = nodes.get(id);
      const name = n.callFrame.functionName + ' ' + n.callFrame.url.split('/').pop().split('?')[0] + ':' + n.callFrame.lineNumber;
      const own = self.get(id) ?? 0;
      selfBy.set(name, (selfBy.get(name) ?? 0) + own);
      const first = !open.has(name);
      const next = new Set(open).add(name);
      let total = own;
      for (const c of n.children ?? []) total += walk(c, next);
      if (first) totalBy.set(name, (totalBy.get(name) ?? 0) + total);
      return total;
    };
    walk(profile.nodes[0].id, new Set());
    const top = (m: Map<string, number>) => [...m].sort((a, b) => b[1] - a[1]).slice(0, 45).map(([n, t]) => t.toFixed(1) + ' ' + n).join('\n');
    console.log('SELF\n' + top(selfBy));
    console.log('TOTAL\n' + top(totalBy));
  }
  time('close', () => controller.close());
  await settle();
  time('open', () => controller.open());
  await settle();
});
import { SelectItems } from './select';
