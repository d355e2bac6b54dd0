import { Link2 } from 'lucide-react';
import { useAion2MeterSummary } from '../../aion2/meter/frames/use-aion2-meter';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { Notice } from '../../ui/notice';
import type { ArmorySuggestion } from './armory-link-requests';
import { useCharacterLinkNotice } from './use-character-link-notice';

interface CharacterLinkNoticeProps {
  accountId: string;
  onOpen?: () => void;
  onLink?: (character: ArmorySuggestion) => void;
}

/** Offers to link the character that has just entered the game. */
export function CharacterLinkNotice({ accountId, onOpen, onLink }: CharacterLinkNoticeProps) {
  const { inCombat } = useAion2MeterSummary(window.bvVantor);
  const offer = useCharacterLinkNotice(accountId, inCombat);
  const { suggestion, playingOn, namesakeOn } = offer;
  if (!suggestion || !offer.visible) return null;
  const { name, serverId } = suggestion;
  return (
    <Notice
      tone="primary"
      icon={<Link2 className="size-5" />}
      title={`Link ${name} to Armory`}
      action={
        <div className="flex flex-wrap gap-2">
          {onLink && (
            <Button variant="primary" size="sm" onClick={() => onLink({ name, serverId })}>
              Link this character
            </Button>
          )}
          {onOpen && (
            <Button size="sm" onClick={onOpen}>
              Review character
            </Button>
          )}
          <Button variant="ghost" size="sm" onClick={offer.deferCharacterLink}>
            Later
          </Button>
          <Button variant="ghost" size="sm" onClick={offer.dismissCharacterLink}>
            Not my character
          </Button>
        </div>
      }
    >
      You are playing on {playingOn}.{' '}
      {namesakeOn
        ? `Your linked ${name} is on ${namesakeOn}, so this is a different character. Link it to add it to your account as its own character.`
        : 'This character has no Armory link yet.'}
    </Notice>
  );
}

interface OverlayOfferProps {
  accountId: string;
  inCombat: boolean;
  onOpen: () => void;
}

function LaterButton({ onClick }: { onClick: () => void }) {
  return (
    <button
      type="button"
      className="min-h-5 shrink-0 rounded-sm px-1 text-[0.6875rem] text-muted leading-none transition-colors hover:bg-white/10 hover:text-foreground"
      onClick={onClick}
    >
      Later
    </button>
  );
}

/** The same offer in the room of one word, for the overlay's toolbar. */
export function CharacterLinkChip({ accountId, inCombat, onOpen }: OverlayOfferProps) {
  const offer = useCharacterLinkNotice(accountId, inCombat);
  if (!offer.suggestion || !offer.visible) return null;
  const { name } = offer.suggestion;
  return (
    <span data-dense-type="" className="inline-flex items-center gap-0.5">
      <Tip
        content={`Link ${name} (${offer.playingOn}) to Armory for build guides. Optional for DPS tracking.`}
      >
        <button
          type="button"
          aria-label={`Link ${name} to Armory`}
          className="inline-flex min-h-5 flex-wrap items-center justify-center gap-x-1 rounded-[10px] bg-primary px-2 py-0.5 font-semibold text-[0.6875rem] text-white leading-[1.1] transition-colors hover:bg-primary-hover"
          onClick={onOpen}
        >
          <span>Armory</span>
          <span>link</span>
        </button>
      </Tip>
      <LaterButton onClick={offer.deferCharacterLink} />
    </span>
  );
}

/** The same offer as a line across the top of the meter. */
export function CharacterLinkMeterNotice({ accountId, inCombat, onOpen }: OverlayOfferProps) {
  const offer = useCharacterLinkNotice(accountId, inCombat);
  if (!offer.suggestion || !offer.visible) return null;
  const label = `Link ${offer.suggestion.name} to Armory`;
  return (
    <div role="status" data-dense-type="" className="flex items-center gap-1 px-1 text-xs">
      <Tip
        content={`${label} for build guides. Optional for DPS tracking. Opens your character profile to review the character and server.`}
      >
        <button
          type="button"
          aria-label={`${label}. Optional for DPS tracking`}
          className="min-h-5 min-w-0 flex-1 truncate rounded-sm px-1 text-left font-medium text-primary transition-colors hover:bg-white/10"
          onClick={onOpen}
        >
          Link Armory for build guides
        </button>
      </Tip>
      <LaterButton onClick={offer.deferCharacterLink} />
    </div>
  );
}
