import { Check } from 'lucide-react';
import { type KeyboardEvent, useRef } from 'react';
import type { AdmissionChoice } from '../backend/functions/admission';
import { type ClassMap, memberClass, useGameClasses } from '../guild/game-classes';
import { ClassName, MemberAvatar } from '../guild/member-avatar';
import { wowForeverAddon } from '../player/addon/game-addons';
import { cn } from '../ui/cn';
import { levelAndClass, whereabouts } from './in-game-admission';

/** A choice on two lines; where nothing is known of the character itself, its realm leads. */
export function choiceLines(choice: AdmissionChoice): { lead: string; rest: string } {
  const lead = levelAndClass(choice);
  const rest = whereabouts(choice);
  return lead ? { lead, rest } : { lead: rest, rest: '' };
}

interface SavedCharacter {
  savedClass: string | null;
  savedLevel: number | null;
}

export function matchesSave(
  { className, level }: AdmissionChoice,
  { savedClass, savedLevel }: SavedCharacter,
  classes: ClassMap,
): boolean {
  const saved = memberClass(classes, savedClass);
  const sameClass = saved !== null && memberClass(classes, className)?.label === saved.label;
  return sameClass && savedLevel !== null && savedLevel === level;
}

const STEPS: Partial<Record<string, number>> = {
  ArrowDown: 1,
  ArrowRight: 1,
  ArrowUp: -1,
  ArrowLeft: -1,
};

type NamesakePickerProps = SavedCharacter & {
  label: string;
  choices: readonly AdmissionChoice[];
  chosenId: string | undefined;
  disabled: boolean;
  onChoose: (characterId: string) => void;
};

/** Which of several characters of one name is meant. */
export function NamesakePicker({
  label,
  choices,
  chosenId,
  disabled,
  onChoose,
  ...saved
}: NamesakePickerProps) {
  const classes = useGameClasses(wowForeverAddon.id);
  const group = useRef<HTMLDivElement>(null);
  const chosen = choices.findIndex(({ characterId }) => characterId === chosenId);

  function move(event: KeyboardEvent) {
    const step = STEPS[event.key];
    const radios = [...(group.current?.querySelectorAll<HTMLElement>('[role="radio"]') ?? [])];
    const from = radios.indexOf(document.activeElement as HTMLElement);
    if (!step || disabled || from < 0) return;
    event.preventDefault();
    const next = (from + step + radios.length) % radios.length;
    radios[next]?.focus();
    if (choices[next]) onChoose(choices[next].characterId);
  }

  return (
    <div
      ref={group}
      role="radiogroup"
      aria-label={label}
      aria-disabled={disabled}
      className="flex flex-col gap-1.5"
      onKeyDown={move}
    >
      {choices.map((choice, index) => {
        const { lead, rest } = choiceLines(choice);
        const gameClass = memberClass(classes, choice.className);
        const selected = index === chosen;
        return (
          // biome-ignore lint/a11y/useSemanticElements: a radio input can't hold a picture
          <button
            key={choice.characterId}
            type="button"
            role="radio"
            aria-checked={selected}
            aria-disabled={disabled}
            tabIndex={index === Math.max(chosen, 0) ? 0 : -1}
            className={cn(
              'flex items-center gap-3 rounded-xl border px-3 py-2 text-left transition-colors',
              selected ? 'border-primary bg-accent' : 'border-input',
              disabled ? 'opacity-50' : !selected && 'hover:bg-control-hover',
            )}
            onClick={() => disabled || onChoose(choice.characterId)}
          >
            <MemberAvatar name={lead} imageUrl={null} gameClass={gameClass} />
            <span className="min-w-0 flex-1">
              <span className="flex items-baseline gap-2">
                <ClassName name={lead} gameClass={gameClass} className="font-semibold text-sm" />
                {matchesSave(choice, saved, classes) && (
                  <span className="shrink-0 text-faint text-xs">Matches your save</span>
                )}
              </span>
              {rest && <span className="block truncate text-muted text-xs">{rest}</span>}
            </span>
            <span
              aria-hidden
              className={cn(
                'grid size-5 shrink-0 place-items-center rounded-full border',
                selected && 'border-primary bg-primary text-primary-foreground',
              )}
            >
              {selected && <Check className="size-3" />}
            </span>
          </button>
        );
      })}
    </div>
  );
}
