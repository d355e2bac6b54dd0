import type { CaptureAccess } from '@/shared/capture/meter-setup';
import { shownRate } from '@/shared/fights/aion2-rate-basis';
import type { ArmoryReading } from '../../backend/functions/armory';
import { CombatMeter, type MeterFrameProps } from './combat-meter';
import { type OwnFigures, ownCombatClock } from './frames/own-combat-clock';
import type { LiveCombatTime } from './frames/use-live-combat-figures';
import { type FieldBossSplit, fieldBossRanking, type PartyMeterRow } from './ranking/party-ranking';
import { namedCharacter, useOwnArmory } from './use-own-armory';

interface OwnMeterProps extends MeterFrameProps {
  encounter: OwnFigures | null;
  /** The time of combat as it runs on between the statuses. */
  combatMs?: number;
  combatTime?: LiveCombatTime;
  timedParseMs?: number;
  onOpenSetup?: () => void;
  captureAccess?: CaptureAccess;
  /** What others have dealt to a field boss. */
  others?: FieldBossSplit | null;
}

function ownRow(
  figures: OwnFigures,
  armory: ArmoryReading | null,
  basis: 'edps' | 'adps' = 'edps',
): PartyMeterRow {
  const { damage, elapsedMs, active, ownCombatPower } = figures;
  const known = damage > 0;
  return {
    key: 'own',
    name: figures.ownName ?? 'You',
    classId: figures.ownClassId ?? null,
    combatPower: ownCombatPower ?? armory?.combatPower ?? null,
    combatPowerSource: ownCombatPower == null ? 'armory' : (figures.ownCombatPowerSource ?? null),
    damage,
    dps: shownRate(damage, basis, elapsedMs, active, 'damage'),
    share: known ? 100 : null,
    bar: known ? 100 : 0,
    own: true,
  };
}

/** The player's own damage, while there is no party to compare it with. */
export function OwnMeter({
  encounter,
  total = false,
  combatMs,
  combatTime,
  timedParseMs,
  onOpenSetup,
  captureAccess = 'npcap',
  others,
  ...frame
}: OwnMeterProps) {
  const figures = encounter?.state === 'unavailable' ? null : encounter;
  const armory = useOwnArmory(figures?.ownCombatPower == null ? namedCharacter(figures) : null);
  const own = figures && ownRow(figures, armory, frame.display?.rateBasis);
  const clock = ownCombatClock(
    encounter,
    total,
    combatMs ?? encounter?.elapsedMs ?? 0,
    onOpenSetup,
    captureAccess,
    combatTime,
    timedParseMs,
  );
  let members = own && [own];
  if (members && others && !total) members = fieldBossRanking(members, others);
  return (
    <CombatMeter
      {...frame}
      scope="own"
      total={total}
      clock={clock}
      idle={clock.phase === 'idle'}
      members={members}
      incomplete={
        figures !== null && (figures.quality === 'incomplete' || figures.rejectedMessages > 0)
      }
    />
  );
}
