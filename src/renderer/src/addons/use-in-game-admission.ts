import { useMutation } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { useEffect, useEffectEvent, useState } from 'react';
import { getAppErrorReason } from '@/lib/backend-shared/errors';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { elapsed } from '@/shared/clock';
import { useLiveQuery } from '../backend/use-live-query';
import { inGameObservation, useSavedGameSnapshot } from '../player/addon/use-saved-game-snapshot';
import { type FollowableCharacter, useCharacterContext } from '../player/use-character-context';
import { useOverlayStatus } from '../player/use-overlay-status';
import {
  adoptInGameName,
  type InGameAdmission,
  inGameAdmission,
  joinGuild,
} from './in-game-admission';
import { useSaveDismissal } from './save-dismissals';

/** An older save says too little about who plays now to join a guild unasked. */
export const AUTOMATIC_SAVE_FRESH_MS = 600_000;
const MOST_REMEMBERED = 100;

/** Every offer to join unasked is taken once, whatever comes of it. */
const automaticAttempts = new Set<string>();

function rememberAutomaticAttempt(key: string) {
  automaticAttempts.add(key);
  const [oldest] = automaticAttempts;
  if (oldest !== undefined && automaticAttempts.size > MOST_REMEMBERED) {
    automaticAttempts.delete(oldest);
  }
}

/** What the save means for whoever works with the addon. */
export type AdmissionConnection =
  | { kind: 'checking' }
  | { kind: 'no-save' }
  /** A character was saved, but none of the account's in a guild of the service. */
  | { kind: 'unlinked' }
  | { kind: 'linked'; guildId: string; characterId: string; characterName: string };

const CHECKING = { kind: 'checking' } as const;
const UNLINKED = { kind: 'unlinked' } as const;

function linkedTo({ status, guild, character }: InGameAdmission): AdmissionConnection {
  if (status !== 'follow' || !character.id || !guild) return UNLINKED;
  const { id: characterId, name: characterName } = character;
  return { kind: 'linked', guildId: guild.id, characterId, characterName };
}

/** What every operation carries. */
type Started = { saveKey: string };

type UseInGameAdmission = { accountId: string; enabled: boolean };

/**
 * What the account may do about the character and the guild that the game saved last. An operation
 * belongs to the save that it was started for: with the next save its outcome is no news any more.
 */
