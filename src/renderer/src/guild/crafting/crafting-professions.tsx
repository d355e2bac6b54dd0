import { ContentRow } from '../../ui/content-row';
import { counted } from '../../ui/counted';
import { ListDetail } from '../../ui/list-detail';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { type ClassMap, memberClass } from '../game-classes';
import { ClassName, MemberAvatar } from '../member-avatar';
import { type Crafter, type ProfessionCoverage, sameCharacter } from './crafting-guild';
import { ProfessionArt } from './recipe-icons';

export { counted as plural };

export function recipeCount(count: number): string | null {
  return count > 0 ? counted(count, 'recipe') : null;
}

type CraftingProfessionsProps = {
  coverage: readonly ProfessionCoverage[];
  characterName: string;
  classes: ClassMap;
  selected: string | null;
  onSelect: (profession: string) => void;
  onOpenCrafter: (crafter: ProfiledCrafter) => void;
};

export function CraftingProfessions(props: CraftingProfessionsProps) {
  const { coverage, characterName, classes, selected, onSelect, onOpenCrafter } = props;
  const covered = coverage.filter(({ crafters }) => crafters.length > 0);
  const opened = covered.find(({ name }) => name === selected) ?? covered[0];
  return (
    <ListDetail
      detailLabel="Crafters"
      detailKey={opened?.name}
      list={
        <Section
          title="Professions"
          badge={<StatusBadge>{`${covered.length} of ${coverage.length} covered`}</StatusBadge>}
        >
          {coverage.map((profession) => (
            <ProfessionRow
              key={profession.name}
              profession={profession}
              selected={profession === opened}
              onOpen={() => onSelect(profession.name)}
            />
          ))}
        </Section>
      }
      detail={
        opened && (
          <Section
            title={opened.name}
            badge={<StatusBadge>{counted(opened.crafters.length, 'crafter')}</StatusBadge>}
          >
            <CrafterRows
              crafters={opened.crafters}
              characterName={characterName}
              classes={classes}
              onOpen={onOpenCrafter}
            />
          </Section>
        )
      }
    />
  );
}

type ProfessionRowProps = {
  profession: ProfessionCoverage;
  selected: boolean;
  onOpen: () => void;
};

function ProfessionRow({ profession, selected, onOpen }: ProfessionRowProps) {
  const { name, crafters } = profession;
  const [best] = crafters;
  if (!best) {
    return (
      <ContentRow
        icon={<ProfessionArt name={name} muted />}
        title={<span className="text-faint">{name}</span>}
        detail="Nobody yet"
      />
    );
  }
  const facts = [
    counted(crafters.length, 'crafter'),
    `Best ${best.skill} by ${best.name}`,
    recipeCount(profession.recipeCount),
  ];
  return (
    <ContentRow
      icon={<ProfessionArt name={name} />}
      title={name}
      detail={facts.filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={onOpen}
    />
  );
}

/** One whose profile can be opened. */
export type ProfiledCrafter = Crafter & { characterId: string };

const hasProfile = (crafter: Crafter): crafter is ProfiledCrafter => crafter.characterId !== null;

type Viewed = {
  characterName: string;
  classes: ClassMap;
  onOpen: (crafter: ProfiledCrafter) => void;
};

export function CrafterRows({ crafters, ...viewed }: Viewed & { crafters: readonly Crafter[] }) {
  return crafters.map((crafter) => <CrafterRow key={crafter.name} crafter={crafter} {...viewed} />);
}

type CrafterRowProps = Viewed & { crafter: Crafter };

export function CrafterRow({ crafter, characterName, classes, onOpen }: CrafterRowProps) {
  const { name, skill, max, avatarUrl } = crafter;
  const gameClass = memberClass(classes, crafter.characterClass);
  return (
    <ContentRow
      icon={<MemberAvatar name={name} imageUrl={avatarUrl} gameClass={gameClass} />}
      eyebrow={`Skill ${skill}${max > 0 ? `/${max}` : ''}`}
      title={
        <span className="flex items-center gap-2">
          <ClassName name={name} gameClass={gameClass} />
          {sameCharacter(name, characterName) && <StatusBadge tone="primary">You</StatusBadge>}
        </span>
      }
      detail={recipeCount(crafter.recipeCount)}
      onOpen={hasProfile(crafter) ? () => onOpen(crafter) : undefined}
    />
  );
}
