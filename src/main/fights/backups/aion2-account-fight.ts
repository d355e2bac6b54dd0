import { accountFightDetail } from '@/shared/fights/aion2-account-detail';
import {
  combatSummary,
  type StoredCombat,
  type StoredOwnCombat,
  type StoredPartyCombat,
} from '@/shared/fights/aion2-combat-summary';
import type { PartyMember } from '@/shared/fights/aion2-party-meter';

export interface AccountFight {
  /** The fight with as much of its detail as an account holds. */
  upload: StoredCombat;
  /** The same without the detail, for a backend that refuses it. */
  summary: StoredCombat;
}

function accountMember(member: PartyMember): PartyMember {
  const { healing: _, active: __, itemLevel: ___, leader: ____, ready: _____, ...kept } = member;
  return kept;
}

function ownCopy(combat: StoredOwnCombat): StoredOwnCombat {
  const { healing: _, hps: __, active: ___, ...snapshot } = combat.snapshot;
  return { ...combat, snapshot };
}

function partyCopy(combat: StoredPartyCombat): StoredPartyCombat {
  const { healing: _, hps: __, dungeonId: ___, ...snapshot } = combat.snapshot;
  return { ...combat, snapshot: { ...snapshot, members: snapshot.members.map(accountMember) } };
}

/** The copy of a saved fight that goes into the account. */
export function accountCombat(combat: StoredCombat): StoredCombat {
  const copy = combat.scope === 'own' ? ownCopy(combat) : partyCopy(combat);
  const { detail } = copy.snapshot;
  if (detail) copy.snapshot.detail = accountFightDetail(detail);
  return copy;
}

function withoutDetail(combat: StoredCombat): StoredCombat {
  if (combat.scope === 'own') {
    const { detail: _, ...snapshot } = combat.snapshot;
    return { ...combat, snapshot };
  }
  const { detail: _, ...snapshot } = combat.snapshot;
  return { ...combat, snapshot };
}

/** What to upload of a fight; null when it isn't one that can be saved. */
export function accountFight(fight: StoredCombat): AccountFight | null {
  const combat = combatSummary(fight);
  if (!combat) return null;
  const upload = accountCombat(combat);
  return { upload, summary: upload.snapshot.detail ? withoutDetail(upload) : upload };
}
