import { combatDetail } from '@/shared/fights/aion2-combat-detail';
import {
  type AccountFightFilters,
  type ActorLabel,
  backedUpFight,
  type FightBackupRow,
  type FightDetailDownload,
} from '@/shared/fights/aion2-fight-entries';
import {
  flag,
  list,
  made,
  maybe,
  moment,
  nullOr,
  number,
  oneOf,
  optional,
  or,
  pageOf,
  type Read,
  record,
  text,
  valid,
} from '@/shared/readers';
import { order, question } from '../door';

const figures = {
  name: maybe(text),
  classId: maybe(text),
  damage: maybe(number),
  dps: maybe(number),
};

const backup = record<FightBackupRow>({
  fightId: text,
  uploadId: text,
  dedupeKey: text,
  favorite: flag,
  hasDetail: flag,
  scope: oneOf('own', 'party'),
  startedAt: maybe(moment),
  durationMs: or(number, 0),
  damage: maybe(number),
  own: optional(record(figures)),
  members: list(
    record<FightBackupRow['members'][number]>({
      ...figures,
      share: maybe(number),
      level: optional(number),
      combatPower: optional(number),
      own: flag,
    }),
  ),
  quality: or(text, ''),
  targetTemplateId: optional(text),
});

const download = record<FightDetailDownload>({
  fightId: text,
  detail: valid(combatDetail),
  actors: list(
    record<ActorLabel>({ key: text, name: maybe(text), classId: maybe(text), own: flag }),
  ),
});

const inventory = record({
  count: number,
  limit: number,
  /** By which this PC knows its own copies of them. */
  sourceKeys: list(text),
});
export type BackupInventory = Read<typeof inventory>;

/** The fights that the account has a copy of. */
export const fights = {
  backups: question<
    AccountFightFilters & { paginationOpts: { cursor: string | null; numItems: number } }
  >('combat/fights:ownFightHistory').answers(pageOf(made(backup, (row) => backedUpFight(row)))),

  inventory: question('combat/fights:ownBackupInventory').answers(inventory),

  /** Null when the account has no detail of the fight. */
  detail: question<{ fightId: string }>('combat/fights:ownFightDetail').answers(nullOr(download)),

  setFavorite: order<{ uploadId: string; favorite: boolean }>(
    'combat/uploads:updateFightFavorite',
  ).answers(record({ updated: flag })),

  remove: order<{ uploadId: string }>('combat/uploads:deleteUpload'),
};
