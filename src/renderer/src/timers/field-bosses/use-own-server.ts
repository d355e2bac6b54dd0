import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { useCharacterObservation } from '../../character/armory/character-observation';

/** The server of the character who was last seen in the game; only Global servers are listed. */
export function useOwnServer() {
  const serverId = useCharacterObservation()?.identity.serverId ?? null;
  return { serverId, server: aion2ArmoryServer(serverId) };
}
