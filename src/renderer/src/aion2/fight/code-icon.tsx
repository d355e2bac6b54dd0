import { Swords } from 'lucide-react';
import { cn } from '@/lib/utils';
import { Picture } from '../../ui/picture';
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
  const tile = cn(TILE, FAINT_TILE, className);
  return (
    <Picture
      src={icon}
      decoding="async"
      className={cn(TILE, 'bg-black/40 object-cover', className)}
      otherwise={
        basicAttack ? (
          <Swords aria-hidden="true" strokeWidth={1.75} className={cn(tile, 'p-px text-muted')} />
        ) : (
          <span aria-hidden="true" className={tile} />
        )
      }
    />
  );
}
