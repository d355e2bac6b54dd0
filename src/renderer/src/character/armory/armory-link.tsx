import { ChevronRight } from 'lucide-react';
import { useId } from 'react';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { FormField, NativeSelect } from '../../ui/raised/form-field';
import { Input } from '../../ui/raised/input';
import { Panel } from '../../ui/section';
import { focusStep } from '../focus-step';
import { armoryRegionLabel, directoryRegions, guideClassLabel } from './armory-labels';
import type { ArmoryMatch, ArmorySuggestion } from './armory-link-requests';
import { CharacterChoice } from './character-choice';
import { type ArmoryLinkState, NEW_CHARACTER, useArmoryLink } from './use-armory-link';

const STEPS = [
  {
    label: 'Find',
    title: 'Find your character',
    hint: 'Search the AION 2 Armory by name and region.',
  },
  {
    label: 'Character',
    title: 'Which one is yours?',
    hint: 'Characters the Armory has under that name.',
  },
  {
    label: 'Confirm',
    title: 'Confirm the link',
    hint: 'Its class, server and Armory profile come from the game.',
  },
] as const;

interface ArmoryLinkProps {
  /** Called with the id of the character that the link made, if it made one. */
  onLinked: (createdCharacterId?: string) => void;
  suggestion?: ArmorySuggestion | null;
  onCancel?: () => void;
  framed?: boolean;
}

/** Ties a character of the account to its profile in the game's Armory. */
export function ArmoryLink({
  onLinked,
  suggestion = null,
  onCancel,
  framed = true,
}: ArmoryLinkProps) {
  const link = useArmoryLink({ suggestion, onLinked, onCancel });
  const searchForm = useId();
  const steps = (
    <>
      <Header step={link.step} />
      {link.step === 0 && <SearchForm id={searchForm} link={link} />}
      {link.step === 1 && <Matches link={link} />}
      {link.step === 2 && link.profile && <Confirmation link={link} match={link.profile.match} />}
      <Footer link={link} searchForm={searchForm} />
    </>
  );
  return (
    <section aria-label="Link character">
      {framed ? <Panel>{steps}</Panel> : <div className="divide-y divide-border">{steps}</div>}
    </section>
  );
}

function Header({ step }: { step: ArmoryLinkState['step'] }) {
  const { title, hint } = STEPS[step];
  return (
    <header className="flex flex-wrap items-start justify-between gap-x-4 gap-y-1 px-5 py-4">
      <div className="min-w-0">
        <h3 className="font-semibold text-sm">{title}</h3>
        <p className="text-muted text-xs leading-5">{hint}</p>
      </div>
      <ol aria-label="Progress" className="flex text-faint text-xs leading-5">
        {STEPS.map(({ label }, index) => (
          <li
            key={label}
            aria-current={index === step ? 'step' : undefined}
            className="not-first:before:px-1.5 not-first:before:font-normal not-first:before:text-faint not-first:before:content-['/'_/_''] aria-[current]:font-semibold aria-[current]:text-foreground"
          >
            <span className={cn(index < step && 'text-muted')}>{label}</span>
          </li>
        ))}
      </ol>
    </header>
  );
}

function SearchForm({ id, link }: { id: string; link: ArmoryLinkState }) {
  return (
    <form
      ref={focusStep}
      id={id}
      className="grid grid-cols-2 gap-4 px-5 py-4"
      onSubmit={(event) => {
        event.preventDefault();
        link.searchCharacters();
      }}
    >
      <FormField label="Character name">
        <Input
          maxLength={40}
          autoComplete="off"
          spellCheck={false}
          disabled={link.busy}
          value={link.name}
          onChange={(event) => link.changeName(event.currentTarget.value)}
        />
      </FormField>
      <FormField label="Region">
        <NativeSelect
          className="w-full"
          disabled={link.busy}
          value={link.region}
          onChange={(event) => link.changeRegion(event.target.value)}
        >
          {directoryRegions.map((code) => (
            <option key={code} value={code}>
              {armoryRegionLabel(code)}
            </option>
          ))}
        </NativeSelect>
      </FormField>
    </form>
  );
}

