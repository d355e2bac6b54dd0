import { combatDetail } from '@/shared/fights/aion2-combat-detail';
import type { ActorLabel, FightDetailDownload } from '@/shared/fights/aion2-fight-entries';
import { question } from '../door';
import { flag, list, maybe, record, text, valid } from '../readers';

const download = record<FightDetailDownload>({
  fightId: text,
  detail: valid(combatDetail),
  actors: list(
    record<ActorLabel>({ key: text, name: maybe(text), classId: maybe(text), own: flag }),
  ),
});

/** The fights that the account has a copy of. */
export const fights = {
  /** Null when the account has no detail of the fight. */
  detail: question<{ fightId: string }>('combat/fights:ownFightDetail').answers((value) =>
    value === null ? null : download(value),
  ),
};
