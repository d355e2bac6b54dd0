import { boundedText } from '@/shared/addon/addon-text';
import {
  array,
  dictionary,
  list,
  made,
  named,
  optional,
  record,
  textUpTo,
  valid,
  where,
  whole,
} from '@/shared/readers';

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

const speakable = where(valid(boundedText()), (name) => !UNSPEAKABLE_NAME.test(name));
const players = list(
  where(speakable, (name) => !name.includes(';')),
  MAX_ELIGIBLE_PLAYERS,
);
const items = list(whole(1, MAX_ITEM_ID), MAX_RESTRICTED_ITEMS);

/** A line for a staged copy of one of the raid's loot decisions. */
const contextLine = (raidId: string, revision: number) =>
  where(textUpTo(MAX_CONTEXT_LENGTH), (line) => {
    const [tag, source, raid, copy, raidRevision, epoch, version, item, phase, attempt, ...more] =
      line.split(';');
    return (
      tag === 'BVLC1' &&
      UUID.test(source ?? '') &&
      raid === raidId &&
      UUID.test(copy ?? '') &&
      raidRevision === String(revision) &&
      [epoch, version, item, attempt].every((number) => NUMBER.test(number ?? '')) &&
      ROLL_PHASES.includes(phase ?? '') &&
      (more.length === 0 || (more.length === 1 && more[0] === RESTRICTED))
    );
  });

/** The lines without further ones for the same copy. */
function oneForEachCopy(lines: string[]) {
  const copies = lines.map((line) => line.split(';')[3]);
  return lines.filter((_, index) => copies.indexOf(copies[index]) === index);
}

const managedLoot = (raidId: string, revision: number) =>
  record({
    controller: speakable,
    contexts: made(list(contextLine(raidId, revision), MAX_LOOT_CONTEXTS), oneForEachCopy),
    /** By context line, for the items that only some may receive. */
    eligiblePlayers: dictionary(made(array, players)),
    restrictedItems: optional(made(array, (ids, at) => [...new Set(items(ids, at))])),
  });

/** What the game has to know to run a raid's managed rolls, or undefined when it can't. */
export function managedRaidLoot(value: unknown, raidId: string, revision: number) {
  if (!RAID_ID.test(raidId)) return undefined;
  const loot = optional(named('managed loot', managedLoot(raidId, revision)))(value);
  if (!loot) return undefined;
  const { eligiblePlayers, ...known } = loot;
  const restricted = known.contexts.flatMap((line): [string, string[]][] => {
    const eligible = line.endsWith(`;${RESTRICTED}`) && eligiblePlayers[line];
    return eligible ? [[line, eligible]] : [];
  });
  return {
    ...known,
    ...(restricted.length > 0 && { eligiblePlayers: Object.fromEntries(restricted) }),
  };
}

/** Who may receive what in a raid whose loot is decided in the app. */
export type ManagedRaidLoot = NonNullable<ReturnType<typeof managedRaidLoot>>;