export function useInGameAdmission({ accountId, enabled }: UseInGameAdmission) {
  const backend = useConvex();
  const { switchCharacter } = useCharacterContext();
  const saved = useSavedGameSnapshot(enabled);
  const snapshot = enabled && saved.status === 'success' ? saved.snapshot : null;
  const observation = inGameObservation(snapshot);
  const identityKey =
    observation && [observation.characterName, observation.guildName].map(rosterNameKey).join('\n');
  const saveKey = identityKey && `${identityKey}\n${snapshot?.updatedAt ?? 'unknown'}`;

  const [choice, setChoice] = useState<{ saveKey: string; characterId: string } | null>(null);
  const chosenCharacterId = choice && choice.saveKey === saveKey ? choice.characterId : undefined;
  const [declinedIdentity, setDeclinedIdentity] = useState<string | null>(null);
  const dismissal = useSaveDismissal(accountId, identityKey);

  const query = useLiveQuery(
    inGameAdmission,
    observation && { ...observation, ...(chosenCharacterId && { characterId: chosenCharacterId }) },
    { keepPrevious: true },
  );
  // An answer stays while another one about the same character and guild is on its way.
  const pair = observation && `${observation.characterName}\n${observation.guildName}`;
  const [answeredPair, setAnsweredPair] = useState<string | null>(null);
  const answered = query.data !== undefined && !query.isPlaceholderData;
  if (answered && answeredPair !== pair) setAnsweredPair(pair);
  const refreshing = !!observation && query.isPlaceholderData && answeredPair === pair;
  const admission = (observation && (answered || refreshing) && query.data) || null;
  const likelyMatch = declinedIdentity === identityKey ? null : (admission?.likelyMatch ?? null);

  function connection(): AdmissionConnection {
    if (!snapshot) return CHECKING;
    if (!snapshot.found) return { kind: 'no-save' };
    if (!snapshot.db) return CHECKING;
    if (!observation) return UNLINKED;
    return admission && !refreshing && !query.isError ? linkedTo(admission) : CHECKING;
  }

  const join = {
    mutationFn: ({ saveKey: _, ...details }: Started & Parameters<typeof joinGuild>[1]) =>
      joinGuild(backend, details),
  } as const;
  const joining = useMutation(join);
  const linking = useMutation(join);
  const adopting = useMutation({
    mutationFn: ({ saveKey: _, ...member }: Started & Parameters<typeof adoptInGameName>[1]) =>
      adoptInGameName(backend, member),
  });
  const applying = useMutation({
    async mutationFn({
      guildId,
      character,
    }: Started & { guildId: string; character: FollowableCharacter | null }) {
      if (character && !(await switchCharacter(character))) throw new Error('Not switched.');
      await window.bvVantor.openGuildApplication(guildId);
    },
  });
  const ofThisSave = ({ variables }: { variables?: Started }) => variables?.saveKey === saveKey;
  const anyJoining = joining.isPending || linking.isPending;

  const presence = useOverlayStatus()?.gamePresence;
  const playing = !!presence?.available && presence.warcraftForever === 'running';
  const offer = answered && admission?.status === 'join' ? admission.automatic : null;
  const offeringGuild = admission?.guild?.id;
  const welcome =
    playing && !dismissal.dismissed && !chosenCharacterId && !anyJoining && !!snapshot?.filePath;
  const automaticKey =
    welcome && offer && offeringGuild
      ? [
          accountId,
          offer.userId,
          snapshot.account,
          snapshot.filePath,
          snapshot.updatedAt,
          offer.characterId,
          offeringGuild,
        ].join('\n')
      : null;

  const joinUnasked = useEffectEvent((key: string) => {
    const age = elapsed(snapshot?.updatedAt ?? 0);
    if (age > AUTOMATIC_SAVE_FRESH_MS || automaticAttempts.has(key)) return;
    if (!observation || !saveKey || !offeringGuild || !offer) return;
    rememberAutomaticAttempt(key);
    linking.mutate({ saveKey, observation, guildId: offeringGuild, automatic: offer });
  });
  useEffect(() => {
    if (automaticKey === null) return;
    // Deferred, so that an offer that is gone by then, or asked for twice, isn't taken.
    let dropped = false;
    queueMicrotask(() => {
      if (!dropped) joinUnasked(automaticKey);
    });
    return () => {
      dropped = true;
    };
  }, [automaticKey]);

  function joinError() {
    if (joining.isError && ofThisSave(joining)) {
      return getSafeUserFacingErrorMessage(joining.error, "Couldn't join. Try again.");
    }
    return linking.isError && ofThisSave(linking)
      ? getSafeUserFacingErrorMessage(
          linking.error,
          "Couldn't link automatically. Join here instead.",
        )
      : null;
  }

  return {
    connection: connection(),
    observation,
    saveKey,
    admission,
    loading: !!observation && !admission && !query.isError,
    /** The answer on show is about to be replaced. */
    refreshing,
    invalidSave: query.isError && getAppErrorReason(query.error) === 'invalid_save',
    error: query.isError
      ? getSafeUserFacingErrorMessage(query.error, "Couldn't check this character.")
      : null,
    retry: () => void query.refetch(),

    chosenCharacterId,
    chooseCharacter: (characterId: string | null) =>
      setChoice(saveKey && characterId ? { saveKey, characterId } : null),
    ...dismissal,
    likelyMatch,
    declineMatch: () => setDeclinedIdentity(identityKey),

    adopting: adopting.isPending,
    adoptError:
      adopting.isError && ofThisSave(adopting)
        ? getSafeUserFacingErrorMessage(
            adopting.error,
            "Couldn't update your character. Try again.",
          )
        : null,
    adoptName(guildId: string) {
      if (!observation || !saveKey || !likelyMatch || adopting.isPending) return;
      const memberCharacterId = likelyMatch.characterId;
      adopting.mutate({ saveKey, observation, guildId, memberCharacterId });
    },

    joining: anyJoining,
    automaticLinking: linking.isPending,
    automaticallyLinked: linking.isSuccess && ofThisSave(linking),
    joinError: joinError(),
    join(guildId: string) {
      if (!observation || !saveKey || anyJoining) return;
      joining.mutate({ saveKey, observation, guildId, characterId: chosenCharacterId });
    },

    applying: applying.isPending && ofThisSave(applying),
    applicationOpened: applying.isSuccess && ofThisSave(applying),
    applicationError:
      applying.isError && ofThisSave(applying) ? "Couldn't open the application. Try again." : null,
    /** Applies with a character that isn't followed yet by following it first. */
    openApplication(guildId: string, character: FollowableCharacter | null) {
      if (!saveKey || applying.isPending) return;
      applying.mutate({ saveKey, guildId, character });
    },
  };
}

export type InGameAdmissionState = ReturnType<typeof useInGameAdmission>;

/** Whether there is anything to tell or to offer about the guild seen in game. */
export function suggestsAdmission(
  state: InGameAdmissionState,
  followedCharacterId: string | null,
): boolean {
  const { observation, saveKey, loading, error, admission, likelyMatch } = state;
  if (!observation || !saveKey || loading) return false;
  if (error) return true;
  if (!admission?.guild || admission.status === 'none') return false;
  if (likelyMatch) return true;
  const characterId = admission.character.id ?? null;
  const followed = characterId !== null && characterId === followedCharacterId;
  if (admission.status === 'pending') return followed;
  return !(admission.status === 'follow' && followed);
}
