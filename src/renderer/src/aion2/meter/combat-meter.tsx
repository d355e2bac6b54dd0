import type { ReactNode } from 'react';
import type { PartyMeterFigures } from '@/shared/fights/aion2-party-meter';
import { rowsOnBasis } from '@/shared/fights/aion2-rate-basis';
import type { MeterPreferences, NumberStyle } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import type { LiveTargetHealth, MeterClock } from './frames/combat-time';
import type { MeterMeasure } from './header/meter-controls';
import { meterFigure } from './meter-numbers';
import { MeterSession } from './meter-session';
import type { LiveFillSource, LiveHealthSource } from './ranking/bar-writers';
import { DamageRanking, type DamageRankingProps } from './ranking/damage-ranking';
import type { PartyMeterRow } from './ranking/party-ranking';

/** How the player wants meters to look. */
export type MeterDisplay = Partial<MeterPreferences> & Pick<DamageRankingProps, 'onScoreChange'>;

/** What every meter over a fight is given by the window it is in. */
export interface MeterFrameProps {
  /** The same one until it changes. */
  footer?: ReactNode;
  /** The meter shows all fights since its totals started over. */
  total?: boolean;
  barOpacity?: number;
  display?: MeterDisplay;
  target?: ReactNode;
  health?: LiveTargetHealth | null;
  liveHealth?: LiveHealthSource;
  onSelectActor?: (key: string) => void;
  rowHint?: (key: string) => ReactNode;
  deaths?: DamageRankingProps['deaths'];
}

interface CombatMeterProps extends MeterFrameProps {
  scope: 'own' | 'party';
  measure?: MeterMeasure;
  members: readonly PartyMeterRow[] | null;
  clock: MeterClock;
  /** There is nothing to rank. */
  idle?: boolean;
  /** The party is waiting for its first fight. */
  lobby?: boolean;
  showHealth?: boolean;
  incomplete?: boolean;
  liveFills?: LiveFillSource | null;
  totals?: PartyTotalFigures;
}

/** Hidden during a fight, until the player points at the meter. */
export const QUIET = 'not-meter-hovered:hidden';

/** A fight as one list: what is fought, who fights, and what the party adds up to. */
export function CombatMeter({
  scope,
  measure: partyMeasure = 'damage',
  members,
  clock,
  idle = false,
  lobby = false,
  total = false,
  incomplete,
  showHealth,
  liveFills,
  totals,
  onSelectActor,
  rowHint,
  deaths,
  barOpacity,
  display = {},
  footer,
  ...session
}: CombatMeterProps) {
  const { focusMode = false, rateBasis = 'edps', ...look } = display;
  const party = scope === 'party';
  const measure = party ? partyMeasure : 'damage';
  const quiet = focusMode && clock.phase === 'active' && QUIET;
  const rows = members && (rateBasis === 'edps' ? members : rowsOnBasis(members, rateBasis));
  const name = party ? `Party ${measure} meter` : 'Own damage meter';
  return (
    <section aria-label={name} data-quiet={quiet ? '' : undefined} className="flex flex-col gap-1">
      <div className={cn('flex flex-col gap-1', quiet)}>
        <MeterSession
          {...session}
          clock={clock}
          total={total}
          showHealth={showHealth}
          incomplete={incomplete}
        />
      </div>
      {rows && !idle && (
        <DamageRanking
          {...look}
          members={rows}
          scope={scope}
          measure={measure}
          basis={`${measure}:${total ? 'total' : 'segment'}`}
          live={liveFills}
          barOpacity={barOpacity}
          onSelect={onSelectActor}
          rowHint={measure === 'damage' && !total ? rowHint : undefined}
          deaths={deaths}
          lobby={lobby}
        />
      )}
      {party && !idle && !rows?.length && (
        <p role="status" className="bv-plate px-1.5 py-0.5 text-muted text-xs">
          Waiting for party members
        </p>
      )}
      {party && !idle && !lobby && totals && (
        <PartyTotals
          className={quiet || undefined}
          totals={totals}
          measure={measure}
          numbers={look.numbers}
        />
      )}
      {footer && <div className={quiet || undefined}>{footer}</div>}
    </section>
  );
}

type PartyTotalFigures = Pick<PartyMeterFigures, 'damage' | 'dps' | 'healing' | 'hps'>;

interface PartyTotalsProps {
  totals: PartyTotalFigures;
  measure?: MeterMeasure;
  numbers?: NumberStyle;
  className?: string;
}

/** The party's sum, over the whole fight whatever the rows' rates go by. */
export function PartyTotals({
  totals,
  measure = 'damage',
  numbers = 'compact',
  className,
}: PartyTotalsProps) {
  const healing = measure === 'healing';
  const amount = healing ? totals.healing : totals.damage;
  const rate = healing ? totals.hps : totals.dps;
  return (
    <Tip content={healing ? 'Party healing and HPS, overheal included' : 'Party damage and DPS'}>
      <p
        data-party-totals=""
        className={cn(
          'bv-plate truncate px-1.5 py-0.5 text-2xs text-muted tabular-nums',
          className,
        )}
      >
        Party <b className="font-semibold text-foreground">{meterFigure(amount, numbers)}</b> ·{' '}
        {meterFigure(rate, numbers)} {healing ? 'HPS' : 'DPS'}
      </p>
    </Tip>
  );
}
