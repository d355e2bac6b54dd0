import { Swords } from 'lucide-react';
import { memo, useMemo, useState } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { showOverlayDialog } from '../../hud/overlay-state';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { useOverlaySecond } from '../../ui/hooks/use-overlay-second';
import { localeNumber } from '../../ui/locale';
import { type MeterFrameProps, QUIET } from '../meter/combat-meter';
import type { MeterClock } from '../meter/frames/combat-time';
import { type PvpMeasure, PvpMeasureControl } from '../meter/header/meter-controls';
import { meterFigure } from '../meter/meter-numbers';
import { MeterSession } from '../meter/meter-session';
import { clockTime } from '../meter/pvp-presentation';
import { DamageRanking } from '../meter/ranking/damage-ranking';
import { AMOUNT_LABELS, RANKING_LABELS, rankedPlayers, usePvpMeasure } from './pvp-ranking';

export function PvpMeasureChoice() {
  const [measure, setMeasure] = usePvpMeasure();
  return <PvpMeasureControl measure={measure} onMeasure={setMeasure} />;
}

export const openSessions = () => showOverlayDialog({ tab: 'pvp' });

/** Starts a session; a failure counts until another session has been saved. */
function useSessionStart({ history }: PvpStatus) {
  const newest = history[0]?.id ?? null;
  const [failure, setFailure] = useState<{ newest: string | null } | null>(null);

  async function start() {
    setFailure(null);
    const status = await window.bvOverlay.commandAion2Pvp('start').catch(() => null);
    setFailure(status?.current ? null : { newest });
  }
  return { start, failed: failure !== null && failure.newest === newest };
}

interface PvpCombatMeterProps extends Pick<MeterFrameProps, 'footer' | 'display' | 'barOpacity'> {
  status: PvpStatus;
}

/**
 * What the players on a PvP map do to one another. Around it, the damage meter is drawn again with
 * every figure of its own.
 */
export const PvpCombatMeter = memo(function PvpCombatMeter({
  status,
  footer,
  display = {},
  barOpacity,
}: PvpCombatMeterProps) {
  const { current: session, context } = status;
  const combat = session && status.combat;
  const [measure] = usePvpMeasure();
  const { start, failed } = useSessionStart(status);
  const now = useOverlaySecond(session !== null);
  const world = pvpWorld(context?.mapId);
  const participants = combat?.participants;
  const rows = useMemo(
    () => (participants ? rankedPlayers(participants, measure, now) : []),
    [participants, measure, now],
  );

  const clock: MeterClock = session
    ? {
        phase: 'session',
        elapsedMs: now - session.startedAt,
        title: `Session since ${clockTime(session.startedAt)}, across fights`,
      }
    : {
        phase: 'idle',
        hint: failed ? "Couldn't start a session yet" : 'No session running',
        detail:
          'Capture starts one on a PvP map. One you finish stays stopped here until you start a new one.',
        action: { label: 'Start', title: 'Start a new PvP session', press: start },
      };
  const { focusMode = false, ...look } = display;
  const ranked = combat !== null && rows.length > 0;
  const quiet = focusMode && ranked && QUIET;
  const byKey = new Map(rows.map((row) => [row.key, row]));

  function tookHint(key: string) {
    const toYou = byKey.get(key)?.toYou ?? 0;
    return `You took ${toYou > 0 ? localeNumber(toYou) : 'none'} of it`;
  }
  return (
    <section
      aria-label="PvP meter"
      data-quiet={quiet ? '' : undefined}
      className="flex flex-col gap-1"
    >
      <div className={cn('flex flex-col gap-1', quiet)}>
        <MeterSession
          clock={clock}
          showHealth={false}
          incomplete={combat?.truncated && "More than 128 players: some aren't listed"}
          target={
            world && (
              <span className="flex min-w-0 items-center gap-1">
                <Swords aria-hidden className="size-3 shrink-0" />
                <span className="truncate">{world.name}</span>
              </span>
            )
          }
        />
      </div>
      {ranked && (
        <DamageRanking
          {...look}
          key={`${session?.id} ${combat.startedAt}`}
          members={rows}
          scope="party"
          score="off"
          lead="amount"
          basis={measure}
          rankingLabel={RANKING_LABELS[measure]}
          measureLabels={AMOUNT_LABELS[measure]}
          barOpacity={barOpacity}
          deaths={{ count: (key) => byKey.get(key)?.deaths ?? 0 }}
          rowHint={measure === 'incoming' ? tookHint : undefined}
          onSelect={openSessions}
        />
      )}
      {session && !ranked && (
        <p role="status" className="bv-plate px-1.5 py-0.5 text-muted text-xs">
          {measure === 'incoming'
            ? 'Nothing taken from other players yet'
            : 'Waiting for PvP combat'}
        </p>
      )}
      {ranked && (
        <PartyTotals
          className={quiet || undefined}
          measure={measure}
          amount={rows.reduce((sum, row) => sum + row.damage, 0)}
          toYou={rows.reduce((sum, row) => sum + row.toYou, 0)}
          since={combat.startedAt}
          numbers={look.numbers}
        />
      )}
      {footer && <div className={quiet || undefined}>{footer}</div>}
    </section>
  );
});

interface PartyTotalsProps {
  measure: PvpMeasure;
  amount: number;
  toYou: number;
  /** Epoch milliseconds. */
  since: number;
  numbers?: NumberStyle;
  className?: string;
}

function totalsNote({ measure, amount, toYou }: PartyTotalsProps) {
  const all = localeNumber(amount);
  if (measure === 'sent') return `Your party dealt ${all} to other players`;
  if (measure === 'restoration') return `Your party gave ${all} healing, overheal included`;
  return `Your party took ${all} from other players. You took ${localeNumber(toYou)} of it.`;
}

export function PartyTotals(props: PartyTotalsProps) {
  const { measure, amount, toYou, since, numbers = 'compact', className } = props;
  const figure = (value: number) => (
    <b className="font-semibold text-foreground">{meterFigure(value, numbers)}</b>
  );
  const restarts = `Since ${clockTime(since)}. Restarts when your party or capture identity changes.`;
  return (
    <Tip content={`${totalsNote(props)}\n${restarts}`}>
      <p
        data-party-totals=""
        className={cn('bv-plate truncate px-1.5 text-2xs text-muted tabular-nums', className)}
      >
        Party {figure(amount)}
        {measure === 'incoming' && <> · You {figure(toYou)}</>}
      </p>
    </Tip>
  );
}
