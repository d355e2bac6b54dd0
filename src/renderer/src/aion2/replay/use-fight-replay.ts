import { useEffect, useState } from 'react';
import { observedSeconds } from '@/lib/aion2-combat/intervals';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { FightSelection } from '@/shared/fights/aion2-fight-entries';
import { createFightReplay, type FightReplay, storedReplaySpeed } from './fight-replay';

interface FightReplayOptions {
  detail: CombatDetail;
  /** This fight can be played back. */
  offered: boolean;
  /** It is opened at a place that always has a replay, playing or not. */
  needed: boolean;
}

interface Running extends FightSelection {
  replay: FightReplay;
}

/** The replay of the fight that is shown. Another fight never goes on with it. */
export function useFightReplay(
  { sourceKey, scope, startedAt }: FightSelection,
  { detail, offered, needed }: FightReplayOptions,
) {
  const [running, setRunning] = useState<Running | null>(null);
  const applies =
    offered &&
    running?.sourceKey === sourceKey &&
    running.scope === scope &&
    running.startedAt === startedAt;
  let replay = applies ? running.replay : null;

  // Left before it was played or moved, it would show the other places an empty fight.
  const [wasNeeded, setWasNeeded] = useState(needed);
  if (wasNeeded !== needed) {
    setWasNeeded(needed);
    if (!needed && replay?.position() === 0 && !replay.playing()) replay = null;
  }

  function begin() {
    const next = createFightReplay({
      duration: observedSeconds(detail),
      speed: storedReplaySpeed(),
    });
    setRunning({ sourceKey, scope, startedAt, replay: next });
    return next;
  }

  // In the same render as the fight changes, so that the bar stays and doesn't take the focus.
  if (!replay && offered && needed) replay = begin();
  else if (!replay && running) setRunning(null);

  useEffect(() => () => replay?.stop(), [replay]);

  return { replay, play: () => begin().play(), exit: () => setRunning(null) };
}
