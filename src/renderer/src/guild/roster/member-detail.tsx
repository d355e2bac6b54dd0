import { Hammer } from 'lucide-react';
import { type CSSProperties, type ReactNode, useState } from 'react';
import type {
  BattleNetProfession,
  MemberDirectoryEntry,
  MemberRole,
} from '../../backend/functions/members';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { DiscordLogo } from '../../ui/brand-mark';
import { Button } from '../../ui/flat/button';
import { Skeleton } from '../../ui/flat/skeleton';
import { useNowMinute } from '../../ui/hooks/use-now';
import { useOpening } from '../../ui/hooks/use-opening';
import { LiveText } from '../../ui/live-text';
import { FactRow } from '../../ui/raised/fact-row';
import { Section } from '../../ui/section';
import { calendarDate, timeAgo } from '../../ui/time';
import { CraftingRequestDialog } from '../crafting/crafting-request-dialog';
import { type PickedRecipe, RecipesDialog } from '../crafting/member-recipes-dialog';
import type { GameClass } from '../game-classes';
import { ClassName, MemberAvatar } from '../member-avatar';
import { useGuildData } from '../use-guild-data';
import { MemberBadges } from './member-badges';
import { MemberManagement } from './member-management';
import { MemberProfessions } from './member-professions';
import { talentClass } from './member-talent-picks';
import { MemberTalentsDialog } from './member-talents-dialog';
import { characterSummary, memberTalents, talentsByMember } from './roster-entries';
import { WhisperButton } from './whisper-button';

export type MemberDetailProps = {
  guildId: string;
  guildName: string;
  /** The viewer. */
  viewerCharacterId: string;
  entry: MemberDirectoryEntry;
  gameClass: GameClass | null;
  canManage: boolean;
  canKick: boolean;
};

type CraftingDialog =
  | { kind: 'recipes'; profession: string; picking: boolean }
  | { kind: 'request'; recipe: PickedRecipe | null };

export function MemberDetail(props: MemberDetailProps) {
  const { guildId, guildName, viewerCharacterId, entry, gameClass, canManage, canKick } = props;
  const inWowForever = entry.gameSlug === 'wow-forever';
  const self = entry.characterId === viewerCharacterId;
  const { can } = useGuildPermissions(guildId);
  const panel = useGuildData({
    guildId,
    characterId: viewerCharacterId,
    enabled: inWowForever,
    poll: false,
  });
  const dialog = useOpening<CraftingDialog>();
  const [askedFor, setAskedFor] = useState<string | null>(null);

  const crafts = entry.battleNetProfessions.filter(({ recipeCount }) => recipeCount > 0);
  const canAsk =
    !self &&
    entry.status === 'active' &&
    crafts.length > 0 &&
    panel.value?.craftingUsable === true &&
    can('create_crafting_requests');
  const showRecipes = (profession: string) =>
    dialog.open({ kind: 'recipes', profession, picking: canAsk });

  return (
    <div className="flex flex-col gap-6">
      <Profile entry={entry} gameClass={gameClass}>
        {inWowForever && !self && entry.status !== 'unlinked' && (
          <div className="flex flex-wrap items-center gap-2 px-3.5 py-3">
            {canAsk && (
              <Button size="sm" variant="primary" onClick={() => showRecipes(crafts[0]!.name)}>
                <Hammer aria-hidden className="size-3.5" />
                Request a craft
              </Button>
            )}
            <WhisperButton name={entry.characterName} />
            <LiveText className="w-full text-muted text-xs leading-5">
              {askedFor && `Asked for ${askedFor}. They'll get a notification.`}
            </LiveText>
          </div>
        )}
      </Profile>
      {inWowForever && <MemberProfessions entry={entry} onOpenRecipes={showRecipes} />}
      {inWowForever && (
        <Talents
          guildId={guildId}
          viewerCharacterId={viewerCharacterId}
          entry={entry}
          panel={panel}
        />
      )}
      <MemberManagement
        guildId={guildId}
        guildName={guildName}
        entry={entry}
        canManage={canManage}
        canKick={canKick}
      />
      <CraftingDialogs
        guildId={guildId}
        guildName={guildName}
        entry={entry}
        crafts={crafts}
        dialog={dialog}
        onPosted={setAskedFor}
      />
    </div>
  );
}

type CraftingDialogsProps = {
  guildId: string;
  guildName: string;
  entry: MemberDirectoryEntry;
  crafts: readonly BattleNetProfession[];
  dialog: ReturnType<typeof useOpening<CraftingDialog>>;
  onPosted: (item: string) => void;
};

