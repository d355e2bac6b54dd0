import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { OpenRollRecipient } from './managed-loot';

/** Somebody who may receive a copy: by a reserve, or by having been there. */
export type EligibleRecipient = { name: string; realm?: string | null } & (
  | { participantId: string; recipient?: undefined }
  | { recipient: OpenRollRecipient; participantId?: undefined }
);

export function recipientId({ participantId, recipient }: EligibleRecipient): string {
  if (!recipient) return participantId;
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
  const saved = Object(addonCharacter).realm;
  const localRealm = typeof saved === 'string' ? saved : null;
  const matches = recipients.filter(({ name, realm }) => {
    const nameKey = rosterNameKey(name);
    if (key === nameKey) return true;
    const home = realm && realm !== NO_REALM ? realm : localRealm;
    if (!home || !key.startsWith(`${nameKey}-`)) return false;
    return realmKey(key.slice(nameKey.length + 1)) === realmKey(home);
  });
  return matches.length === 1 ? matches[0] : undefined;
}
