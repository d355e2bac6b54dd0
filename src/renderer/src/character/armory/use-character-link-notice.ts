import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { characters } from '../../backend/functions/characters';
import { useAnswer } from '../../backend/use-answer';
import { armoryRegionLabel } from './armory-labels';
import { useCharacterLinkDismissal } from './character-link-dismissals';
import { useCharacterObservation, useLinkInvitation } from './character-observation';

function serverLabel({ serverId, region }: { serverId: number; region: string }) {
  const server = aion2ArmoryServer(serverId)?.name ?? 'Unknown server';
  return `${server} · ${armoryRegionLabel(region)}`;
}

/** The offer to link the character that was seen in the game, unless it is linked or turned down. */
export function useCharacterLinkNotice(accountId: string, inCombat: boolean) {
  const playSession = useCharacterObservation()?.playSessionId ?? 'unknown';
  const suggestion = useLinkInvitation();
  const dismissals = useCharacterLinkDismissal();
  const linked = useAnswer(characters.linked, {}).value;

  if (!suggestion) {
    return {
      suggestion,
      playingOn: null,
      namesakeOn: null,
      visible: false,
      deferCharacterLink() {},
      dismissCharacterLink() {},
    };
  }
  const { name, serverId, region } = suggestion;
  const key = [accountId, region, serverId, name].join(':');
  const namesakes = linked?.filter((character) => character.name === name) ?? [];
  const isLinked = namesakes.some(
    (character) => character.serverId === serverId && character.region === region,
  );
  return {
    suggestion,
    playingOn: serverLabel(suggestion),
    namesakeOn: namesakes[0] ? serverLabel(namesakes[0]) : null,
    visible:
      !inCombat &&
      linked !== undefined &&
      !isLinked &&
      !dismissals.deferred(key, playSession) &&
      !dismissals.rejected(key),
    deferCharacterLink: () => dismissals.defer(key, playSession),
    dismissCharacterLink: () => dismissals.reject(key),
  };
}
