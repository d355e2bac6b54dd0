import { Check, Route } from 'lucide-react';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { characters } from '../../backend/functions/characters';
import { useAnswer } from '../../backend/use-answer';
import { CharacterAvatar } from '../../ui/character-avatar';
import { Button } from '../../ui/flat/button';
import { Section } from '../../ui/section';
import { armoryRegionLabel } from './armory-labels';

interface CharacterArmoryProps {
  characterId: string;
  characterName: string;
  onLink: () => void;
  /** Null while the overlay is off, which shows them. */
  onDaevanion: (() => void) | null;
}

const ROW = 'flex min-h-14 items-center gap-3 px-3.5 py-3';

/** Whether an AION 2 character is linked to its Armory profile, and what the link is good for. */
export function CharacterArmory({
  characterId,
  characterName,
  onLink,
  onDaevanion,
}: CharacterArmoryProps) {
  const linked = useAnswer(characters.linked, {});
  if (!linked.known && linked.failed) {
    return (
      <Section title="Armory">
        <div className={ROW}>
          <p role="alert" className="min-w-0 flex-1 text-destructive text-sm">
            Could not check your Armory link.
          </p>
          <Button size="sm" onClick={linked.retry}>
            Retry
          </Button>
        </div>
      </Section>
    );
  }
  if (!linked.known) {
    return (
      <Section title="Armory">
        <p role="status" className={`${ROW} text-muted text-sm`}>
          Checking Armory link…
        </p>
      </Section>
    );
  }

  const link = linked.value.find((character) => character.characterId === characterId);
  const server = aion2ArmoryServer(link?.serverId)?.name ?? 'Armory';
  return (
    <Section title="Armory">
      <div className={`bv-lead ${ROW}`}>
        <CharacterAvatar name={characterName} className="size-9" />
        <div className="min-w-0 flex-1">
          <p className="truncate font-semibold text-sm">{characterName}</p>
          <p className="truncate text-muted text-xs">
            {link ? `${server} · ${armoryRegionLabel(link.region)}` : 'Not linked'}
          </p>
        </div>
        {link ? (
          <span className="flex shrink-0 items-center gap-1.5 font-medium text-sm text-success-text">
            <Check aria-hidden className="size-4" />
            Linked
          </span>
        ) : (
          <Button size="sm" onClick={onLink}>
            Link character
          </Button>
        )}
      </div>
      {link && (
        <div className={ROW}>
          <Button
            variant="ghost"
            size="sm"
            className="-ml-3 text-accent-foreground -outline-offset-2"
            disabled={!onDaevanion}
            onClick={onDaevanion ?? undefined}
          >
            <Route aria-hidden className="size-4" />
            Daevanion
          </Button>
          <p className="min-w-0 truncate text-muted text-xs">
            {onDaevanion
              ? 'Builds and guidance in the overlay panel'
              : 'Turn the overlay on to open it'}
          </p>
        </div>
      )}
    </Section>
  );
}
