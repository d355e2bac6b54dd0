import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { connectShell } from 'stand-ins/shell/control-client';
import { startWorld } from '../../stand-ins/backend/start-world';
import { launch, signIn } from '../support/start-app';
export async function bench() {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-prof-'));
  const world = await startWorld({ port: 0 });
  const { child, ended } = launch(world, folder, { env: { NODE_OPTIONS: '--inspect=127.0.0.1:9777' } });
  child.stdout.resume(); child.stderr.resume();
  const shell = await connectShell(join(folder, 'control'));
  await signIn({ shell }, await shell.page(({ url }) => url.includes('index.html')));
  await wait(15000);
  const [{ webSocketDebuggerUrl }] = await (await fetch('http://127.0.0.1:9777/json')).json() as any;
  const ws = new (await import('ws')).WebSocket(webSocketDebuggerUrl, { maxPayload: 1e9 });
  await new Promise((r) => ws.once('open', r));
  let id = 0; const pend = new Map();
  ws.on('message', (m: any) => { const d = JSON.parse(String(m)); pend.get(d.id)?.(d.result); });
  const send = (method: string, params = {}) => new Promise<any>((r) => { pend.set(++id, r); ws.send(JSON.stringify({ id, method, params })); });
  await send('Profiler.enable'); await send('Profiler.start');
  const a = await shell.processorTime(); await wait(40000); const b = await shell.processorTime();
  const { profile } = await send('Profiler.stop');
  console.log('main', b.main - a.main);
  (await import('node:fs')).writeFileSync('/tmp/rv/prof/idle.json', JSON.stringify(profile));
  ws.close(); child.kill(); await ended; await world.stop();
  return [];
}
