import { type FormEvent, useRef, useState } from 'react';
import { type CharacterField, characters, type FieldOption } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';
import { useSavedGameSnapshot } from '../player/addon/use-saved-game-snapshot';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { PageSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import { Picture } from '../ui/picture';
import { Radio, RadioGroup } from '../ui/radio-group';
import { FormField, NativeSelect } from '../ui/raised/form-field';
import { Input } from '../ui/raised/input';
import {
  lastPlayedCharacter,
  requiredChoices,
  type ShownChoice,
  shownChoices,
} from './character-fields';
import { focusStep } from './focus-step';

interface CharacterFormProps {
  gameId: string;
  /** In lower case. */
  ownedNames: ReadonlySet<string>;
  onAdded: () => void;
  onBack: () => void;
}

const ONE_SECTION = [3];

export function CharacterForm({ gameId, ...props }: CharacterFormProps) {
  const fields = useAnswer(characters.fields, { gameId });
  if (fields.known) return <LoadedForm gameId={gameId} fields={fields.value} {...props} />;
  return (
    <div className="px-5 py-4">
      {fields.failed ? (
        <LoadFailure
          title="Couldn't load the character form"
          action={<Button onClick={props.onBack}>Back</Button>}
        />
      ) : (
        <PageSkeleton sections={ONE_SECTION} label="Loading the character form" />
      )}
    </div>
  );
}

// Who closes the dialog on the way and opens it again must not make the character a second time.
const ADDING = {
  about: 'new character',
  otherwise: "Couldn't add this character. Try again.",
};

function LoadedForm({
  gameId,
  fields,
  ownedNames,
  onAdded,
  onBack,
}: CharacterFormProps & { fields: readonly CharacterField[] }) {
  const { snapshot } = useSavedGameSnapshot();
  const [typedName, setTypedName] = useState<string | null>(null);
  const [chosen, setChosen] = useState<Record<string, string>>({});
  // When only the following failed, another try must not make another character.
  const created = useRef<string | null>(null);
  const lastPlayed = lastPlayedCharacter(snapshot?.db);
  const suggestion =
    lastPlayed && !ownedNames.has(lastPlayed.name.toLowerCase()) ? lastPlayed : null;
  const shownName = typedName ?? suggestion?.name ?? '';
  const name = shownName.trim();
  const choices = shownChoices(requiredChoices(fields), chosen, suggestion?.hints ?? {});
  const complete = name !== '' && choices.every(({ value }) => value !== '');
  const values = Object.fromEntries(choices.map(({ key, value }) => [key, value]));
  const form = { name, ...values };
  const follow = useOrder(characters.follow, { ...ADDING, form, onDone: onAdded });
  const create = useOrder(characters.create, {
    ...ADDING,
    form,
    onceDone(made, changed) {
      if (!made) return onAdded();
      if (!changed) created.current = made.id;
      void follow.run({ characterId: made.id });
    },
  });
  const { busy } = create;
  const failure = create.failure ?? follow.failure;

  function add(event: FormEvent) {
    event.preventDefault();
    if (!complete) return;
    if (created.current) return void follow.run({ characterId: created.current });
    const level = name === suggestion?.name && suggestion.level;
    const gameData = { ...values, ...(level && { 'stats.level': level }) };
    // Once the account has the name, it is suggested no more, and another try still needs it all.
    setTypedName(name);
    setChosen(values);
    void create.run({ gameId, name, gameData });
  }

  return (
    <form ref={focusStep} aria-label="Character details" noValidate onSubmit={add}>
      {/* The keyboard brings its fields out from under the footer. */}
      <div className="flex flex-col gap-4 px-5 py-4 **:scroll-mb-18">
        <p className="text-pretty text-muted text-sm">
          {suggestion
            ? `Filled in from ${suggestion.name}, the character you last played. Check it before you add it.`
            : 'Your character as it is in game. With the addon installed (Settings), this fills in from your last session.'}
        </p>
        <FormField label="Name">
          <Input
            maxLength={50}
            autoComplete="off"
            spellCheck={false}
            disabled={busy}
            value={shownName}
            onChange={(event) => setTypedName(event.currentTarget.value)}
          />
        </FormField>
        {choices.map((choice) => (
          <Choice
            key={choice.key}
            choice={choice}
            disabled={busy}
            onChange={(value) => setChosen((current) => ({ ...current, [choice.key]: value }))}
          />
        ))}
      </div>
      <div className="sticky bottom-0 flex items-center gap-3 border-t bg-card px-5 py-3">
        <p role={failure ? 'alert' : undefined} className="min-w-0 flex-1 text-destructive text-xs">
          {failure}
        </p>
        <Button variant="ghost" disabled={busy} onClick={onBack}>
          Back
        </Button>
        <Button type="submit" variant="primary" disabled={busy || !complete}>
          {busy ? 'Adding…' : 'Add character'}
        </Button>
      </div>
    </form>
  );
}

interface ChoiceProps {
  choice: ShownChoice;
  disabled: boolean;
  onChange: (value: string) => void;
}

function Choice({ choice, disabled, onChange }: ChoiceProps) {
  const { label, options, value, follows } = choice;
  if (options.some(({ icon }) => icon)) {
    return <ChoiceTiles {...{ label, options, value, disabled, onChange }} />;
  }
  const waits = follows && options.length === 0;
  return (
    <FormField label={label}>
      <NativeSelect
        className="w-full"
        disabled={disabled || options.length === 0}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      >
        <option value="" disabled>
          {waits ? `Choose a ${follows.name} first` : 'Choose'}
        </option>
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </NativeSelect>
    </FormField>
  );
}

interface ChoiceTilesProps {
  label: string;
  options: readonly FieldOption[];
  value: string;
  disabled: boolean;
  onChange: (value: string) => void;
}

export function ChoiceTiles({ label, options, value, disabled, onChange }: ChoiceTilesProps) {
  return (
    <fieldset disabled={disabled} className="min-w-0 disabled:opacity-50">
      <legend className="mb-1.5 font-medium text-sm">{label}</legend>
      <RadioGroup aria-label={label} className="grid grid-cols-3 gap-2">
        {options.map((option) => (
          <Radio
            key={option.value}
            checked={option.value === value}
            className={cn(
              'flex min-w-0 items-center gap-2 rounded-xl border px-2.5 py-2 text-left text-sm transition-colors',
              option.value === value
                ? 'border-primary bg-primary/10 font-medium'
                : 'border-input bg-control hover:border-white/20 hover:bg-control-hover',
            )}
            onClick={() => onChange(option.value)}
          >
            {option.icon && (
              <Picture src={option.icon} className="size-7 shrink-0 rounded-md object-cover" />
            )}
            <span className="truncate">{option.label}</span>
          </Radio>
        ))}
      </RadioGroup>
    </fieldset>
  );
}
