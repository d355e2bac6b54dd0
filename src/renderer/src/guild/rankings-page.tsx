/*
 * Shows how the followed character's guild ranks by honorable kills: the viewer's own rows first,
 * then the best ten if the answer covers the full roster. The followed character supplies both the
 * game whose classes are looked up and the ids for the board query. One answer feeds both sections
 * through the same row renderer. A total handed to a row makes it read as a place out of that
 * total, and a row without one is highlighted when it is the viewer's.
 */
import { Trophy } from 'lucide-react';
import { rankedSpecialization } from '@/lib/guild-rankings/appearance';
import { getLocale } from '@/lib/locale';
import { type RankedCharacter, rankings } from '../backend/functions/rankings';
import { useAnswer } from '../backend/use-answer';
import { useFollowedCharacter } from '../player/followed-character';
import { cn } from '../ui/cn';
import { ContentRow } from '../ui/content-row';
import { PageSkeleton } from '../ui/flat/skeleton';
import { FillPage } from '../ui/list-detail';
import { localeNumber } from '../ui/locale';
import { Notice } from '../ui/notice';
import { Picture } from '../ui/picture';
import { Section } from '../ui/section';
import { type GameClass, memberClass, useGameClasses } from './game-classes';
import { ClassName, MemberAvatar } from './member-avatar';

/**
 * The cut goes by position and not by place, so it relies on the rows arriving in order of rank.
 */
const TOP = 10;
const FOUR_ROWS = [4];
const trophy = <Trophy className="size-5" />;

/** Scrolls by itself, as every page that fills its place. */
export function RankingsPage() {
  return (
    <FillPage
      // There is no control on it, so that only the arrow keys can scroll it.
      tabIndex={0}
      className="-outline-offset-2 overflow-y-auto overscroll-contain [scrollbar-width:none] *:max-w-180"
    >
      <Rankings />
    </FillPage>
  );
}

function Rankings() {
  const character = useFollowedCharacter();
  const classes = useGameClasses(character?.gameSlug);
  const board = useAnswer(
    rankings.board,
    character && {
      guildId: character.guildId,
      characterId: character.characterId,
      honorOnly: true,
    },
  );
  // Waiting makes sense only with a character to ask about; without one the code goes on to the
  // next check.
  if (character && !board.known) {
    if (board.failed) return <Notice icon={trophy} title="Rankings are temporarily unavailable" />;
    return <PageSkeleton label="Loading rankings" sections={FOUR_ROWS} />;
  }
  // Catches a missing answer as well as an unlinked roster, so that there is a value to take apart
  // below.
  if (!board.value?.connected) {
    return (
      <Notice icon={trophy} title="Battle.net roster required">
        Link the guild’s in-game roster in Guild Settings to see rankings.
      </Notice>
    );
  }
  const { asOf, fullRoster, totalCharacters, rows } = board.value;
  // Taken from all rows before the cut to ten, so a viewer in place 25 still gets a row.
  const own = rows.filter(({ you }) => you);
  const rank = (row: RankedCharacter, total?: number | null) => (
    <RankRow
      key={row.characterId}
      row={row}
      gameClass={memberClass(classes, row.className)}
      total={total}
    />
  );
  return (
    <>
      {asOf !== null && (
        <p className="text-muted text-xs">
          Battle.net · last checked{' '}
          {new Intl.DateTimeFormat(getLocale(), { dateStyle: 'medium' }).format(asOf)}
        </p>
      )}
      <Section title="Your place">
        {own.length > 0 ? (
          own.map((row) => rank(row, totalCharacters))
        ) : (
          <p className="px-3.5 py-3 text-muted text-xs leading-5">
            Your character appears after Battle.net updates its profile and Brevane reads it.
          </p>
        )}
      </Section>
      {fullRoster && (
        <Section title="Top honorable kills">{rows.slice(0, TOP).map((row) => rank(row))}</Section>
      )}
    </>
  );
}

type RankRowProps = { row: RankedCharacter; gameClass: GameClass | null; total?: number | null };

/** Gold, silver and bronze. */
const MEDALS: Readonly<Record<number, string>> = {
  1: 'text-[#f5c542]',
  2: 'text-[#cfd4da]',
  3: 'text-[#dd9360]',
};

/**
 * The medal colour follows the place in either section; from place 4 on it falls back to the
 * foreground colour.
 */
export function RankRow({ row, gameClass, total }: RankRowProps) {
  const { name, className, place, honorableKills, pvpRank, appearance, you } = row;
  const specialization =
    gameClass && rankedSpecialization(gameClass.specializations, appearance?.specialization);
  // A class that the game's list doesn't know is shown by its raw name. A PvP rank of 0 or null
  // leaves a falsy entry, which the filter below drops.
  const details = [gameClass?.label ?? className, pvpRank && `PvP rank ${pvpRank}`];
  // Place 3 gives "#3 of 38" with a total of 38, and plain "#3" when the total is 0, null or left
  // out.
  const placed = total ? `#${place} of ${total}` : `#${place}`;
  return (
    <ContentRow
      icon={<MemberAvatar name={name} imageUrl={appearance?.avatarUrl} gameClass={gameClass} />}
      eyebrow={
        <span className="flex items-center gap-1.5">
          {specialization?.icon && (
            <Picture src={specialization.icon} className="size-3.5 rounded-sm" />
          )}
          {[specialization?.label, ...details].filter(Boolean).join(' · ')}
        </span>
      }
      title={<ClassName name={name} gameClass={gameClass} />}
      detail={
        <>
          <span className={cn('font-bold text-sm', MEDALS[place] ?? 'text-foreground')}>
            {placed}
          </span>
          {` · ${localeNumber(honorableKills)} honorable kills`}
        </>
      }
      // In the list of the best, the viewer's own row.
      selected={!total && you}
    />
  );
}
