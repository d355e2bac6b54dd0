import type { CSSProperties, ReactNode } from 'react';
import {
  catalogItem,
  craftedItem,
  qualityTextColor,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import { Button } from '../../ui/flat/button';
import { Panel, Section, SectionHeader } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import type { ClassMap } from '../game-classes';
import { type GuildRecipe, sameCharacter } from './crafting-guild';
import { CrafterRows, type ProfiledCrafter } from './crafting-professions';
import { useRecipeCatalog } from './recipe-catalogs';
import { GameIcon, RecipeIcon } from './recipe-icons';

type RecipeDetailProps = {
  recipe: GuildRecipe;
  characterName: string;
  classes: ClassMap;
  /** The viewer already asked for it. */
  requested: boolean;
  canRequest: boolean;
  onRequest: (recipe: GuildRecipe) => void;
  onOpenCrafter: (crafter: ProfiledCrafter) => void;
};

export function RecipeDetail(props: RecipeDetailProps) {
  const { recipe, characterName, classes, requested, canRequest, onRequest, onOpenCrafter } = props;
  const { name, profession, crafters } = recipe;
  const { data: catalog, isPending } = useRecipeCatalog(profession);
  const info = recipeNamed(catalog, name);
  const [itemName, quality] = craftedItem(catalog, info) ?? [];
  const product = itemName && itemName !== name ? itemName : null;
  const count = info?.[2] ?? 1;
  const others = crafters.some((crafter) => !sameCharacter(crafter.name, characterName));
  return (
    <div className="flex flex-col gap-6">
      <section aria-label={name} className="flex flex-col gap-2.5">
        <SectionHeader
          title="Recipe"
          action={
            canRequest &&
            others && (
              <Button
                size="sm"
                variant="primary"
                disabled={requested}
                onClick={() => onRequest(recipe)}
              >
                {requested ? 'Requested' : 'Request a craft'}
              </Button>
            )
          }
        />
        <Panel>
          <div
            className="bv-lead flex items-center gap-3 px-3.5 py-4"
            style={{ '--lead': qualityTextColor(quality) } as CSSProperties}
          >
            <RecipeIcon catalog={catalog} name={name} profession={profession} />
            <div className="min-w-0">
              <h3 className="wrap-anywhere font-display font-semibold text-lg">
                <span style={{ color: qualityTextColor(quality) }}>{product ?? name}</span>
                {count > 1 && <span className="text-muted"> ×{count}</span>}
              </h3>
              <p className="wrap-anywhere text-muted text-xs">
                {[product && `From ${name}`, info?.[0], profession].filter(Boolean).join(' · ')}
              </p>
            </div>
          </div>
        </Panel>
      </section>
      {!isPending && (
        <Section title="Materials">
          <Reagents catalog={catalog ?? null} recipe={recipe} />
        </Section>
      )}
      <Section title="Who can craft it" badge={<StatusBadge>{crafters.length}</StatusBadge>}>
        <CrafterRows
          crafters={crafters}
          characterName={characterName}
          classes={classes}
          onOpen={onOpenCrafter}
        />
      </Section>
    </div>
  );
}

type ReagentsProps = {
  catalog: RecipeCatalog | null;
  recipe: Pick<GuildRecipe, 'name' | 'profession'>;
};

export function Reagents({ catalog, recipe }: ReagentsProps) {
  const reagents = recipeNamed(catalog, recipe.name)?.[3];
  if (!reagents) {
    return <Remark>The game data doesn't list this recipe's reagents yet.</Remark>;
  }
  if (reagents.length === 0) return <Remark>No reagents.</Remark>;
  return reagents.map(([itemId, count], place) => {
    const [name = `Item ${itemId}`, quality, iconId] = catalogItem(catalog, itemId) ?? [];
    return (
      <div key={place} className="flex items-center gap-3 px-3.5 py-2 text-sm">
        <GameIcon iconId={iconId} quality={quality} profession={recipe.profession} size="size-7" />
        <span
          className="min-w-0 flex-1 truncate"
          title={name}
          style={{ color: qualityTextColor(quality) }}
        >
          {name}
        </span>
        <span className="text-muted tabular-nums">×{count}</span>
      </div>
    );
  });
}

function Remark({ children }: { children: ReactNode }) {
  return <p className="px-3.5 py-3 text-muted text-sm">{children}</p>;
}
