import { readFileSync } from 'node:fs';
import { z } from 'zod';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { type Session, sessions } from '../world/sessions';
import type { Store } from '../world/store';
import { DAY } from '../world/time';

export const SESSION_DAYS = 30;

const savedSessions = z.array(
  z.object({ id: z.string(), accountId: z.string(), createdAt: z.number() }),
);

function read(file: string): Session[] {
  try {
    return savedSessions.parse(JSON.parse(readFileSync(file, 'utf8')));
  } catch {
    return []; // Nobody has signed in yet, or everybody has to again.
  }
}

/** Keeps people signed in when the world starts again. All else in it begins anew. */
export function keepSessions(store: Store, file: string, now: number): void {
  const table = store.table(sessions);
  for (const session of read(file)) {
    if (session.createdAt > now - SESSION_DAYS * DAY) table.insert(session);
  }
  let saved = store.version();
  store.onChange(() => {
    if (!store.changedSince(new Set([sessions.name]), saved)) return;
    saved = store.version();
    writeFileAtomically(file, JSON.stringify(table.all()));
  });
}
