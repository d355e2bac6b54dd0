import { useState } from 'react';
import {
  catalogFor,
  craftedItem,
  qualityTextColor,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import {
  type BattleNetProfession,
  type MemberDirectoryEntry,
  members,
} from '../../backend/functions/members';
import { useAnswer } from '../../backend/use-answer';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { Skeleton } from '../../ui/flat/skeleton';
import { SegmentedControl } from '../../ui/segmented-control';
import { knownRecipes } from '../roster/roster-entries';
import { useRecipeCatalogs } from './recipe-catalogs';
import { RecipeIcon } from './recipe-icons';

const SEARCH_LIMIT = 100;

export interface PickedRecipe {
  name: string;
  profession: string;
}

type RecipesDialogProps = {
  guildId: string;
  entry: MemberDirectoryEntry;
  professions: readonly BattleNetProfession[];
  initialProfession: string;
  /** Without it, the recipes can only be read. */
  onPick?: ((recipe: PickedRecipe) => void) | null;
  onPickOther?: (() => void) | null;
  onClose: () => void;
};

/** What a member can craft, one profession at a time. */
export function RecipesDialog(props: RecipesDialogProps) {
  const { guildId, entry, professions, initialProfession, onPick, onPickOther, onClose } = props;
  const [profession, setProfession] = useState(initialProfession);
  const [search, setSearch] = useState('');
  return (
    <Dialog
      title={onPick ? `Ask ${entry.characterName} to craft` : entry.characterName}
      hint={
        onPick
          ? 'Pick what you need. They get a notification and can claim it.'
          : 'Recipes Battle.net lists for this character.'
      }
      onClose={onClose}
      footer={
        onPick && (
          <>
            <p className="min-w-0 flex-1 text-muted text-xs leading-5">
              Not listed? Name any item instead.
            </p>
            <Button size="sm" variant="ghost" onClick={() => onPickOther?.()}>
              Something else
            </Button>
          </>
        )
      }
    >
      <div className="sticky top-0 z-10 flex flex-col gap-3 border-b bg-card px-5 py-3">
        {professions.length > 1 && (
          <SegmentedControl
            label="Profession"
            value={profession}
            options={professions.map(({ name, recipeCount }) => ({
              value: name,
              label: `${name} · ${recipeCount}`,
            }))}
            onChange={(next) => {
              setProfession(next);
              setSearch('');
            }}
          />
        )}
        <DataTableSearchField
          key={profession}
          value={search}
          placeholder="Search recipes"
          maxLength={SEARCH_LIMIT}
          onValueChange={setSearch}
        />
      </div>
      <Recipes
        guildId={guildId}
        membershipId={entry.membershipId}
        profession={profession}
        search={search.trim().toLowerCase()}
        onPick={onPick ?? null}
      />
    </Dialog>
  );
}

type RecipesProps = {
  guildId: string;
  membershipId: string;
  profession: string;
  search: string;
  onPick: ((recipe: PickedRecipe) => void) | null;
};

function Recipes({ guildId, membershipId, profession, search, onPick }: RecipesProps) {
  const answer = useAnswer(members.recipes, { guildId, membershipId });
  const catalog = catalogFor(useRecipeCatalogs([profession]), profession);
  if (!answer.known) {
    if (answer.failed) return <Remark>Couldn't load recipes. Try again in a moment.</Remark>;
    return (
      <div role="status" aria-label="Loading recipes" className="flex flex-col gap-2 px-5 py-4">
        {[0, 1, 2].map((row) => (
          <Skeleton key={row} className="h-9" />
        ))}
      </div>
    );
  }
  const names = (knownRecipes(answer.value).get(profession) ?? [])
    .filter((name) => name.toLowerCase().includes(search))
    .sort((one, other) => one.localeCompare(other));
  if (names.length === 0) {
    return <Remark>{search ? 'No recipes match.' : 'No recipes listed yet.'}</Remark>;
  }
  return (
    <ul className="flex flex-col p-2">
      {names.map((name) => (
        <li key={name}>
          {onPick ? (
            <button
              type="button"
              // The margin keeps those that the keyboard goes back to below the search.
              className={`${LINE} scroll-mt-28 -outline-offset-2 transition-colors hover:bg-control-hover`}
              onClick={() => onPick({ name, profession })}
            >
              <RecipeLine name={name} profession={profession} catalog={catalog} />
              <span className="shrink-0 font-medium text-muted text-xs">Request</span>
            </button>
          ) : (
            <div className={LINE}>
              <RecipeLine name={name} profession={profession} catalog={catalog} />
            </div>
          )}
        </li>
      ))}
    </ul>
  );
}

const LINE = 'flex w-full items-center gap-3 rounded-lg px-3 py-1.5 text-left';

type RecipeLineProps = PickedRecipe & { catalog: RecipeCatalog | null };

function RecipeLine({ name, profession, catalog }: RecipeLineProps) {
  const [, quality] = craftedItem(catalog, recipeNamed(catalog, name)) ?? [];
  return (
    <>
      <RecipeIcon catalog={catalog} name={name} profession={profession} size="size-7" />
      <span
        className="min-w-0 flex-1 truncate text-sm"
        style={{ color: qualityTextColor(quality) }}
      >
        {name}
      </span>
    </>
  );
}

function Remark({ children }: { children: string }) {
  return <p className="px-5 py-6 text-muted text-sm">{children}</p>;
}
