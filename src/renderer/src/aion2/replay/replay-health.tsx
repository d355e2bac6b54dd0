/*
 * Shows health as text and as a bar that follow the replay. Text goes through a hook and is
 * rendered by React, while the bar writes its style straight to the elements through the refs of
 * the scenes. Both take a `read` function that picks the wanted health out of a scene.
 */
import { cn } from '../../ui/cn';
import { useStorePart } from '../../ui/hooks/use-store';
import type { ReplayHealth } from './replay-frame';
import type { ReplayScene, ReplayScenes } from './replay-scenes';

/** Draws a component again only when what it reads of the scenes has changed. */
export function useScene<Value extends string | number>(
  scenes: ReplayScenes,
  read: (scene: ReplayScene) => Value,
) {
  return useStorePart(scenes, read);
}

/** A text that follows the replay, for tooltips: it is only drawn while one is open. */
export function SceneText({
  scenes,
  read,
}: {
  scenes: ReplayScenes;
  read: (scene: ReplayScene) => string;
}) {
  return useScene(scenes, read);
}

export function healthText(health: ReplayHealth | null | undefined) {
  if (!health) return 'HP —';
  // A living player can show 0%: 4 of 1000 rounds down to it, but "Down" needs exactly zero.
  return health.value === 0 ? 'Down' : `${Math.round((health.value * 100) / health.max)}%`;
}

function healthShare(health: ReplayHealth | null | undefined) {
  // Unknown health counts as an empty bar, and a value above the maximum as a full one.
  return health && health.max > 0 ? Math.min(1, health.value / health.max) : 0;
}

function healthColor(share: number) {
  if (share > 0.5) return 'var(--color-success)';
  return share > 0.25 ? 'var(--color-warning)' : 'var(--color-destructive)';
}

interface HealthBarProps {
  scenes: ReplayScenes;
  read: (scene: ReplayScene) => ReplayHealth | null | undefined;
  className?: string;
}

export function HealthBar({ scenes, read, className }: HealthBarProps) {
  return (
    <span
      aria-hidden="true"
      ref={scenes.draw<HTMLElement>((bar, scene) => {
        // Sets unknown health apart from zero, as both leave the bar empty.
        bar.toggleAttribute('data-unknown', !read(scene));
      })}
      className={cn(
        'block h-1 overflow-hidden rounded-full bg-white/15 outline-white/35 data-unknown:bg-transparent data-unknown:outline-1 data-unknown:outline-dashed',
        className,
      )}
    >
      <span
        ref={scenes.draw<HTMLElement>(({ style }, scene) => {
          const share = healthShare(read(scene));
          // The full-width fill is shifted left and clipped by its parent: a share of 0.25 moves
          // it by -75%.
          style.transform = `translateX(${(share - 1) * 100}%)`;
          style.backgroundColor = healthColor(share);
        })}
        className="block h-full rounded-full"
      />
    </span>
  );
}
