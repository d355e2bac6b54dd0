import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { connectShell, type ShellClient } from 'stand-ins/shell/control-client';
import { startWorld } from '../../stand-ins/backend/start-world';
import type { Figure } from '../support/figure';
import { launch, ROOT, signIn } from '../support/start-app';

const MINUTE = 60_000;
/** What a start leaves to be done must be over. */
const SETTLED = 15_000;

interface Minute {
  name: string;
  env?: Record<string, string>;
  begin?(shell: ShellClient): Promise<unknown>;
  /** In seconds. */
  limits: { main: number; pages: number };
}

const MINUTES: Minute[] = [
  {
    name: 'a minute with the overlay open and a fight running',
    env: {
      BV_OVERLAY_FAKE_GAME: 'Aion 2',
      BV_AION2_REPLAY: join(ROOT, 'stand-ins/collector/replay.json'),
      BV_AION2_AUTHENTICATED_REPLAY: '1',
      BV_COLLECTOR_PLAY: JSON.stringify({ fights: ['boss'], pauseMs: 0 }),
    },
    async begin(shell) {
      const meter = await shell.page(({ url }) => url.includes('widget=meter'));
      await meter.see('Combat', { timeout: 60_000 });
    },
    limits: { main: 4, pages: 40 },
  },
  { name: 'an idle minute', limits: { main: 2, pages: 6 } },
];

async function measure({ name, env = {}, begin, limits }: Minute): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'brevane-overlay-'));
  const world = await startWorld({ port: 0 });
  const { child, ended } = launch(world, folder, { env });
  child.stdout.resume();
  child.stderr.resume();
  try {
    const shell = await connectShell(join(folder, 'control'));
    await signIn({ shell }, await shell.page(({ url }) => url.includes('index.html')));
    await begin?.(shell);
    await wait(SETTLED);
    const before = await shell.processorTime();
    await wait(MINUTE);
    const after = await shell.processorTime();
    return (['main', 'pages'] as const).map((part) => ({
      name: `processor time of ${part === 'main' ? 'the main process' : 'all pages'} in ${name}`,
      value: after[part] - before[part],
      limit: limits[part],
      unit: ' s',
    }));
  } finally {
    child.kill();
    await ended;
    await world.stop();
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
}

export async function bench() {
  const minutes = MINUTES.map(measure);
  // When one fails, the other still has to end its app.
  await Promise.allSettled(minutes);
  return (await Promise.all(minutes)).flat();
}
