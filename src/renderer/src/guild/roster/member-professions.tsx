import type { ReactNode } from 'react';
import type { MemberDirectoryEntry } from '../../backend/functions/members';
import { cn } from '../../ui/cn';
import { counted } from '../../ui/counted';
import { Button } from '../../ui/flat/button';
import { Section } from '../../ui/section';
import { ProfessionArt } from '../crafting/recipe-icons';

type MemberProfessionsProps = {
  entry: MemberDirectoryEntry;
  onOpenRecipes: (profession: string) => void;
};

export function MemberProfessions({ entry, onOpenRecipes }: MemberProfessionsProps) {
  const { battleNetProfessions, wowProfessions } = entry;
  if (battleNetProfessions.length === 0 && wowProfessions.length === 0) return null;
  return (
    <Section title="Professions">
      {battleNetProfessions.length === 0
        ? wowProfessions.map((name) => <ProfessionRow key={name} name={name} />)
        : battleNetProfessions.map(({ name, skill, max, recipeCount }) => (
            <ProfessionRow
              key={name}
              name={name}
              skill={{ value: skill, max }}
              detail={recipeCount > 0 ? counted(recipeCount, 'recipe') : null}
            >
              {recipeCount > 0 ? (
                <Button
                  size="sm"
                  variant="ghost"
                  aria-description={name}
                  className="w-20"
                  onClick={() => onOpenRecipes(name)}
                >
                  Recipes
                </Button>
              ) : (
                <span className="w-20 shrink-0" />
              )}
            </ProfessionRow>
          ))}
    </Section>
  );
}

type ProfessionRowProps = {
  name: string;
  skill?: { value: number; max: number } | null;
  detail?: string | null;
  children?: ReactNode;
};

export function ProfessionRow({ name, skill, detail, children }: ProfessionRowProps) {
  return (
    <div className="flex items-center gap-3 px-3.5 py-2.5">
      <ProfessionArt name={name} />
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline justify-between gap-3">
          <span className="truncate text-sm">{name}</span>
          {skill && (
            <span className="text-muted text-xs tabular-nums">
              {skill.value}/{skill.max}
            </span>
          )}
        </div>
        {skill && skill.max > 0 && <SkillMeter label={`${name} skill`} {...skill} />}
        {detail && <p className="text-faint text-xs leading-5">{detail}</p>}
      </div>
      {children}
    </div>
  );
}

function SkillMeter({ label, value, max }: { label: string; value: number; max: number }) {
  const share = Math.max(0, Math.min(1, value / max));
  return (
    // biome-ignore lint/a11y/useSemanticElements: the browser draws its own meters in its own way
    <div
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={max}
      aria-valuenow={value}
      className="my-1 h-1 overflow-hidden rounded-full bg-raised"
    >
      <div
        className={cn('h-full rounded-full', share === 1 ? 'bg-success' : 'bg-primary')}
        style={{ width: `${share * 100}%` }}
      />
    </div>
  );
}
