import { accountFile } from '@/main/system/sha256';
import { type PetCollection, petCollection } from '@/shared/readings/aion2-pets';
import { recordStore } from './record-store';

/** An account's pets by game server. */
export function petStore(directory: string, owner: string) {
  const records = recordStore({
    directory,
    file: accountFile('aion2-pets', owner),
    tag: 'aion2-pets',
    read: petCollection,
    isKeyOf: (key, { serverId }) => key === String(serverId),
  });
  return {
    load(serverId: number): PetCollection | null {
      const pets = records.get(String(serverId));
      return pets && { ...pets, source: 'saved', lastSoul: null };
    },
    save(pets: PetCollection) {
      // A few souls that were picked up say less than the full list.
      records.set(String(pets.serverId), (known) =>
        known?.complete && !pets.complete ? known : pets,
      );
    },
  };
}
