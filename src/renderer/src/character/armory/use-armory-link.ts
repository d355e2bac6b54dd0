import { useState } from 'react';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { useLiveQuery } from '../../backend/use-live-query';
import { unlinkedCharacters } from '../backend-functions';
import { type DirectoryRegion, directoryRegions } from './armory-labels';
import {
  type ArmoryMatch,
  type ArmorySuggestion,
  failureText,
  LINK_FAILED,
  linkArmoryProfile,
  openArmoryProfile,
  searchArmory,
} from './armory-link-requests';

export const NEW_CHARACTER = 'new';

interface ArmoryLinkOptions {
  suggestion: ArmorySuggestion | null;
  onLinked: (createdCharacterId?: string) => void;
  onCancel?: () => void;
}

/** The three steps of a link: find the character, pick it, and say which of the account's it is. */
export function useArmoryLink({ suggestion, onLinked, onCancel }: ArmoryLinkOptions) {
  const [name, setName] = useState(suggestion?.name ?? '');
  const [region, setRegion] = useState<DirectoryRegion>(
    aion2ArmoryServer(suggestion?.serverId)?.region ?? 'global',
  );
  const [matches, setMatches] = useState<ArmoryMatch[]>([]);
  const [profile, setProfile] = useState<{ key: string; match: ArmoryMatch } | null>(null);
  const [choice, setChoice] = useState('');
  const [step, setStep] = useState<0 | 1 | 2>(0);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const unlinked = useLiveQuery(unlinkedCharacters, {});

  const own = unlinked.isSuccess ? unlinked.data : null;
  const namesake = own?.find(
    (character) => character.name.toLocaleLowerCase() === profile?.match.name.toLocaleLowerCase(),
  );
  const listed = choice === NEW_CHARACTER || own?.some(({ characterId }) => characterId === choice);
  const chosen = choice ? (own && listed ? choice : '') : (namesake?.characterId ?? '');

  function forget() {
    setMatches([]);
    setProfile(null);
    setChoice('');
    setError(null);
  }

  async function run(work: () => Promise<void>, fallback: string) {
    if (busy) return;
    setBusy(true);
    setError(null);
    try {
      await work();
    } catch (cause) {
      setError(failureText(cause, fallback));
    }
    setBusy(false);
  }

  return {
    name,
    region,
    matches,
    profile,
    chosen,
    step,
    busy,
    error,
    own,
    unlinked,
    chooseCharacter: setChoice,
    changeName(next: string) {
      setName(next);
      forget();
    },
    changeRegion(next: string) {
      const known = directoryRegions.find((code) => code === next);
      if (!known) return;
      setRegion(known);
      forget();
    },
    searchCharacters() {
      const wanted = name.trim();
      if (!wanted) return;
      void run(async () => {
        setProfile(null);
        const found = await searchArmory(wanted, region, suggestion);
        setMatches(found);
        if (found.length > 0) setStep(1);
        else setError('No matching character. Check the name, region and server.');
      }, 'Could not search Armory.');
    },
    openCharacter: (match: ArmoryMatch) =>
      void run(async () => {
        setProfile({ key: await openArmoryProfile(match), match });
        setChoice('');
        setStep(2);
      }, 'Could not open profile.'),
    linkCharacter() {
      if (!profile || !chosen) return;
      void run(async () => {
        const isNew = chosen === NEW_CHARACTER;
        const created = await linkArmoryProfile(profile.key, isNew ? undefined : chosen);
        setProfile(null);
        setMatches([]);
        onLinked(isNew ? created : undefined);
      }, LINK_FAILED);
    },
    back() {
      setError(null);
      if (step === 0) onCancel?.();
      else setStep(step === 2 ? 1 : 0);
    },
  };
}

export type ArmoryLinkState = ReturnType<typeof useArmoryLink>;