/** First the choice of a recipe, then the request itself. */
function CraftingDialogs(props: CraftingDialogsProps) {
  const { guildId, guildName, entry, crafts, dialog, onPosted } = props;
  const { opened, open, close } = dialog;
  const request = (recipe: PickedRecipe | null) => open({ kind: 'request', recipe });
  if (opened?.kind === 'recipes') {
    return (
      <RecipesDialog
        guildId={guildId}
        entry={entry}
        professions={crafts}
        initialProfession={opened.profession}
        onPick={opened.picking ? request : null}
        onPickOther={opened.picking ? () => request(null) : null}
        onClose={close}
      />
    );
  }
  if (opened?.kind !== 'request') return null;
  return (
    <CraftingRequestDialog
      guildId={guildId}
      guildName={guildName}
      recipe={opened.recipe}
      crafter={{
        characterId: entry.characterId,
        name: entry.characterName,
        professions: crafts.map(({ name }) => name),
      }}
      onClose={close}
      onPosted={onPosted}
    />
  );
}

type ProfileProps = {
  entry: MemberDirectoryEntry;
  gameClass: GameClass | null;
  /** How to reach the member. */
  children: ReactNode;
};

function Profile({ entry, gameClass, children }: ProfileProps) {
  const { characterName, imageUrl, username, joinedAt, lastActivity, itemLevel, roles } = entry;
  const now = useNowMinute();
  return (
    <Section title="Profile" badge={<MemberBadges entry={entry} />}>
      <div
        className="bv-lead flex items-center gap-4 p-4"
        style={{ '--lead': gameClass?.color } as CSSProperties}
      >
        <MemberAvatar name={characterName} imageUrl={imageUrl} gameClass={gameClass} size="lg" />
        <div className="min-w-0 flex-1">
          <ClassName
            name={characterName}
            gameClass={gameClass}
            className="font-bold font-display text-xl"
          />
          <p className="truncate text-muted text-xs leading-5">
            {characterSummary(entry) || 'No class set'}
          </p>
          <p className="flex min-w-0 items-center gap-1.5 text-muted text-xs leading-5">
            <span role="img" aria-label="Discord">
              <DiscordLogo className="size-3.5" />
            </span>
            <span className="truncate">{username || 'Unknown player'}</span>
          </p>
        </div>
      </div>
      {children}
      <dl className="divide-y divide-border">
        <FactRow label="Joined" value={calendarDate(joinedAt)} />
        <FactRow
          label="Last activity"
          value={lastActivity === null ? 'None yet' : timeAgo(lastActivity, now)}
        />
        {itemLevel !== null && <FactRow label="Item level" value={itemLevel} />}
        <FactRow label="Roles" value={roles.length > 0 ? <Roles roles={roles} /> : 'None'} />
      </dl>
    </Section>
  );
}

function Roles({ roles }: { roles: readonly MemberRole[] }) {
  return (
    <span className="flex flex-wrap justify-end gap-1.5">
      {roles.map(({ id, name, color }) => (
        <span
          key={id}
          className="inline-flex h-5 max-w-full items-center gap-1.5 rounded-full bg-raised px-2 text-xs"
        >
          <span
            aria-hidden
            className="size-1.5 shrink-0 rounded-full"
            style={{ backgroundColor: color || undefined }}
          />
          <span className="truncate">{name}</span>
        </span>
      ))}
    </span>
  );
}

type TalentsProps = {
  guildId: string;
  viewerCharacterId: string;
  entry: MemberDirectoryEntry;
  panel: ReturnType<typeof useGuildData>;
};

function Talents({ guildId, viewerCharacterId, entry, panel }: TalentsProps) {
  const dialog = useOpening<'talents'>();
  const summary = panel.known
    ? memberTalents(talentsByMember(panel.value), entry.characterName)
    : null;
  const hasTrees = talentClass(entry.characterClass) !== null;
  if (!panel.known && !panel.failed) {
    return (
      <Section title="Talents">
        <div role="status" aria-label="Loading talents" className="px-3.5 py-3">
          <Skeleton className="h-4 w-2/3" />
        </div>
      </Section>
    );
  }
  if (!summary && !hasTrees) return null;
  return (
    <Section
      title="Talents"
      action={
        hasTrees && (
          <Button
            size="sm"
            variant="ghost"
            className="-mr-3"
            onClick={() => dialog.open('talents')}
          >
            View trees
          </Button>
        )
      }
    >
      {summary ? (
        <dl className="divide-y divide-border">
          {summary.trees.map(({ name, points }) => (
            <FactRow key={name} label={name} value={points} />
          ))}
        </dl>
      ) : (
        <p className="px-3.5 py-3 text-muted text-xs leading-5">
          {!panel.known
            ? "Couldn't load Battle.net talents."
            : "Battle.net hasn't listed talents for this character."}
        </p>
      )}
      {dialog.opened && (
        <MemberTalentsDialog
          guildId={guildId}
          viewerCharacterId={viewerCharacterId}
          entry={entry}
          fetchedAt={summary?.fetchedAt ?? null}
          onClose={dialog.close}
        />
      )}
    </Section>
  );
}
