import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { flushSync } from 'react-dom';
import { Switch, SwitchThumb } from 'tessel/bindings/switch';
import { earlier } from 'tessel/core/foundation/kernel/lifecycle';
const wait = (n=20) => new Promise((r) => setTimeout(r, n));
const refs: WeakRef<object>[] = [];
async function round(strict: boolean) {
  const el = document.createElement('div'); document.body.append(el);
  const root = createRoot(el);
  const all = <>{Array.from({ length: 50 }, (_, i) => <Switch key={i}><SwitchThumb /></Switch>)}</>;
  flushSync(() => root.render(strict ? <StrictMode>{all}</StrictMode> : all));
  await wait();
  for (const r of earlier) refs.push(r);
  const kept = earlier.size;
  for (const e of el.querySelectorAll('*')) refs.push(new WeakRef(e));
  flushSync(() => root.unmount());
  await wait(); el.remove();
  return [kept, earlier.size];
}
const out: any = { a: await round(false), b: await round(true) };
for (let i = 0; i < 8; i++) { await wait(50); (globalThis as any).gc(); }
out.alive = refs.filter((r) => r.deref()).length; out.total = refs.length;
(window as any).result = out;
