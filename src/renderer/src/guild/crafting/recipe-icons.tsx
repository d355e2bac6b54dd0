import { useState } from 'react';
import {
  craftedItem,
  professionImage,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import { wowForeverIconUrl } from '@/lib/wow-forever-recipes';
import { wowQualityColor } from '@/lib/wow-quality-colors';
import { cn } from '../../ui/cn';

const SQUARE = 'size-9';
/** As round as the box that a row has for its icon, whatever the size. */
const FRAME = 'block shrink-0 overflow-hidden rounded-[22%] bg-deep';
const NO_QUALITY_COLOR = '#5c5c5c';

type ProfessionArtProps = {
  name: string;
  /** For a profession that nobody has. */
  muted?: boolean;
  /** The class of its size. */
  size?: string;
};

export function ProfessionArt({ name, muted = false, size = SQUARE }: ProfessionArtProps) {
  const picture = professionImage(name);
  return (
    <span className={cn(FRAME, size)}>
      {picture && (
        <img
          src={picture}
          alt=""
          loading="lazy"
          draggable={false}
          className={cn('size-full object-cover', muted && 'opacity-40 grayscale')}
        />
      )}
    </span>
  );
}

type GameIconProps = {
  iconId: number | null | undefined;
  quality: string | null | undefined;
  /** Its picture stands in for an icon that isn't there. */
  profession: string;
  size?: string;
};

/** An item's or a recipe's icon, framed in the colour of its quality. */
export function GameIcon({ iconId, quality, profession, size = SQUARE }: GameIconProps) {
  const [failed, setFailed] = useState<number | null>(null);
  if (!iconId || iconId === failed) return <ProfessionArt name={profession} size={size} />;
  const known = quality && Object.hasOwn(wowQualityColor, quality);
  return (
    <span
      className={cn(FRAME, 'border', size)}
      style={{ borderColor: known ? wowQualityColor[quality] : NO_QUALITY_COLOR }}
    >
      <img
        src={wowForeverIconUrl(iconId)}
        alt=""
        loading="lazy"
        draggable={false}
        className="size-full object-cover"
        onError={() => setFailed(iconId)}
      />
    </span>
  );
}

type RecipeIconProps = {
  catalog: RecipeCatalog | null | undefined;
  name: string;
  profession: string;
  size?: string;
};

export function RecipeIcon({ catalog, name, profession, size }: RecipeIconProps) {
  const recipe = recipeNamed(catalog, name);
  const [, quality, itemIcon] = craftedItem(catalog, recipe) ?? [];
  return (
    <GameIcon
      iconId={itemIcon ?? recipe?.[4]}
      quality={quality}
      profession={profession}
      size={size}
    />
  );
}
