import { useMemo } from 'react';
import type { LiveFillSource } from './bar-writers';
import { CombatMeter, type MeterFrameProps } from './combat-meter';
import type { SeenMeterStatus } from './live-target';
import type { MeterMeasure } from './meter-controls';
import type { OwnFigures } from './own-combat-clock';
import {
  type LobbyScore,
  lobbyRanking,
  othersShown,
  partyCombatClock,
  partyFigures,
  partyFills,
  partyLobby,
  type ShownParty,
} from './party-meter-figures';
import { type FieldBossSplit, fieldBossRanking, partyRanking } from './party-ranking';
import type { LiveCombatTime } from './use-live-combat-figures';
import { namedCharacter, useOwnArmory } from './use-own-armory';

/** What others have dealt to a field boss, now and with a status that hasn't been drawn yet. */
export interface FieldBossOthers extends FieldBossSplit {
  peek: (meter: SeenMeterStatus) => FieldBossSplit | null;
}

interface PartyMeterProps extends MeterFrameProps {
  encounter: ShownParty;
  measure?: MeterMeasure;
  showHealth?: boolean;
  ownName?: string | null;
  /** The player's own figures of the same range. */
  ownFigures?: OwnFigures | null;
  combatMs?: number;
  combatTime?: LiveCombatTime;
  timedParseMs?: number;
  /** Moves the bars between the renders. */
  frames?: LiveFillSource['frames'] | null;
  lobbyScore?: LobbyScore;
  others?: FieldBossOthers | null;
}

export function PartyMeter({
  encounter,
  measure = 'damage',
  total = false,
  ownName = null,
  ownFigures = null,
  combatMs,
  combatTime,
  timedParseMs,
  frames,
  lobbyScore = 'combatPower',
  others,
  target,
  health,
  liveHealth,
  ...frame
}: PartyMeterProps) {
  const totals = partyFigures(encounter);
  const lobby = partyLobby(encounter);
  const barLength = frame.display?.barLength ?? 'top';
  const peek = others?.peek ?? null;
  const liveFills = useMemo(
    () =>
      frames && {
        frames,
        fills: (meter: SeenMeterStatus) =>
          partyFills(meter, { total, measure, barLength, others: peek }),
      },
    [frames, total, measure, barLength, peek],
  );

  const ownInParty =
    ownName !== null &&
    ownFigures?.ownName === ownName &&
    ownFigures.state !== 'unavailable' &&
    encounter.members.some(({ name }) => name === ownName);
  const armory = useOwnArmory(ownInParty ? namedCharacter(ownFigures) : null);

  let rows = partyRanking(totals.members, ownName, ownFigures, armory, measure);
  if (lobby) rows = lobbyRanking(rows, lobbyScore);
  else if (others && othersShown(encounter, total, measure)) rows = fieldBossRanking(rows, others);

  const clock = partyCombatClock(
    encounter,
    total,
    combatMs ?? encounter.elapsedMs,
    lobby,
    lobbyScore,
    combatTime,
    timedParseMs,
  );
  const fought = encounter.members.some(({ damage, healing }) => damage || healing);
  return (
    <CombatMeter
      {...frame}
      {...(!lobby && { target, health, liveHealth })}
      scope="party"
      measure={measure}
      total={total}
      clock={clock}
      idle={clock.phase === 'idle' && !lobby && !fought}
      lobby={lobby}
      members={rows}
      liveFills={liveFills}
      totals={totals}
      incomplete={encounter.quality === 'incomplete'}
    />
  );
}
