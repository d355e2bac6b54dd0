import { rezoziradudu_skillperformance_direct4 } from 'generated/messages';

interface SkillPart {
  skillCode: number;
  /** Damage over time, as opposed to direct damage. */
  dot: boolean;
}

/** What one part of a skill is called among the others. */
export function partLabel({ skillCode, dot }: SkillPart, parts: readonly SkillPart[]) {
  const kind = dot ? 'DoT' : rezoziradudu_skillperformance_direct4();
  const alike = parts.filter((part) => part.dot === dot);
  return alike.length > 1 ? `${kind} #${skillCode}` : kind;
}

/** A tooltip that the tip area around these views shows; screen readers need none. */
export function tip(text: string) {
  return { 'data-tip': text, 'aria-description': text };
}

export interface SkillIdentity {
  name: string;
  icon: string | null;
}

/** A skill's name after its picture. */
export function SkillName({ identity }: { identity: SkillIdentity }) {
  return (
    <span className="inline-flex min-w-0 items-center gap-1.5">
      {identity.icon && (
        <img
          key={identity.icon}
          src={identity.icon}
          alt=""
          onError={({ currentTarget }) => {
            currentTarget.hidden = true;
          }}
          className="size-4 shrink-0 rounded-sm object-cover"
        />
      )}
      <span className="truncate">{identity.name}</span>
    </span>
  );
}
