import { useEffect, useEffectEvent, useRef } from 'react';
import type { Destination } from '@/shared/app-destination';
import { characterGameFeatures } from '@/shared/game-features';
import { incomingTradeCode } from '../market/incoming-trade-code';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import type { WorkspaceView } from './workspace-view';

/** Follows the main process to where it leads: notifications, the overlay and links start there. */
export function useWorkspaceDestinations(workspace: WorkspaceView) {
  const { loading, character } = workspace.player;
  const unknown = loading && !character;
  /** Asked for before anybody could tell who is followed, on which depends where it leads. */
  const waiting = useRef<Destination>(undefined);

  const open = useEffectEvent((destination: Destination) => {
    const { kind } = destination;
    const waits = unknown && (kind === 'character' || kind === 'crafting-requests');
    waiting.current = waits ? destination : undefined;
    if (waits) return;
    const { openPlace, openActivity, openLoot, openCraftingRequests } = workspace;
    switch (destination.kind) {
      case 'character': {
        // The overlay's offer is about the character in the game. Beside one of another game that is
        // followed, only home shows it.
        const { guides } = characterGameFeatures(workspace.player.character?.gameSlug ?? null);
        return guides ? openPlace('character', { character: 'details' }) : openPlace('home');
      }
      case 'notifications':
      case 'account':
        return openPlace(destination.kind);
      case 'overlay-settings':
        return openPlace('overlay');
      case 'addons':
        return openPlace('account', { account: 'addon' });
      case 'crafting-requests':
        return openCraftingRequests(destination.guildId);
      case 'trade-board':
        incomingTradeCode.set(destination.code);
        return openPlace('market');
      case 'activity':
        return openActivity(destination.activityId);
      case 'loot':
        // Since the system told of it, another character may have been followed.
        return openLoot(destination.lootKind, destination.id, destination.guildId);
    }
  });

  useEffect(() => {
    if (!unknown && waiting.current) open(waiting.current);
  }, [unknown]);

  useMountEffect(() => {
    const bridge = window.bvVantor;
    let mounted = true;
    const openGuides = () => bridge.showFights({ tab: 'guides' });

    const stopDestinations = bridge.onOpenDestination(open);
    const stopGuides = bridge.onGuideHandoff(openGuides);
    bridge.takePendingDestination().then(
      (pending) => mounted && pending && open(pending),
      () => {},
    );
    bridge.pendingGuide().then(
      (guide) => mounted && guide && openGuides(),
      () => {},
    );
    return () => {
      mounted = false;
      stopDestinations();
      stopGuides();
    };
  });
}
