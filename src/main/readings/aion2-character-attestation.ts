import { join } from 'node:path';
import { attestVantorCharacter } from '@/main/fights/backups/aion2-fight-publishing';
import { keptFile } from '@/main/system/kept-file';
import { sha256 } from '@/main/system/sha256';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import { elapsed, HOUR_MS } from '@/shared/clock';
import { boolean, matching, maybe, named, number, record } from '@/shared/readers';

const ATTESTATION_INTERVAL_MS = HOUR_MS;

export interface AttestationOptions {
  directory: string;
  /** The hosted backend's address. */
  url: string;
  token(): Promise<string | null>;
  log(event: string, fields: object): void;
}

const storedAttestation = maybe(
  named(
    'attestation',
    record({ key: matching(/^[0-9a-f]{64}$/), attestedAt: number, verified: boolean }),
  ),
);

function attestationKey(user: string, { name, serverId, classId }: OwnIdentity) {
  return sha256(JSON.stringify([user, name, serverId, classId]));
}

/** Lets the backend verify the character that the game says the player is on. */
export function installCharacterAttestation({ directory, url, token, log }: AttestationOptions) {
  const attested = keptFile(
    () => join(directory, 'aion2-armory-attestation.json'),
    storedAttestation,
    { failure: '[aion2-attestation] could not save', replaceable: true },
  );
  let underWay: string | null = null;

  return {
    async attestOwnCharacter(
      identity: OwnIdentity | null,
      user: string | null,
      current: () => boolean,
    ): Promise<void> {
      if (!identity || identity.serverId === null || !user || !url) return;
      const { name, serverId, classId } = identity;
      const key = attestationKey(user, identity);
      const last = attested.current();
      const isRecent = last?.key === key && elapsed(last.attestedAt) < ATTESTATION_INTERVAL_MS;
      if (underWay === key || isRecent) return;
      underWay = key;
      try {
        const character = { name, serverId, classId };
        const { verified } = await attestVantorCharacter(character, { url, token, current });
        attested.change(() => ({ key, attestedAt: Date.now(), verified }));
        log('armory-attestation', { verified });
      } catch (error) {
        console.warn('[aion2-attestation]', error);
        log('armory-attestation', { verified: null, failed: true });
      } finally {
        if (underWay === key) underWay = null;
      }
    },
  };
}
