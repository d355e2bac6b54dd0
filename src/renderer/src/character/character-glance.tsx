import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { WowSheet } from '../backend/functions/wow-sheet';
import { memberKey } from '../guild/crafting/crafting-guild';
import { ProfessionArt } from '../guild/crafting/recipe-icons';
import { type GameClass, memberClass, useGameClasses } from '../guild/game-classes';
import type { GuildPanelSource } from '../guild/guild-panel-source';
import { ClassName } from '../guild/member-avatar';
import { useGuildData } from '../guild/use-guild-data';
import type { FollowedCharacter } from '../player/followed-character';
import { Skeleton } from '../ui/flat/skeleton';
import { localeNumber } from '../ui/locale';
import { useOwnWowSheet } from './use-own-wow-sheet';

const SHOWN_PROFESSIONS = 4;

interface Profession {
  name: string;
  skill: number;
}

/** The professions of a guild's member, as the guild's data tells them. */
export function professionSkills(
  guildData: GuildPanelSource | undefined,
  characterName: string,
): Profession[] {
  const member = guildData?.members.find(
    ({ name }) => memberKey(name) === memberKey(characterName),
  );
  return member?.profile?.professions ?? [];
}

interface CharacterGlanceProps {
  followed: FollowedCharacter;
  aside?: ReactNode;
  onOpen: () => void;
}

/** A WoW Forever character in one card, which opens its sheet. */
export function CharacterGlance({ followed, aside, onOpen }: CharacterGlanceProps) {
  const { characterId, characterName, guildId, guildName, gameSlug } = followed;
  const { lookup } = useOwnWowSheet(characterId);
  const sheet = lookup.value?.sheet;
  const gameClass = memberClass(useGameClasses(gameSlug), sheet?.className);
  const guildData = useGuildData({
    guildId,
    characterId,
    enabled: gameSlug === 'wow-forever',
    poll: false,
  });
  const awaited = lookup.known ? lookup.value.refreshingSince !== null : !lookup.failed;
  return (
    <button
      type="button"
      className="bv-card flex min-h-24 w-full items-stretch overflow-hidden rounded-2xl text-left transition-colors hover:bg-control-hover/60"
      onClick={onOpen}
    >
      <span
        className="relative block w-28 shrink-0 overflow-hidden bg-deep"
        style={{
          backgroundColor: gameClass?.color
            ? `color-mix(in srgb, ${gameClass.color} 22%, var(--color-deep))`
            : undefined,
        }}
      >
        <Portrait src={sheet?.avatar ?? null} fallback={sheet?.render ?? null} />
      </span>
      <span className="flex min-w-0 flex-1 flex-col justify-center gap-0.5 px-4 py-3">
        {sheet ? (
          <SheetGlance
            sheet={sheet}
            gameClass={gameClass}
            professions={professionSkills(guildData.value, characterName)}
          />
        ) : awaited ? (
          <>
            <Skeleton className="h-5 w-40 max-w-full" />
            <Skeleton className="mt-1 h-3.5 w-56 max-w-full" />
            <span className="mt-1 truncate text-muted text-xs">
              Getting your character from Battle.net…
            </span>
          </>
        ) : (
          <>
            <span className="truncate font-bold font-display text-xl">{characterName}</span>
            <span className="truncate text-muted text-sm">
              {guildName || 'No guild'} · View character sheet
            </span>
          </>
        )}
      </span>
      <span className="flex shrink-0 items-center gap-3 pr-3.5">
        {aside}
        <ChevronRight aria-hidden className="size-4 text-faint" />
      </span>
    </button>
  );
}

interface SheetGlanceProps {
  sheet: WowSheet;
  gameClass: GameClass | null;
  professions: readonly Profession[];
}

function SheetGlance({ sheet, gameClass, professions }: SheetGlanceProps) {
  const { name, guildName, level, race, className, equippedItemLevel, statistics } = sheet;
  return (
    <>
      <span className="flex min-w-0 items-baseline gap-2">
        <ClassName
          name={name}
          gameClass={gameClass}
          className="max-w-full shrink-0 font-bold font-display text-xl"
        />
        {guildName && <span className="truncate text-muted text-sm">{`<${guildName}>`}</span>}
      </span>
      <span className="truncate text-muted text-sm">{`Level ${level} ${race} ${className}`}</span>
      <span className="mt-1 flex flex-wrap items-center gap-x-4 gap-y-1 text-xs empty:hidden">
        {equippedItemLevel !== undefined && <Stat label="Item level" value={equippedItemLevel} />}
        {!!statistics.health && <Stat label="Health" value={localeNumber(statistics.health)} />}
        {professions.slice(0, SHOWN_PROFESSIONS).map((profession) => (
          <span
            key={profession.name}
            title={profession.name}
            className="flex items-center gap-1.5 font-semibold tabular-nums"
          >
            <ProfessionArt name={profession.name} size="size-4" />
            <span className="sr-only">{profession.name}</span>
            {profession.skill}
          </span>
        ))}
      </span>
    </>
  );
}

export function Stat({ label, value }: { label: string; value: ReactNode }) {
  return (
    <span className="flex gap-1.5">
      <span className="text-muted">{label}</span>
      <span className="font-semibold tabular-nums">{value}</span>
    </span>
  );
}

type PortraitProps = { src: string | null; fallback: string | null };

/** The portrait, else head and shoulders of the full picture; it fills its box. */
export function Portrait({ src, fallback }: PortraitProps) {
  const [failed, setFailed] = useState<readonly string[]>([]);
  const shown = [src, fallback].find((address) => address && !failed.includes(address));
  if (!shown) return null;
  return (
    <img
      key={shown}
      src={shown}
      alt=""
      draggable={false}
      className={
        shown === src
          ? 'absolute inset-0 size-full object-cover'
          : 'absolute -top-[10%] left-1/2 h-[220%] w-auto max-w-none -translate-x-1/2'
      }
      onError={() => setFailed((addresses) => [...addresses, shown])}
    />
  );
}
