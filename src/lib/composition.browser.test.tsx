import { createRef, type Ref } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useComposedRefs } from './composition';

function Box({ refs }: { refs: (Ref<HTMLElement> | undefined)[] }) {
  return <div ref={useComposedRefs(...refs)} />;
}

test('all refs get the element, and lose it with the element', async () => {
  const cleanup = vi.fn();
  const heard = vi.fn();
  const withCleanup = vi.fn(() => cleanup);
  const object = createRef<HTMLElement>();
  const box = () => <Box refs={[heard, undefined, object, withCleanup]} />;
  const { container, rerender } = await render(box());
  const el = container.firstChild;
  await rerender(box());
  expect(object.current).toBe(el);
  await rerender(null);
  expect(heard.mock.calls).toEqual([[el], [null]]);
  expect(object.current).toBeNull();
  expect(withCleanup.mock.calls).toEqual([[el]]);
  expect(cleanup).toHaveBeenCalledOnce();
});
