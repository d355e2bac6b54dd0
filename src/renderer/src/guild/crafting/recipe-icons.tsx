import {
  craftedItem,
  professionImage,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import { wowForeverIconUrl } from '@/lib/wow-forever-recipes';
import { wowQualityColor } from '@/lib/wow-quality-colors';
import { cn } from '../../ui/cn';
import { Picture } from '../../ui/picture';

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
  return (
    <span className={cn(FRAME, size)}>
      <Picture
        src={professionImage(name)}
        className={cn('size-full object-cover', muted && 'opacity-40 grayscale')}
      />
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
  const art = <ProfessionArt name={profession} size={size} />;
  if (!iconId) return art;
  const known = quality && Object.hasOwn(wowQualityColor, quality);
  return (
    <Picture
      src={wowForeverIconUrl(iconId)}
      className={cn(FRAME, 'border object-cover', size)}
      style={{ borderColor: known ? wowQualityColor[quality] : NO_QUALITY_COLOR }}
      otherwise={art}
    />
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
