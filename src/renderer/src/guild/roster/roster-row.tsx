import type { MemberDirectoryEntry } from '../../backend/functions/members';
import { ContentRow } from '../../ui/content-row';
import { AreaTip } from '../../ui/tip-area';
import { ProfessionArt } from '../crafting/recipe-icons';
import type { GameClass } from '../game-classes';
import { ClassName, MemberAvatar } from '../member-avatar';
import { MemberBadges } from './member-badges';
import { characterSummary, professionNames } from './roster-entries';

const MOST_PROFESSIONS = 2;

type RosterRowProps = {
  entry: MemberDirectoryEntry;
  gameClass: GameClass | null;
  selected: boolean;
  onOpen: () => void;
};

export function RosterRow({ entry, gameClass, selected, onOpen }: RosterRowProps) {
  const { characterName, imageUrl, username, itemLevel, isMain, status, gameSlug } = entry;
  const professions =
    gameSlug === 'wow-forever' ? professionNames(entry).slice(0, MOST_PROFESSIONS) : [];
  const facts = [username, itemLevel !== null && `Item level ${itemLevel}`].filter(Boolean);
  const nothing = facts.length === 0 && professions.length === 0;
  return (
    <ContentRow
      icon={<MemberAvatar name={characterName} imageUrl={imageUrl} gameClass={gameClass} />}
      eyebrow={characterSummary(entry)}
      badge={(!isMain || status !== 'active') && <MemberBadges entry={entry} />}
      title={<ClassName name={characterName} gameClass={gameClass} />}
      detail={
        <span className="flex items-center gap-2">
          <span className="truncate">{nothing ? 'No professions listed' : facts.join(' · ')}</span>
          <ProfessionIcons names={professions} />
        </span>
      }
      selected={selected}
      onOpen={onOpen}
    />
  );
}

export function ProfessionIcons({ names }: { names: readonly string[] }) {
  if (names.length === 0) return null;
  return (
    <span className="flex shrink-0 gap-1">
      {names.map((name) => (
        <AreaTip key={name} content={name}>
          <span role="img" aria-label={name}>
            <ProfessionArt name={name} size="size-4" />
          </span>
        </AreaTip>
      ))}
    </span>
  );
}
