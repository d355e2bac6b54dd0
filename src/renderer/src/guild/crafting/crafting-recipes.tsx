import { Search } from 'lucide-react';
import {
  catalogFor,
  craftedItem,
  qualityTextColor,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import type { CraftingRequest } from '../../backend/functions/guild-panel';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { ListDetail } from '../../ui/list-detail';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import type { ClassMap } from '../game-classes';
import { type GuildRecipe, sameCharacter } from './crafting-guild';
import type { ProfiledCrafter } from './crafting-professions';
import { RecipeDetail } from './crafting-recipe-detail';
import { useRecipeCatalogs } from './recipe-catalogs';
import { RecipeIcon } from './recipe-icons';

/** The most recipes that are listed at once. */
export const ROW_LIMIT = 250;

const NAMED_CRAFTERS = 2;

export function matchingRecipes(recipes: readonly GuildRecipe[], search: string) {
  const wanted = search.trim().toLowerCase();
  const matches = ({ name }: { name: string }) => name.toLowerCase().includes(wanted);
  return recipes.filter((recipe) => matches(recipe) || recipe.crafters.some(matches));
}

export function crafterNames({ crafters }: Pick<GuildRecipe, 'crafters'>): string {
  const named = crafters.slice(0, NAMED_CRAFTERS).map(({ name }) => name);
  const more = crafters.length - named.length;
  return `${named.join(', ')}${more > 0 ? ` +${more}` : ''}`;
}

type CraftingRecipesProps = {
  recipes: readonly GuildRecipe[];
  requests: readonly CraftingRequest[];
  characterName: string;
  classes: ClassMap;
  search: string;
  selected: string | null;
  canRequest: boolean;
  onSelect: (key: string) => void;
  onClearSearch: () => void;
  onRequest: (recipe: GuildRecipe) => void;
  onOpenCrafter: (crafter: ProfiledCrafter) => void;
};

export function CraftingRecipes(props: CraftingRecipesProps) {
  const { recipes, requests, characterName, search, selected, onSelect, onClearSearch } = props;
  const matching = matchingRecipes(recipes, search);
  const shown = matching.slice(0, ROW_LIMIT);
  const catalogs = useRecipeCatalogs([...new Set(shown.map(({ profession }) => profession))]);
  const opened = shown.find(({ key }) => key === selected) ?? shown[0];
  if (!opened) {
    return (
      <Notice
        icon={<Search className="size-5" />}
        title="No recipes match"
        action={
          <Button size="sm" onClick={onClearSearch}>
            Clear search
          </Button>
        }
      >
        Nobody in the guild knows a recipe or has a name like that.
      </Notice>
    );
  }
  const count =
    matching.length > ROW_LIMIT ? `First ${ROW_LIMIT} of ${matching.length}` : matching.length;
  return (
    <ListDetail
      detailLabel="Recipe"
      detailKey={opened.key}
      list={
        <Section title="Recipes" badge={<StatusBadge>{count}</StatusBadge>}>
          {shown.map((recipe) => (
            <RecipeRow
              key={recipe.key}
              recipe={recipe}
              catalog={catalogFor(catalogs, recipe.profession)}
              selected={recipe === opened}
              onOpen={() => onSelect(recipe.key)}
            />
          ))}
        </Section>
      }
      detail={
        <RecipeDetail
          recipe={opened}
          characterName={characterName}
          classes={props.classes}
          requested={requests.some(
            ({ itemName, requester }) =>
              itemName === opened.name && sameCharacter(requester, characterName),
          )}
          canRequest={props.canRequest}
          onRequest={props.onRequest}
          onOpenCrafter={props.onOpenCrafter}
        />
      }
    />
  );
}

type RecipeRowProps = {
  recipe: GuildRecipe;
  catalog: RecipeCatalog | null;
  selected: boolean;
  onOpen: () => void;
};

function RecipeRow({ recipe, catalog, selected, onOpen }: RecipeRowProps) {
  const { name, profession } = recipe;
  const quality = craftedItem(catalog, recipeNamed(catalog, name))?.[1];
  return (
    <ContentRow
      icon={<RecipeIcon catalog={catalog} name={name} profession={profession} />}
      eyebrow={profession}
      title={<span style={{ color: qualityTextColor(quality) }}>{name}</span>}
      detail={crafterNames(recipe)}
      selected={selected}
      onOpen={onOpen}
    />
  );
}
