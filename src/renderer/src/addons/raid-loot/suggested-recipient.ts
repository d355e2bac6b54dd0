import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { EligibleRecipient } from '../../backend/functions/managed-loot';
import { savedCharacter } from '../../player/addon/use-saved-game-snapshot';

export function recipientId(entry: EligibleRecipient): string {
  if ('participantId' in entry) return entry.participantId;
  const { recipient } = entry;
  return recipient.kind === 'character'
    ? recipient.characterId
    : `${recipient.guestSlotId}:${recipient.guestUpdatedAt}`;
}

/** The realm of whoever is known without one. */
const NO_REALM = 'Forever';

/** The game writes a realm in one word where it stands behind a name. */
const realmKey = (realm: string) => rosterNameKey(realm).replace(/[ '%-]/g, '');

/** The one recipient that a name from the game stands for, if there is exactly one. */
export function suggestedRecipient(
  proposedName: string,
  recipients: readonly EligibleRecipient[],
  addonCharacter: unknown,
): EligibleRecipient | undefined {
  const key = rosterNameKey(proposedName);
  const { realm: localRealm } = savedCharacter(addonCharacter);
  const matches = recipients.filter(({ name, realm }) => {
    const nameKey = rosterNameKey(name);
    if (key === nameKey) return true;
    const home = realm && realm !== NO_REALM ? realm : localRealm;
    if (!home || !key.startsWith(`${nameKey}-`)) return false;
    return realmKey(key.slice(nameKey.length + 1)) === realmKey(home);
  });
  return matches.length === 1 ? matches[0] : undefined;
}
