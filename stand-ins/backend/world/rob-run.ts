/*
 * Holds a clan's wins and losses and the recaps of them that go to Discord. Results are derived
 * from the clans and recaps from the results; both repeat the clan's region, state and wipe, which
 * say what counts together. Recaps begin in every status but pending, and a pending one added
 * later becomes sent through the function at the end.
 */
import { defineTable, type Entry, type Store } from './store';
import { DAY, HOUR, MINUTE } from './time';

export type ResultKind = 'conflict_won' | 'conflict_lost' | 'claim_lost' | 'property_claim';
export type Region = 'eu' | 'east-us' | '';

/** Where and when a clan's results count together. */
export interface ClanScope {
  region: Region;
  state: string;
  /** When the wipe started, as YYYY-MM-DD. */
  wipe: string;
}

/** A clan of VUD ODO, by guild id. */
export interface RobRunClan extends Entry, ClanScope {
  /** The Discord channel that recaps go to. */
  channel: string | null;
}

export interface ClanResult extends Entry, ClanScope {
  guildId: string;
  property: string;
  kind: ResultKind;
  occurredAt: number;
}

export interface ClanRecap extends Entry, ClanScope {
  guildId: string;
  status: 'pending' | 'sent' | 'failed' | 'uncertain';
  createdAt: number;
  /**
   * Copies of the results' fields, not references by id. The count beside it is kept separately,
   * as there can be fewer entries than results.
   */
  entries: Pick<ClanResult, 'property' | 'kind' | 'occurredAt'>[];
  entryCount: number;
  channel: string;
  thread: string | null;
}

const PROPERTIES = [
  'Old Tannery',
  'Harbour Mill',
  'Lantern Yard',
  'Candle Row 4',
  'The Sunken Chapel',
  'Crooked Stables',
  'North Gate Warehouse',
] as const;

const KINDS = ['conflict_won', 'property_claim', 'conflict_lost', 'conflict_won', 'claim_lost'];

/**
 * The day in UTC, which near midnight can differ from the local one.
 */
const dayText = (at: number) => new Date(at).toISOString().slice(0, 10);

export const robRunClans = defineTable<RobRunClan>('robRunClans', ({ now }) => [
  {
    id: 'lowstreet',
    region: 'eu',
    state: 'Saltmarsh',
    wipe: dayText(now - 9 * DAY),
    channel: 'conflicts',
  },
]);

export const clanResults = defineTable<ClanResult>('clanResults', ({ now, rows }) =>
  rows(robRunClans).flatMap(({ id: guildId, region, state, wipe }) =>
    Array.from({ length: 14 }, (_, index): ClanResult => {
      // The gaps grow with the square of the position: 2 hours back, then 5 hours and 7 minutes,
      // then 14 hours and 14 minutes. Results therefore run from the newest to the oldest.
      const occurredAt = now - (index * index * 3 + 2) * HOUR - index * 7 * MINUTE;
      // The first seven results belong to the clan's current wipe, the other seven to an earlier
      // one. The time is cut down to a whole minute by taking off the remainder.
      return {
        id: `${guildId}-result${index}`,
        guildId,
        region,
        state,
        wipe: index < 7 ? wipe : dayText(now - 40 * DAY),
        property: PROPERTIES[index % PROPERTIES.length]!,
        kind: KINDS[index % KINDS.length] as ResultKind,
        occurredAt: occurredAt - (occurredAt % MINUTE),
      };
    }),
  ),
);

export const clanRecaps = defineTable<ClanRecap>('clanRecaps', ({ now, rows }) => {
  const statuses = ['uncertain', 'failed', 'sent'] as const;
  return rows(robRunClans).flatMap(({ id: guildId, region, state, wipe }) =>
    statuses.map((status, index): ClanRecap => {
      // Five results each, from positions 0, 2 and 4, so neighbouring recaps share three. They are
      // cut from the whole table, which fits as long as there is just one clan.
      const results = rows(clanResults).slice(index * 2, index * 2 + 5);
      // A sent recap keeps no entries and the others keep three, yet the count says five for each.
      // They were created 1, 27 and 53 hours ago.
      return {
        id: `${guildId}-recap${index}`,
        guildId,
        region,
        state,
        wipe,
        status,
        createdAt: now - (index * 26 + 1) * HOUR,
        entries: results
          .slice(0, status === 'sent' ? 0 : 3)
          .map(({ property, kind, occurredAt }) => ({ property, kind, occurredAt })),
        entryCount: results.length,
        channel: status === 'failed' ? 'general' : 'conflicts',
        thread: status === 'uncertain' ? 'signups' : null,
      };
    }),
  );
});

/** Discord takes what is queued for it within moments. */
export function sendRecaps({ table }: Pick<Store, 'table'>) {
  // The matching rows are collected before the first update, so changing them doesn't disturb the
  // loop. Each update is a transaction of its own, heard by listeners one by one, unless the
  // caller already runs one around it.
  const recaps = table(clanRecaps);
  for (const { id } of recaps.where({ status: 'pending' })) recaps.update(id, { status: 'sent' });
}
