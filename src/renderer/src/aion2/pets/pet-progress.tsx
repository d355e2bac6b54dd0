import type { PetCatalogEntry } from '@/lib/aion2-pets/catalog';
import type { PetProgress } from '@/lib/aion2-pets/hunting';
import { aion2PetIconUrl } from '@/lib/aion2-pets/icons';
import { cn } from '../../ui/cn';
import { ItemIcon } from '../farming/farming-loot';
import { MAX_LEVEL } from './pet-list';

interface SoulBarProps {
  progress: PetProgress | null;
  /** Gives the width. */
  className: string;
}

/** How far a pet is towards its next level. */
export function SoulBar({ progress, className }: SoulBarProps) {
  const maxed = progress?.level === MAX_LEVEL;
  const filled = maxed ? 1 : progress ? Math.min(progress.points / progress.threshold, 1) : 0;
  return (
    <span className={cn('flex flex-col gap-0.5 text-2xs text-muted tabular-nums', className)}>
      {progress ? (
        <span className="flex justify-between leading-none">
          <span>Lv {progress.level}</span>
          <span>{maxed ? 'Max' : `${progress.points}/${progress.threshold}`}</span>
        </span>
      ) : (
        <span className="text-faint leading-none">Not read</span>
      )}
      <span className="h-1 overflow-hidden rounded-full bg-black/40">
        <span
          className={cn('block h-full rounded-full', maxed ? 'bg-success' : 'bg-warning')}
          style={{ width: `${filled * 100}%` }}
        />
      </span>
    </span>
  );
}

interface PetIconProps {
  pet: PetCatalogEntry;
  /** Gives the size. */
  className: string;
}

export function PetIcon({ pet: { petId, name }, className }: PetIconProps) {
  return <ItemIcon icon={aion2PetIconUrl(petId)} name={name} className={className} />;
}
