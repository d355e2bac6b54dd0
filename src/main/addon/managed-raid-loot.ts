import type { ManagedRaidLoot } from '@/shared/addon/addon-reservations';
import { boundedText } from '@/shared/addon/addon-text';
import { isRecord, isWholeBetween } from '@/shared/value-rules';

const MAX_LOOT_CONTEXTS = 32;
const MAX_CONTEXT_LENGTH = 256;
const MAX_ELIGIBLE_PLAYERS = 80;
const MAX_RESTRICTED_ITEMS = 4096;
const MAX_ITEM_ID = 2_147_483_647;

const RAID_ID = /^[0-9a-f]{32}$/;
const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
const NUMBER = /^[1-9]\d{0,15}$/;
const ROLL_PHASES = ['hard_reserve', 'soft_reserve', 'main_spec', 'off_spec'];
const RESTRICTED = 'restricted';
/** What would break the addon's own lines apart. */
const UNSPEAKABLE_NAME = /[\p{Cc}\p{Cf}|]/u;

/** The id of the copy that a context line is about, or null for a line that is none of this raid's. */
function contextCopy(line: unknown, raidId: string, revision: number): string | null {
  if (typeof line !== 'string' || line.length > MAX_CONTEXT_LENGTH) return null;
  const [tag, source, raid, copy, raidRevision, epoch, version, item, phase, attempt, ...more] =
    line.split(';');
  const sound =
    tag === 'BVLC1' &&
    UUID.test(source ?? '') &&
    raid === raidId &&
    UUID.test(copy ?? '') &&
    raidRevision === String(revision) &&
    [epoch, version, item, attempt].every((number) => NUMBER.test(number ?? '')) &&
    ROLL_PHASES.includes(phase ?? '') &&
    (more.length === 0 || (more.length === 1 && more[0] === RESTRICTED));
  return sound ? (copy ?? null) : null;
}

function lootContexts(value: unknown, raidId: string, revision: number): string[] {
  const contexts = new Map<string, string>();
  for (const line of Array.isArray(value) ? value.slice(0, MAX_LOOT_CONTEXTS) : []) {
    const copy = contextCopy(line, raidId, revision);
    if (copy !== null && !contexts.has(copy)) contexts.set(copy, line);
  }
  return [...contexts.values()];
}

function eligiblePlayers(value: unknown, contexts: string[]) {
  const entries = contexts.flatMap((line): [string, string[]][] => {
    const names = isRecord(value) && line.endsWith(`;${RESTRICTED}`) ? value[line] : null;
    if (!Array.isArray(names)) return [];
    const players = names
      .slice(0, MAX_ELIGIBLE_PLAYERS)
      .map((name) => boundedText(name))
      .filter((name) => name !== null)
      .filter((name) => !UNSPEAKABLE_NAME.test(name) && !name.includes(';'));
    return [[line, players]];
  });
  return entries.length > 0 ? { eligiblePlayers: Object.fromEntries(entries) } : {};
}

function restrictedItems(value: unknown) {
  if (!Array.isArray(value)) return {};
  const items = value.slice(0, MAX_RESTRICTED_ITEMS);
  return {
    restrictedItems: [...new Set<number>(items.filter((id) => isWholeBetween(id, 1, MAX_ITEM_ID)))],
  };
}

/** What the game has to know to run a raid's managed rolls, or undefined when it can't. */
export function managedRaidLoot(
  value: unknown,
  raidId: string,
  revision: number,
): ManagedRaidLoot | undefined {
  if (!isRecord(value) || !RAID_ID.test(raidId)) return undefined;
  const controller = boundedText(value.controller);
  if (!controller || UNSPEAKABLE_NAME.test(controller)) return undefined;
  const contexts = lootContexts(value.contexts, raidId, revision);
  return {
    controller,
    contexts,
    ...eligiblePlayers(value.eligiblePlayers, contexts),
    ...restrictedItems(value.restrictedItems),
  };
}
