import { useMutation } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { getAppErrorReason } from '@/lib/backend-shared/errors';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { elapsed } from '@/shared/clock';
import { type InGameAdmission, inGameAdmission } from '../backend/functions/admission';
import type { FollowableCharacter } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';
import { inGameObservation, useSavedGameSnapshot } from '../player/addon/use-saved-game-snapshot';
import { useCharacterContext } from '../player/use-character-context';
import { useOverlayStatus } from '../player/use-overlay-status';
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

/** A guild takes its time when it gives its Discord roles with the place. */
const JOIN_MS = 60_000;

/** Opening a guild's page for applications, for one save. */
type Application = { saveKey: string; guildId: string; character: FollowableCharacter | null };

type UseInGameAdmission = { accountId: string; enabled: boolean };

/**
 * What the account may do about the character and the guild that the game saved last. An operation
 * belongs to the save that it was started for: with the next save its outcome is no news any more.
 */
export function useInGameAdmission({ accountId, enabled }: UseInGameAdmission) {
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

  const answer = useAnswer(
    inGameAdmission.check,
    observation && { ...observation, ...(chosenCharacterId && { characterId: chosenCharacterId }) },
  );
  // An answer stays while another one about the same character and guild is on its way.
  const pair = observation && `${observation.characterName}\n${observation.guildName}`;
  const [former, setFormer] = useState<{ pair: string | null; admission: InGameAdmission }>();
  if (answer.known && former?.admission !== answer.value) {
    setFormer({ pair, admission: answer.value });
  }
  const failure = !answer.known && answer.failed ? answer.cause : null;
  const refreshing = !!observation && !answer.known && !failure && former?.pair === pair;
  const admission = answer.value ?? (refreshing && former ? former.admission : null);
  const likelyMatch = declinedIdentity === identityKey ? null : (admission?.likelyMatch ?? null);

  function connection(): AdmissionConnection {
    if (!snapshot) return CHECKING;
    if (!snapshot.found) return { kind: 'no-save' };
    if (!snapshot.db) return CHECKING;
    if (!observation) return UNLINKED;
    return answer.known ? linkedTo(answer.value) : CHECKING;
  }

  /** The saves that the last joining and renaming were started for, and the one that was linked. */
  const [started, setStarted] = useState<{ join?: string; adopt?: string; linked?: string }>({});
  const about = 'in-game admission';
  const joining = useOrder(inGameAdmission.join, {
    about,
    otherwise: "Couldn't join. Try again.",
    patienceMs: JOIN_MS,
  });
  const linking = useOrder(inGameAdmission.join, {
    about,
    otherwise: "Couldn't link automatically. Join here instead.",
    patienceMs: JOIN_MS,
  });
  const adopting = useOrder(inGameAdmission.adoptName, {
    about,
    otherwise: "Couldn't update your character. Try again.",
  });
  const applying = useMutation({
    async mutationFn({ guildId, character }: Application) {
      if (character && !(await switchCharacter(character))) throw new Error('Not switched.');
      await window.bvVantor.openGuildApplication(guildId);
    },
  });
  const appliesHere = applying.variables?.saveKey === saveKey;

  const presence = useOverlayStatus()?.gamePresence;
  const playing = !!presence?.available && presence.warcraftForever === 'running';
  const offer = answer.value?.status === 'join' ? answer.value.automatic : null;
  const offeringGuild = admission?.guild?.id;
  const welcome =
    playing && !dismissal.dismissed && !chosenCharacterId && !joining.busy && !!snapshot?.filePath;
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

  const joinUnasked = useEffectEvent(async (key: string) => {
    const age = elapsed(snapshot?.updatedAt ?? 0);
    if (age > AUTOMATIC_SAVE_FRESH_MS || automaticAttempts.has(key)) return;
    if (!observation || !saveKey || !offeringGuild || !offer) return;
    rememberAutomaticAttempt(key);
    setStarted({ join: saveKey });
    const linked = await linking.run({ ...observation, guildId: offeringGuild, automatic: offer });
    if (linked) setStarted({ linked: saveKey });
  });
  useEffect(() => {
    if (automaticKey === null) return;
    // Deferred, so that an offer that is gone by then, or asked for twice, isn't taken.
    let dropped = false;
    queueMicrotask(() => {
      if (!dropped) void joinUnasked(automaticKey);
    });
    return () => {
      dropped = true;
    };
  }, [automaticKey]);

  return {
    connection: connection(),
    observation,
    saveKey,
    admission,
    loading: !!observation && !admission && !failure,
    /** The answer on show is about to be replaced. */
    refreshing,
    invalidSave: getAppErrorReason(failure) === 'invalid_save',
    error: failure
      ? getSafeUserFacingErrorMessage(failure, "Couldn't check this character.")
      : null,
    retry: () => !answer.known && answer.retry(),

    chosenCharacterId,
    chooseCharacter: (characterId: string | null) =>
      setChoice(saveKey && characterId ? { saveKey, characterId } : null),
    ...dismissal,
    likelyMatch,
    declineMatch: () => setDeclinedIdentity(identityKey),

    adopting: adopting.running !== null,
    adoptError: started.adopt === saveKey ? adopting.failure : null,
    adoptName(guildId: string) {
      if (!observation || !saveKey || !likelyMatch) return;
      setStarted({ adopt: saveKey });
      const memberCharacterId = likelyMatch.characterId;
      void adopting.run({ ...observation, guildId, memberCharacterId });
    },

    joining: joining.running !== null,
    automaticLinking: !!joining.running?.automatic,
    automaticallyLinked: started.linked === saveKey,
    joinError: started.join === saveKey ? (joining.failure ?? linking.failure) : null,
    join(guildId: string) {
      if (!observation || !saveKey) return;
      setStarted({ join: saveKey });
      const characterId = chosenCharacterId && { characterId: chosenCharacterId };
      void joining.run({ ...observation, guildId, ...characterId });
    },

    applying: applying.isPending && appliesHere,
    applicationOpened: applying.isSuccess && appliesHere,
    applicationError:
      applying.isError && appliesHere ? "Couldn't open the application. Try again." : null,
    /** Applies with a character that isn't followed yet by following it first. */
    openApplication(guildId: string, character: FollowableCharacter | null) {
      if (saveKey) applying.mutate({ saveKey, guildId, character });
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