function matchDetail({ classId, serverName, region }: ArmoryMatch) {
  return [guideClassLabel(classId), serverName, armoryRegionLabel(region)].join(' · ');
}

function Matches({ link }: { link: ArmoryLinkState }) {
  return (
    <div ref={focusStep} className="max-h-80 divide-y divide-border overflow-y-auto">
      {link.matches.map((match) => (
        <button
          key={`${match.region}:${match.serverId}:${match.characterId}`}
          type="button"
          disabled={link.busy}
          className="flex w-full items-center gap-3 px-5 py-3 text-left -outline-offset-2 transition-colors enabled:hover:bg-control-hover/60 disabled:opacity-50"
          onClick={() => link.openCharacter(match)}
        >
          <MatchName match={match} />
          <ChevronRight aria-hidden className="size-4 shrink-0 text-faint" />
        </button>
      ))}
    </div>
  );
}

function MatchName({ match }: { match: ArmoryMatch }) {
  return (
    <span className="min-w-0 flex-1">
      <span className="block truncate font-semibold text-sm">{match.name}</span>
      <span className="block truncate text-muted text-xs">{matchDetail(match)}</span>
    </span>
  );
}

function Confirmation({ link, match }: { link: ArmoryLinkState; match: ArmoryMatch }) {
  const { chosen, busy, unlinked, chooseCharacter } = link;
  const disabled = busy || !unlinked.known;
  const choice = (value: string) => ({
    group: 'armory-character',
    value,
    disabled,
    selected: chosen === value,
    onSelect: () => chooseCharacter(value),
  });
  return (
    <div ref={focusStep} className="flex flex-col gap-4 px-5 py-4">
      <MatchName match={match} />
      <fieldset disabled={disabled} className="min-w-0">
        <legend className="mb-2 font-medium text-sm">Connect to</legend>
        <div className="grid grid-cols-2 gap-2">
          {unlinked.value?.map(({ characterId, name, guildNames }) => (
            <CharacterChoice
              key={characterId}
              {...choice(characterId)}
              name={name}
              detail={guildNames.join(', ') || 'No guild'}
            />
          ))}
          <CharacterChoice
            {...choice(NEW_CHARACTER)}
            name="New character"
            detail="Without a guild"
          />
        </div>
      </fieldset>
      {!unlinked.known && !unlinked.failed && (
        <p role="status" className="text-muted text-xs">
          Loading your characters…
        </p>
      )}
      {!unlinked.known && unlinked.failed && (
        <div className="flex items-center gap-3">
          <p role="alert" className="text-destructive text-xs">
            Could not load your existing characters.
          </p>
          <Button size="sm" onClick={unlinked.retry}>
            Retry
          </Button>
        </div>
      )}
      {chosen && (
        <p className="text-muted text-xs leading-5">
          {chosen === NEW_CHARACTER
            ? 'Creates a new character in your account without joining a guild.'
            : 'Keeps your guilds and history. Updates class, server and Armory profile. Guild class roles may change.'}
        </p>
      )}
    </div>
  );
}

function Footer({ link, searchForm }: { link: ArmoryLinkState; searchForm: string }) {
  const { step, busy, error, name, chosen } = link;
  return (
    <footer className="flex items-center gap-3 px-5 py-3">
      <p
        role={error ? 'alert' : undefined}
        className="min-w-0 flex-1 text-destructive text-xs leading-5"
      >
        {error}
      </p>
      <Button
        variant="ghost"
        aria-label={step === 0 ? 'Cancel linking' : undefined}
        disabled={busy}
        onClick={link.back}
      >
        {step === 0 ? 'Cancel' : 'Back'}
      </Button>
      {step === 0 && (
        <Button type="submit" form={searchForm} variant="primary" disabled={busy || !name.trim()}>
          {busy ? 'Searching…' : 'Search Armory'}
        </Button>
      )}
      {step === 2 && (
        <Button variant="primary" disabled={busy || !chosen} onClick={link.linkCharacter}>
          {busy ? 'Linking…' : 'Confirm link'}
        </Button>
      )}
    </footer>
  );
}
