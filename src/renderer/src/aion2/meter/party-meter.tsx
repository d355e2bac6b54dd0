import { useMemo } from 'react';
import { CombatMeter, type MeterFrameProps } from './combat-meter';
import type { OwnFigures } from './frames/own-combat-clock';
import type { LiveCombatTime } from './frames/use-live-combat-figures';
import type { SeenMeterStatus } from './header/live-target';
import type { MeterMeasure } from './header/meter-controls';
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
import type { LiveFillSource } from './ranking/bar-writers';
import { type FieldBossSplit, fieldBossRanking, partyRanking } from './ranking/party-ranking';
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
