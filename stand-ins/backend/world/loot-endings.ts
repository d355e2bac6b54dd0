/*
 * Settles loot sessions whose time has come. passLootTime finds them and does all its writing in
 * one transact call, where end marks the winners, charges winning bids and sets the outcome. That
 * outcome keeps a session from being found due again, so nobody is charged twice.
 */
import {
  type LootSession,
  lootEntries,
  lootRanking,
  lootSessions,
  metricChanges,
  priorityTiers,
} from './loot';
import type { Store } from './store';

function end({ table }: Pick<Store, 'table'>, session: LootSession) {
  const { id: sessionId, guildId, kind, itemName, closesAt: at } = session;
  const entries = table(lootEntries).where({ sessionId });
  const tiers = table(priorityTiers).where({ guildId });
  for (const { id, characterId, value } of lootRanking(session, entries, tiers).slice(
    0,
    session.places,
  )) {
    table(lootEntries).update(id, { won: true });
    if (kind === 'roll') continue;
    // Dated at the closing time, however late this runs. A winning bid of 65 becomes a change of
    // -65, while rolls cost nothing.
    table(metricChanges).insert({ guildId, characterId, amount: -value, reason: itemName, at });
  }
  const outcome = entries.length > 0 ? 'awaiting_distribution' : 'no_winner';
  table(lootSessions).update(sessionId, { outcome });
}

/** Does what time alone does to loot: opens what was announced, and ends what is over. */
export function passLootTime({ table, transact }: Pick<Store, 'table' | 'transact'>, now: number) {
  const due = table(lootSessions).where(({ outcome, closesAt }) => !outcome && closesAt <= now);
  const opening = table(lootSessions).where(
    ({ announced, opensAt }) => announced && opensAt <= now,
  );
  if (due.length + opening.length === 0) return;
  transact(() => {
    for (const { id } of opening) table(lootSessions).update(id, { announced: false });
    for (const session of due) end({ table }, session);
  });
}
