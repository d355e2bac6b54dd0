import { rmSync, statSync } from 'node:fs';
import { saveByHand } from 'stand-ins/addon/game';
import { detectAddonInstall } from '@/main/addon/addon-location';
import { openAddon } from '@/main/addon/open-addon';
import { readSavedTable, savedVariablesFiles } from '@/main/addon/saved-variables';
import type { Figure } from '../support/figure';
import { gameComputer } from '../support/game-computer';
import { raiderSave } from '../support/raider-save';

const TOKEN = /"(?:[^"\\]|\\.)*"|--[^\n]*|[{}[\]=,]|[^\s{}[\]=,"]+/gs;

/** The middle of several runs, in milliseconds: one interruption must not decide. */
async function duration(runs: number, work: (run: number) => unknown): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    const start = performance.now();
    await work(run);
    times.push(performance.now() - start);
  }
  return times.sort((a, b) => a - b)[runs >> 1] ?? 0;
}

export async function bench(): Promise<Figure[]> {
  const place = gameComputer();
  const info = console.info;
  console.info = () => {};
  try {
    const text = raiderSave();
    const path = saveByHand(place.client, text);
    const split = await duration(7, () => text.match(TOKEN)?.length);
    const { size } = statSync(path);
    const read = await duration(7, (mtimeMs) =>
      readSavedTable({ account: '', path, mtimeMs, size }),
    );

    const { collectRaidLogs, collectGuildTax } = openAddon(place.userData);
    await Promise.all([collectRaidLogs(), collectGuildTax()]);
    const times = await duration(200, async () => {
      const { path: client } = await detectAddonInstall();
      if (client) await savedVariablesFiles(client);
    });
    const pass = await duration(200, collectRaidLogs);
    return [
      {
        name: `reading a saved table of ${Math.round(size / 1e6)} MB, against splitting it into tokens`,
        value: read / split,
        limit: 1.2,
      },
      {
        name: 'a collection pass over unchanged saves, against asking for their times',
        value: pass / times,
        limit: 2.5,
      },
    ];
  } finally {
    console.info = info;
    rmSync(place.folder, { recursive: true });
  }
}
