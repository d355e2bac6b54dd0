import type { CharacterObservation } from '@/shared/channels/account';
import { characterLinkSuggestion } from '@/shared/readings/observed-character';
import { pushedStore } from '../../ui/hooks/pushed-store';
import { useStorePart } from '../../ui/hooks/use-store';

// The main window and the overlay's windows each have one of the two.
const bridge = () => window.bvVantor ?? window.bvOverlay;

/** An invitation is judged once, when the observation comes, and holds until the next one. */
const received = (observation: CharacterObservation | null) => ({
  observation,
  invitation: characterLinkSuggestion(observation, Date.now()),
});

const store = pushedStore(
  async () => received(await bridge().characterObservation()),
  (listener) => bridge().onCharacterObservation((observation) => listener(received(observation))),
);

export const followCharacterObservation = store.subscribe;

/** Null until somebody follows the observation. */
export const currentCharacterObservation = () => store.current()?.observation ?? null;

/** The own character as it was last seen in the game. */
export function useCharacterObservation(): CharacterObservation | null {
  return useStorePart(store, (latest) => latest?.observation ?? null);
}

export function useLinkInvitation() {
  return useStorePart(store, (latest) => latest?.invitation ?? null);
}
