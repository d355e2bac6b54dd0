import { members } from '../backend/functions/members';
import { useAnswer } from '../backend/use-answer';
import { memberClass, useGameClasses } from '../guild/game-classes';
import { MemberDetail } from '../guild/roster/member-detail';
import type { FollowedCharacter } from '../player/followed-character';
import { useGuildPermissions } from '../player/use-guild-permissions';
import { Skeleton } from '../ui/flat/skeleton';
import { LiveText } from '../ui/live-text';
import { LoadFailure } from '../ui/load-failure';
import { Section } from '../ui/section';
import { WowPaperDollArt } from './sheet/paper-doll-slots';
import { WowCharacterSheetPanel } from './sheet/wow-character-sheet-panel';
import { useOwnWowSheet } from './use-own-wow-sheet';

/** The pictures lie beside the page, wherever that was loaded from. */
export const bundledArt = (path: string) => `.${path}`;

/** The followed WoW Forever character with all that it wears, and its place in the guild. */
export function WowCharacterSheetPage({ followed }: { followed: FollowedCharacter }) {
  const { characterId, characterName, guildId, guildName, gameSlug } = followed;
  const { lookup, refresh } = useOwnWowSheet(characterId);
  const canSeeMembers = useGuildPermissions(guildId).can('view_members');
  const member = useAnswer(
    members.entry,
    canSeeMembers ? { guildId, memberCharacterId: characterId } : null,
  );
  const entry = member.value;
  const classes = useGameClasses(gameSlug);
  return (
    <div className="@container">
      <div className="grid items-start gap-6 @5xl:grid-cols-[minmax(0,1fr)_minmax(18rem,24rem)] @5xl:has-[>:only-child]:grid-cols-1">
        <Section title="Gear and stats">
          <div className="p-4">
            {!lookup.known && lookup.failed ? (
              <p className="text-muted text-sm">
                Couldn't load your character sheet. Try again in a moment.
              </p>
            ) : (
              <WowPaperDollArt value={bundledArt}>
                <WowCharacterSheetPanel
                  state={lookup.value}
                  refresh={refresh}
                  characterName={characterName}
                />
              </WowPaperDollArt>
            )}
            <LiveText className="mt-3 text-muted text-xs">{refresh.notice}</LiveText>
          </div>
        </Section>
        {entry ? (
          <MemberDetail
            guildId={guildId}
            guildName={guildName}
            viewerCharacterId={characterId}
            entry={entry}
            gameClass={memberClass(classes, entry.characterClass ?? lookup.value?.sheet?.className)}
            canManage={false}
            canKick={false}
          />
        ) : !member.known && member.failed ? (
          <LoadFailure title="Couldn't load your guild profile" />
        ) : (
          !member.known && canSeeMembers && <MemberSkeleton />
        )}
      </div>
    </div>
  );
}

function MemberSkeleton() {
  return (
    <div className="bv-card flex items-center gap-3 rounded-2xl p-4">
      <Skeleton className="size-12 shrink-0 rounded-full" />
      <div className="flex flex-1 flex-col gap-2">
        <Skeleton className="h-4 w-2/3" />
        <Skeleton className="h-3 w-1/2" />
      </div>
    </div>
  );
}
