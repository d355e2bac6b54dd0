import { Swords } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/lib/utils';
import type { skillLabel } from '../meter/combat-labels';

const TILE = 'shrink-0 rounded-[3px]';
const FAINT_TILE = 'bg-white/8';

type CodeIconProps = {
  label: Pick<ReturnType<typeof skillLabel>, 'icon' | 'basicAttack'>;
  /** With the icon's size. */
  className?: string;
};

/** The picture beside the name of a skill or an effect; without one, a tile keeps its place. */
export function CodeIcon({ label: { icon, basicAttack }, className }: CodeIconProps) {
  const [failed, setFailed] = useState<string | null>(null);
  if (icon && icon !== failed) {
    return (
      <img
        src={icon}
        alt=""
        loading="lazy"
        decoding="async"
        onError={() => setFailed(icon)}
        className={cn(TILE, 'bg-black/40 object-cover', className)}
      />
    );
  }
  if (basicAttack) {
    return (
      <Swords
        aria-hidden="true"
        strokeWidth={1.75}
        className={cn(TILE, FAINT_TILE, 'p-px text-muted', className)}
      />
    );
  }
  return <span aria-hidden="true" className={cn(TILE, FAINT_TILE, className)} />;
}
