import { Hammer, Lock } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { Awaiting } from '../../backend/awaiting';
import { type FollowedCharacter, useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { useNowMinute } from '../../ui/hooks/use-now';
import { useOpening } from '../../ui/hooks/use-opening';
import { useStore } from '../../ui/hooks/use-store';
import { FillPage } from '../../ui/list-detail';
import { Notice } from '../../ui/notice';
import { SegmentedControl } from '../../ui/segmented-control';
import { useGameClasses } from '../game-classes';
import { useGuildData } from '../use-guild-data';
import { CrafterProfileDialog } from './crafter-profile-dialog';
import {
  type CraftingGuild,
  craftingGuild,
  type GuildRecipe,
  knownRecipes,
  type MemberRecipes,
  professionCoverage,
  sameCharacter,
} from './crafting-guild';
import { CraftingProfessions } from './crafting-professions';
import { CraftingRecipes } from './crafting-recipes';
import { type CrafterChoice, CraftingRequestDialog } from './crafting-request-dialog';
import { CraftingRequests } from './crafting-requests';
import { type CraftingView, craftingView } from './crafting-view';
import { useMemberRecipes } from './use-member-recipes';

const hammer = <Hammer className="size-5" />;
const SIX_ROWS = [6];
const SEARCH_LIMIT = 100;

export function CraftingPage() {
  const character = useFollowedCharacter();
  return (
    <FillPage>
      {character ? (
        <GuildCrafting key={`${character.guildId}:${character.characterId}`} {...character} />
      ) : (
        <Notice icon={hammer} title="No guild to craft for">
          Follow a WoW Forever character in a guild from the menu.
        </Notice>
      )}
    </FillPage>
  );
}

const VIEWS: readonly { value: CraftingView; label: string }[] = [
  { value: 'professions', label: 'Professions' },
  { value: 'recipes', label: 'Recipes' },
  { value: 'requests', label: 'Requests' },
];

const SEARCH_LABELS = { recipes: 'Search recipes or crafters', requests: 'Search requests' };

interface RequestForm {
  recipe: Pick<GuildRecipe, 'name' | 'profession'> | null;
  crafters: CrafterChoice[];
}

type Profile = { characterId: string; name: string };

const NO_RECIPES: MemberRecipes[] = [];

const hasProfessions = (members: CraftingGuild['members']) =>
  members.some(({ professions }) => professions.length > 0);

export function GuildCrafting(character: FollowedCharacter) {
  const { guildId, guildName, characterId, characterName, gameSlug } = character;
  const asked = useStore(craftingView);
  const [chosen, setChosen] = useState<CraftingView>('professions');
  const view = asked ?? chosen;
  const [search, setSearch] = useState('');
  const [profession, setProfession] = useState<string | null>(null);
  const [recipeKey, setRecipeKey] = useState<string | null>(null);
  const [requestId, setRequestId] = useState<string | null>(null);
  const form = useOpening<RequestForm>();
  const profile = useOpening<Profile>();

  const classes = useGameClasses(gameSlug);
  const now = useNowMinute();
  const { answer: rights, can } = useGuildPermissions(guildId);
  const panel = useGuildData({ guildId, characterId });
  const guild = useMemo(() => panel.value && craftingGuild(panel.value), [panel.value]);
  const details = useMemberRecipes(
    guildId,
    characterId,
    guild?.profilesRevision ?? null,
    guild?.battleNetLinked === true && can('view_members'),
  );
  const members = guild?.members;
  const known = details.value ?? NO_RECIPES;
  const coverage = useMemo(() => professionCoverage(members ?? [], known), [members, known]);
  const recipes = useMemo(() => knownRecipes(members ?? [], known), [members, known]);
  const people = useMemo(
    () =>
      new Map(
        known.flatMap((member) => (member.characterId ? [[member.characterId, member]] : [])),
      ),
    [known],
  );

  function pickView(next: CraftingView) {
    craftingView.set(null);
    setChosen(next);
    setSearch('');
  }

  function requestFrom({ name, profession, crafters }: GuildRecipe) {
    const choices = crafters.flatMap((crafter): CrafterChoice[] =>
      crafter.characterId !== null && !sameCharacter(crafter.name, characterName)
        ? [{ characterId: crafter.characterId, name: crafter.name, professions: [profession] }]
        : [],
    );
    form.open({ recipe: { name, profession }, crafters: choices });
  }

  function requestsView({ craftingUsable, requests, members }: CraftingGuild) {
    if (!craftingUsable) {
      return (
        <Notice icon={hammer} title="Crafting requests are off">
          A guild leader can turn on Crafting in Settings → Modules on Brevane.
        </Notice>
      );
    }
    if (!can('view_crafting_requests')) {
      return (
        <Locked title="Requests are for some ranks">
          Your rank in {guildName || 'this guild'} can't see crafting requests.
        </Locked>
      );
    }
    return (
      <CraftingRequests
        guildId={guildId}
        characterName={characterName}
        requests={requests}
        members={members}
        people={people}
        classes={classes}
        onOpenPerson={(id, name) => profile.open({ characterId: id, name })}
        search={search}
        selected={requestId}
        onSelect={setRequestId}
        onClearSearch={() => setSearch('')}
        canCreate={can('create_crafting_requests')}
        canManage={can('manage_crafting')}
        onCreate={() => form.open({ recipe: null, crafters: [] })}
        now={now}
      />
    );
  }

  function recipesView({ battleNetLinked, craftingUsable, requests }: CraftingGuild) {
    if (!battleNetLinked) {
      return (
        <Notice icon={hammer} title="No recipes yet">
          Known recipes come from Battle.net. Link the guild to Battle.net in its settings on
          Brevane to see who can make what.
        </Notice>
      );
    }
    if (!details.known) {
      return (
        <Awaiting
          answer={details}
          label="Loading recipes"
          sections={SIX_ROWS}
          failure="Couldn't load the guild's recipes"
          again
        />
      );
    }
    if (recipes.length === 0) {
      return (
        <Notice icon={hammer} title="No recipes yet">
          Battle.net hasn't sent anyone's known recipes yet. They show here after the next roster
          sync.
        </Notice>
      );
    }
    return (
      <CraftingRecipes
        recipes={recipes}
        requests={requests}
        characterName={characterName}
        classes={classes}
        search={search}
        selected={recipeKey}
        canRequest={craftingUsable && can('create_crafting_requests')}
        onSelect={setRecipeKey}
        onClearSearch={() => setSearch('')}
        onRequest={requestFrom}
        onOpenCrafter={profile.open}
      />
    );
  }

  function body() {
    if (!guild || !rights.known) {
      const awaited = panel.known ? rights : panel;
      return (
        !awaited.known && (
          <Awaiting
            answer={awaited}
            label="Loading crafting"
            sections={SIX_ROWS}
            failure="Couldn't load the guild's crafting"
            again
          />
        )
      );
    }
    if (view === 'requests') return requestsView(guild);
    if (!can('view_members')) {
      return (
        <Locked title="The roster is for some ranks">
          Your rank in {guildName || 'this guild'} can't see members, so their professions stay
          hidden.
        </Locked>
      );
    }
    if (!hasProfessions(guild.members)) return <NothingSynced linked={guild.battleNetLinked} />;
    if (view === 'recipes') return recipesView(guild);
    return (
      <CraftingProfessions
        coverage={coverage}
        characterName={characterName}
        classes={classes}
        selected={profession}
        onSelect={setProfession}
        onOpenCrafter={profile.open}
      />
    );
  }

  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <SegmentedControl label="Crafting view" value={view} options={VIEWS} onChange={pickView} />
        {view !== 'professions' && (
          <DataTableSearchField
            value={search}
            placeholder={SEARCH_LABELS[view]}
            maxLength={SEARCH_LIMIT}
            containerClassName="min-w-40 max-w-72 flex-1"
            onDraftChange={setSearch}
            onValueChange={setSearch}
          />
        )}
      </div>
      {body()}
      {form.opened && (
        <CraftingRequestDialog
          guildId={guildId}
          guildName={guildName}
          recipe={form.opened.recipe}
          crafterChoices={form.opened.crafters}
          onClose={form.close}
          onPosted={() => pickView('requests')}
        />
      )}
      {profile.opened && (
        <CrafterProfileDialog
          guildId={guildId}
          guildName={guildName}
          viewerCharacterId={characterId}
          crafter={profile.opened}
          onClose={profile.close}
        />
      )}
    </>
  );
}

function NothingSynced({ linked }: { linked: boolean }) {
  return (
    <Notice icon={hammer} title="No professions yet">
      {linked
        ? "Nobody's professions have come in from Battle.net yet. They show here after the next roster sync."
        : 'Professions come from Battle.net. Link the guild to Battle.net in its settings on Brevane to see who crafts what.'}
    </Notice>
  );
}

function Locked({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Notice icon={<Lock className="size-5" />} title={title}>
      {children}
    </Notice>
  );
}
