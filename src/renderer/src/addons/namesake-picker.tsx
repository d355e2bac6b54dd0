import { Check } from 'lucide-react';
import type { AdmissionChoice } from '../backend/functions/admission';
import { type ClassMap, memberClass, useGameClasses } from '../guild/game-classes';
import { ClassName, MemberAvatar } from '../guild/member-avatar';
import { wowForeverAddon } from '../player/addon/game-addons';
import { cn } from '../ui/cn';
import { Radio, RadioGroup } from '../ui/radio-group';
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
  return (
    <RadioGroup aria-label={label} className="flex flex-col gap-1.5">
      {choices.map((choice) => {
        const { lead, rest } = choiceLines(choice);
        const gameClass = memberClass(classes, choice.className);
        const selected = choice.characterId === chosenId;
        return (
          <Radio
            key={choice.characterId}
            checked={selected}
            disabled={disabled}
            className={cn(
              'flex items-center gap-3 rounded-xl border px-3 py-2 text-left transition-colors',
              selected ? 'border-primary bg-accent' : 'border-input',
              disabled ? 'opacity-50' : !selected && 'hover:bg-control-hover',
            )}
            onClick={() => onChoose(choice.characterId)}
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
          </Radio>
        );
      })}
    </RadioGroup>
  );
}
