import { Clock } from 'lucide-react';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { isSameCharacter, partyDamage } from '@/shared/fights/aion2-party-meter';
import { fightActive } from '@/shared/fights/meter-hud-status';
import { combatTime } from '../../aion2/meter/frames/combat-time';
import { useMeterFrames } from '../../aion2/meter/frames/use-aion2-meter';
import { compactMeterNumber } from '../../aion2/meter/meter-numbers';
import { useOverlayStatus } from '../../player/use-overlay-status';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { useTickedValue } from '../../ui/hooks/use-ticked-value';
import { HomeSection } from './home-section';

const PARTY_LIMIT = 4;

/** The meter's status, a few times a second; null until it is known. */
export function useMeterReading(enabled: boolean): MeterStatus | null {
  const { frames } = useMeterFrames(enabled ? window.bvVantor : null);
  const status = useTickedValue(frames.subscribe, frames.current);
  return status === EMPTY_METER_STATUS ? null : status;
}

export function ordinal(place: number): string {
  const teen = Math.floor((place % 100) / 10) === 1;
  const ending = { 1: 'st', 2: 'nd', 3: 'rd' }[teen ? 0 : place % 10];
  return `${place}${ending ?? 'th'}`;
}

const plainName = (name: string | null) => name?.replace(/\s/g, '').toLowerCase() ?? null;

type Fighter = ReturnType<typeof fighters>[number];

/** Who did damage, the strongest first. */
function fighters({ party, encounter }: MeterStatus, characterName: string) {
  const character = { name: plainName(characterName), serverId: encounter?.ownServerId };
  const ranked = party ? partyDamage(party).members.filter(({ damage }) => damage) : [];
  const ownPlace = ranked.findIndex(({ name, serverId }) =>
    isSameCharacter({ name: plainName(name), serverId }, character),
  );
  return ranked.map((fighter, place) => ({ ...fighter, own: place === ownPlace }));
}

interface FightCardProps {
  characterName: string;
  onOpenCombat: () => void;
  onOpenSetup: () => void;
}

/** The fight of the moment or the last one; nothing while there is none to show. */
export function FightCard({ characterName, onOpenCombat, onOpenSetup }: FightCardProps) {
  const status = useMeterReading(true);
  // The meter only tells whether it is on show, and measures while it is hidden, too.
  const off = useOverlayStatus()?.settings.damageMeter === false;
  if (!status) return null;
  const { encounter } = status;
  if (!off && typeof encounter?.dps !== 'number') return null;
  const elapsedMs = encounter?.elapsedMs ?? 0;
  return (
    <HomeSection
      title={fightActive(status) ? 'Current fight' : 'Last fight'}
      aside={
        elapsedMs > 0 && (
          <span className="flex items-center gap-1 tabular-nums">
            <Clock aria-hidden className="size-3" />
            {combatTime(elapsedMs)}
          </span>
        )
      }
      onOpen={onOpenCombat}
    >
      <div className="bv-card flex flex-col gap-4 rounded-2xl p-4">
        {off ? (
          <CaptureOff onOpenSetup={onOpenSetup} />
        ) : (
          <Figures dps={encounter?.dps ?? 0} ranked={fighters(status, characterName)} />
        )}
      </div>
    </HomeSection>
  );
}

function CaptureOff({ onOpenSetup }: Pick<FightCardProps, 'onOpenSetup'>) {
  return (
    <>
      <p className="text-muted text-sm">Capture is off, so fights aren't measured.</p>
      <Button size="sm" className="self-start" onClick={onOpenSetup}>
        Capture setup
      </Button>
    </>
  );
}

type FiguresProps = { dps: number; ranked: readonly Fighter[] };

function Figures({ dps, ranked }: FiguresProps) {
  const place = ranked.findIndex(({ own }) => own) + 1;
  return (
    <>
      <div className="flex items-end justify-between gap-4">
        <Figure value={compactMeterNumber(dps)} caption="Your damage per second" large />
        {place > 0 && (
          <Figure value={`${ordinal(place)} of ${ranked.length}`} caption="In your party" />
        )}
      </div>
      {ranked[0]?.dps && <PartyBars ranked={ranked} />}
    </>
  );
}

type FigureProps = { value: string; caption: string; large?: boolean };

function Figure({ value, caption, large = false }: FigureProps) {
  return (
    <div className={cn('min-w-0', !large && 'text-right')}>
      <p
        className={cn(
          'truncate font-bold font-display tabular-nums',
          large ? 'text-3xl' : 'text-xl',
        )}
      >
        {value}
      </p>
      <p className="truncate text-faint text-xs">{caption}</p>
    </div>
  );
}

function PartyBars({ ranked }: Pick<FiguresProps, 'ranked'>) {
  return (
    <ol className="flex flex-col gap-1">
      {ranked.slice(0, PARTY_LIMIT).map(({ key, name, dps, bar, own }) => (
        <li
          key={key}
          className="relative flex h-7 items-center justify-between gap-3 overflow-hidden rounded-md bg-control px-2.5 text-xs"
        >
          <span
            aria-hidden
            className={cn('absolute inset-y-0 left-0', own ? 'bg-primary' : 'bg-active')}
            style={{ width: `${Math.round(bar)}%` }}
          />
          <span className={cn('relative truncate', own && 'font-bold text-white')}>
            {name ?? 'Unknown'}
          </span>
          <span className={cn('relative shrink-0 font-medium tabular-nums', own && 'text-white')}>
            {compactMeterNumber(dps)}
          </span>
        </li>
      ))}
    </ol>
  );
}
