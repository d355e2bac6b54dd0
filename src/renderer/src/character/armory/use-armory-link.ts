import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { characters } from '../../backend/functions/characters';
import { useAnswer } from '../../backend/use-answer';
import { type DirectoryRegion, directoryRegions } from './armory-labels';
import {
  type ArmoryMatch,
  type ArmorySuggestion,
  linkArmoryProfile,
  openArmoryProfile,
  searchArmory,
} from './armory-link-requests';

export const NEW_CHARACTER = 'new';

/** Gives what shows the step after it. */
type Work = () => Promise<() => void>;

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
  const request = useMutation({ mutationFn: (work: Work) => work() });
  // Only then can the next step be used, and take the focus.
  const run = (work: Work) => request.mutate(work, { onSuccess: (showNext) => showNext() });
  const unlinked = useAnswer(characters.unlinked, {});

  const own = unlinked.value;
  const namesake = own?.find(
    (character) => character.name.toLocaleLowerCase() === profile?.match.name.toLocaleLowerCase(),
  );
  const listed = choice === NEW_CHARACTER || own?.some(({ characterId }) => characterId === choice);
  const chosen = choice ? (own && listed ? choice : '') : (namesake?.characterId ?? '');

  function forget() {
    setMatches([]);
    setProfile(null);
    setChoice('');
    request.reset();
  }

  return {
    name,
    region,
    matches,
    profile,
    chosen,
    step,
    busy: request.isPending,
    error: request.error?.message,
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
      run(async () => {
        const found = await searchArmory(wanted, region, suggestion);
        if (found.length === 0) {
          throw new Error('No matching character. Check the name, region and server.');
        }
        return () => {
          setMatches(found);
          setStep(1);
        };
      });
    },
    openCharacter: (match: ArmoryMatch) =>
      run(async () => {
        const key = await openArmoryProfile(match);
        return () => {
          setProfile({ key, match });
          setChoice('');
          setStep(2);
        };
      }),
    linkCharacter() {
      if (!profile || !chosen) return;
      run(async () => {
        const isNew = chosen === NEW_CHARACTER;
        const created = await linkArmoryProfile(profile.key, isNew ? undefined : chosen);
        onLinked(isNew ? created : undefined);
        return forget;
      });
    },
    back() {
      request.reset();
      if (step === 0) onCancel?.();
      else setStep(step === 2 ? 1 : 0);
    },
  };
}

export type ArmoryLinkState = ReturnType<typeof useArmoryLink>;
