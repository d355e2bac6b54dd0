import { Circle, CircleDot, Crown, Heart, Skull, UsersRound } from 'lucide-react';
import { createContext, memo, type ReactElement, type ReactNode, type Ref, useState } from 'react';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type {
  BarColor,
  NameScore,
  NumberStyle,
  RowDensity,
} from '../../../hud/use-meter-preferences';
import { cn } from '../../../ui/cn';
import { Tip, Tooltip, TooltipContent, TooltipTrigger, WhileOpen } from '../../../ui/flat/tooltip';
import { useOverlaySecond } from '../../../ui/hooks/use-overlay-second';
import { localeNumber } from '../../../ui/locale';
import combatPowerMark from '../../class-icons/combat-power.svg';
import { ClassIcon } from '../class-icon';
import { meterClass } from '../meter-classes';
import {
  type CombatPowerSource,
  combatPowerLabel,
  combatPowerTitle,
  fullMeterNumber,
  meterFigure,
} from '../meter-numbers';
import { observationAge } from '../pvp-presentation';
import { barLayers, fillTransform } from './meter-bars';

/** What all rows of a list have in common. */
export interface RowLook {
  lead: 'rate' | 'amount';
  barOpacity: number;
  barColor: BarColor;
  numbers: NumberStyle;
  rowDensity: RowDensity;
  showClassIcons: boolean;
  showShare: boolean;
  showTotal: boolean;
  score: NameScore;
  lobby: boolean;
  showLobbyStatus: boolean;
  amountWord: string;
  totalWord: string;
  unit: string;
  /** The list's own measure words also say where its figures come from. */
  ownWords: boolean;
  onSelect?: (key: string) => void;
  onScoreChange?: (score: 'combatPower' | 'itemLevel') => void;
  inspectDeaths?: (key: string) => void;
}

interface RankingRowProps extends RowLook {
  rowKey: string;
  name: string;
  classId: string | null;
  own: boolean;
  others: boolean;
  /** As #rrggbb. */
  color: string;
  /** Percent of the bar. */
  fill: number;
  rate: number | null;
  amount: number | null;
  share: number | null;
  deaths: number;
  combatPower: number | null;
  combatPowerSource: CombatPowerSource | null;
  itemLevel: number | null;
  origin: string | null;
  leader: boolean;
  ready: boolean | null;
  health: number | null;
  healthSeenAt: number | null;
  healthStale: boolean;
  hint: ReactNode;
  /** Somebody else moves the fill; it must not be drawn back. */
  attachFill?: Ref<HTMLSpanElement>;
}

export function knownScore(value: number | null | undefined) {
  return value != null && Number.isFinite(value) && value > 0 ? value : null;
}

export function deathTitle(count: number) {
  return count === 1 ? 'Died once' : `Died ${count} times`;
}

export function lobbyOrigin(level: number | null | undefined, serverId: number | null | undefined) {
  const server = serverId == null ? undefined : aion2ArmoryServer(serverId)?.name;
  return [level && level > 0 ? `Lv ${level}` : null, server].filter(Boolean).join(' · ') || null;
}

const MISSING = <span className="text-white/75">—</span>;

const RowIcon = memo(function RowIcon({
  classId,
  others,
}: Pick<RankingRowProps, 'classId' | 'others'>) {
  const look = 'size-4.5 shrink-0 text-white/70 drop-shadow-[0_1px_1px_rgb(0_0_0/0.5)]';
  if (others) return <UsersRound aria-hidden className={cn(look, 'p-px')} />;
  return <ClassIcon classId={classId} className={cn(look, 'opacity-100')} />;
});

const SMALL_BUTTON =
  'pointer-events-auto shrink-0 rounded-sm outline-offset-0 hover:bg-white/15 focus-visible:bg-white/15';

const Deaths = memo(function Deaths({
  rowKey,
  name,
  deaths,
  inspect,
}: Pick<RankingRowProps, 'rowKey' | 'name' | 'deaths'> & { inspect?: (key: string) => void }) {
  const look =
    'flex shrink-0 items-center gap-0.5 rounded-sm bg-black/40 px-1 font-semibold text-[0.9em] text-destructive leading-4';
  const mark = (
    <>
      <Skull aria-hidden className="size-3" />
      {deaths}
    </>
  );
  if (!inspect) {
    return (
      <span className={look}>
        <span className="sr-only">Deaths </span>
        {mark}
      </span>
    );
  }
  return (
    <Tip content={`${deathTitle(deaths)} · click to see when`}>
      <button
        type="button"
        data-drag-tap=""
        aria-label={`See when ${name} died`}
        onClick={() => inspect(rowKey)}
        className={cn(look, SMALL_BUTTON)}
      >
        {mark}
      </button>
    </Tip>
  );
});

function PowerMark() {
  return <img src={combatPowerMark} alt="" className="size-3 opacity-80" draggable={false} />;
}

const CHIP =
  'flex shrink-0 items-center gap-0.5 rounded-sm bg-black/25 px-1 font-medium text-[0.9em] leading-4 in-data-[score=aside]:hidden';

const ScoreChip = memo(function ScoreChip({
  score,
  combatPower,
  combatPowerSource,
  itemLevel,
  onScoreChange,
}: Pick<
  RankingRowProps,
  'score' | 'combatPower' | 'combatPowerSource' | 'itemLevel' | 'onScoreChange'
>) {
  const gear = score === 'itemLevel';
  const value = gear ? itemLevel : combatPower;
  const label = value === null ? null : gear ? localeNumber(value) : combatPowerLabel(value);
  const kind = gear ? 'Gear score' : 'Combat power';
  const other = gear ? 'combat power' : 'gear score';
  const chip = (
    <>
      {gear ? <span className="text-[0.8em] text-white/85">GS</span> : <PowerMark />}
      {label ?? MISSING}
    </>
  );
  if (!onScoreChange) {
    return (
      <span data-row-part="score" data-row-score="" className={CHIP}>
        <span className="sr-only">{kind} </span>
        {chip}
      </span>
    );
  }
  let reading = `${kind} not read`;
  if (value !== null) {
    reading = gear ? `${kind} ${label}` : combatPowerTitle(value, combatPowerSource);
  }
  return (
    <Tip content={`${reading}\nClick to show ${other}`}>
      <button
        type="button"
        data-drag-tap=""
        data-row-part="score"
        data-row-score=""
        aria-label={`${kind} ${label ?? 'not read'}. Show ${other}`}
        onClick={() => onScoreChange(gear ? 'combatPower' : 'itemLevel')}
        className={cn(CHIP, SMALL_BUTTON)}
      >
        {chip}
      </button>
    </Tip>
  );
});

export function LobbyStatus({ leader, ready }: Pick<RankingRowProps, 'leader' | 'ready'>) {
  const look = 'flex items-center justify-end gap-1 font-medium';
  const words = 'sr-only @min-[400px]/ranking:not-sr-only';
  if (leader) {
    return (
      <span className={cn(look, 'text-warning')}>
        <Crown aria-hidden className="size-3.5" />
        <span className={words}>Leader</span>
      </span>
    );
  }
  if (ready === null) return null;
  const Mark = ready ? CircleDot : Circle;
  return (
    <span className={cn(look, ready ? 'text-success-text' : 'text-warning')}>
      <Mark aria-hidden className={cn('size-3', ready && 'fill-current')} />
      <span className={words}>{ready ? 'Ready' : 'Not ready'}</span>
    </span>
  );
}

function Figures(props: RankingRowProps) {
  const { lead, amount, rate, share, showShare, showTotal, numbers } = props;
  if (props.lobby) {
    const column = 'flex min-w-[7ch] items-center justify-end gap-1';
    return (
      <>
        <span data-row-part="item-level" className={column}>
          {props.itemLevel === null ? MISSING : localeNumber(props.itemLevel)}
          <span className="text-[0.8em] text-white/85">GS</span>
        </span>
        <span data-row-part="combat-power" className={column}>
          {props.combatPower === null ? MISSING : combatPowerLabel(props.combatPower)}
          <PowerMark />
        </span>
        {props.showLobbyStatus && (
          <span data-row-part="lobby-status" className="min-w-4 @min-[400px]/ranking:min-w-[9ch]">
            <LobbyStatus leader={props.leader} ready={props.ready} />
          </span>
        )}
      </>
    );
  }
  return (
    <>
      {lead === 'amount' ? (
        <span data-row-part="amount" className="min-w-[6ch] text-right font-bold">
          {meterFigure(amount, numbers)}
        </span>
      ) : (
        <span data-row-part="rate" className="min-w-[6ch] text-right font-bold">
          {meterFigure(rate, numbers)}
          {rate !== null && <span className="font-medium text-[0.8em] text-white/85">/s</span>}
        </span>
      )}
      {showShare && (
        <span data-row-part="share" className="min-w-[5ch] text-right text-white/85">
          {share === null ? '' : `${share.toFixed(1)}%`}
        </span>
      )}
      {showTotal && lead === 'rate' && (
        <span
          data-row-part="total"
          data-row-total=""
          className="min-w-[6ch] text-right text-white/85 in-data-[total=aside]:hidden"
        >
          {meterFigure(amount, numbers)}
        </span>
      )}
    </>
  );
}

function HealthSeen({ health, seenAt }: { health: number; seenAt: number }) {
  const now = useOverlaySecond();
  return (
    <span>
      {fullMeterNumber(health)} HP · seen {observationAge(seenAt, now)}
    </span>
  );
}

const TipLines = memo(function TipLines({ open, ...props }: RankingRowProps & { open: boolean }) {
  const { amount, rate, amountWord, totalWord, unit, health, healthSeenAt, hint } = props;
  if (props.others) {
    return (
      <>
        <b className="font-semibold">Others</b>
        <span>{amount === null ? 'Damage unavailable' : `${fullMeterNumber(amount)} damage`}</span>
        <span className="text-muted">
          Boss damage the meter did not count above, from the HP it lost since the meter first saw
          it
        </span>
      </>
    );
  }
  const classLabel = meterClass(props.classId)?.label;
  // A hidden name is the class already.
  const named = classLabel === undefined || classLabel === props.name;
  const title = named ? props.name : `${props.name} · ${classLabel}`;
  const amountLine =
    amount === null ? `${amountWord} unavailable` : `${fullMeterNumber(amount)} ${totalWord}`;
  const rateLine = rate === null ? `${unit} unavailable` : `${fullMeterNumber(rate)} ${unit}`;
  return (
    <>
      <b className="font-semibold">{title}</b>
      <span>{props.lead === 'amount' ? amountLine : `${rateLine} · ${amountLine}`}</span>
      {health !== null && healthSeenAt !== null && (
        <HealthSeen health={health} seenAt={healthSeenAt} />
      )}
      {!props.ownWords && (
        <span className="text-muted">
          {props.combatPower === null
            ? 'Combat power not read'
            : combatPowerTitle(props.combatPower, props.combatPowerSource)}
        </span>
      )}
      {/* Whatever has to be asked for waits until somebody reads it. */}
      {hint && (open || typeof hint === 'string') && (
        <span data-row-hint="" className="mt-1 whitespace-pre-line empty:hidden">
          {hint}
        </span>
      )}
    </>
  );
});

const RowContext = createContext<RankingRowProps | null>(null);

function RowTooltip({ children }: { children: ReactElement }) {
  const [open, setOpen] = useState(false);
  return (
    <Tooltip onOpenChange={setOpen}>
      <TooltipTrigger render={children} />
      <TooltipContent>
        <WhileOpen context={RowContext} open={open}>
          {(row) => <TipLines {...row} open={open} />}
        </WhileOpen>
      </TooltipContent>
    </Tooltip>
  );
}

const SelectRow = memo(function SelectRow({
  rowKey,
  name,
  onSelect,
}: Pick<RankingRowProps, 'rowKey' | 'name'> & { onSelect: (key: string) => void }) {
  return (
    <RowTooltip>
      <button
        type="button"
        data-drag-tap=""
        aria-label={`Inspect ${name}`}
        onClick={() => onSelect(rowKey)}
        className="absolute inset-0 rounded-[inherit] -outline-offset-2 hover:bg-white/8"
      />
    </RowTooltip>
  );
});

const Bar = memo(function Bar({
  barColor,
  color,
  barOpacity,
  transform,
  filled,
  attachFill,
}: Pick<RankingRowProps, 'barColor' | 'color' | 'barOpacity' | 'attachFill'> & {
  transform: string;
  filled: boolean;
}) {
  const layers = barLayers(barColor, color, barOpacity);
  return (
    <>
      <span
        aria-hidden
        className="absolute inset-0"
        style={{ background: layers.color, opacity: layers.tintAlpha }}
      />
      <span
        aria-hidden
        ref={attachFill}
        data-live={attachFill && ''}
        className={cn('bv-bar-fill', attachFill && 'will-change-transform')}
        style={{
          background: `linear-gradient(transparent 35%, rgb(0 0 0 / 0.16)), color-mix(in srgb, ${layers.color} ${layers.fillAlpha * 100}%, transparent)`,
          boxShadow: layers.edge ? `inset 0 0 0 1.5px ${layers.edge}` : undefined,
          transform,
        }}
      />
      {layers.edge && filled && (
        <span
          aria-hidden
          className="absolute inset-y-0 left-0 w-[1.5px]"
          style={{ background: layers.edge }}
        />
      )}
    </>
  );
});

/** Everything about a player that stays while the figures run. */
const Identity = memo(function Identity(
  props: Omit<RankingRowProps, 'rate' | 'amount' | 'share' | 'fill' | 'hint'>,
) {
  const { name, others, lobby, origin, health } = props;
  return (
    <div className="flex min-w-0 flex-1 items-center gap-1.5">
      <span
        data-row-name=""
        className={cn(
          'min-w-[3ch] truncate',
          others ? 'font-normal text-white/85' : 'font-semibold',
        )}
      >
        {name}
      </span>
      {props.deaths > 0 && (
        <Deaths
          rowKey={props.rowKey}
          name={name}
          deaths={props.deaths}
          inspect={props.inspectDeaths}
        />
      )}
      {lobby && origin && (
        <span
          data-row-part="origin"
          className={cn(
            'min-w-0 shrink-[99] truncate text-[0.9em] text-white/85',
            props.showLobbyStatus && 'hidden @min-[400px]/ranking:inline',
          )}
        >
          {origin}
        </span>
      )}
      {!lobby && !others && props.score !== 'off' && (
        <ScoreChip
          score={props.score}
          combatPower={props.combatPower}
          combatPowerSource={props.combatPowerSource}
          itemLevel={props.itemLevel}
          onScoreChange={props.onScoreChange}
        />
      )}
      {!lobby && health !== null && (
        <span
          data-row-part="health"
          data-row-score=""
          className={cn(CHIP, props.healthStale && 'opacity-55')}
        >
          <Heart
            aria-hidden
            className={cn('size-3 fill-current', health > 0 ? 'text-destructive' : 'text-white/50')}
          />
          <span className="sr-only">Remaining HP </span>
          {meterFigure(health, props.numbers)}
        </span>
      )}
    </div>
  );
});

/** One player of a ranking. */
export const RankingRow = memo(function RankingRow(props: RankingRowProps) {
  const { rate, amount, share, fill, hint, ...identity } = props;
  const { rowKey, name, own, others, rowDensity, onSelect, attachFill } = identity;
  const [firstTransform] = useState(() => fillTransform(fill));
  const selectable = onSelect && !others;
  const content = (
    <div
      className={cn(
        'relative flex items-center gap-2 rounded-[inherit] px-1.5 text-shadow-[0_1px_2px_rgb(0_0_0/0.55)] text-white',
        rowDensity === 'compact' ? 'min-h-6' : 'min-h-7',
        selectable && 'pointer-events-none',
        own && 'ring-1 ring-inset',
        own && (props.barColor === 'accent' ? 'ring-white/70' : 'ring-(--text-color-primary)/70'),
      )}
    >
      {props.showClassIcons && <RowIcon classId={props.classId} others={others} />}
      <Identity {...identity} />
      <div className={cn('flex shrink-0 gap-2', props.lobby ? 'items-center' : 'items-baseline')}>
        <Figures {...props} />
      </div>
    </div>
  );
  return (
    <RowContext value={props}>
      <div className="relative isolate overflow-clip rounded-[5px] bg-(--row-shade)">
        <Bar
          barColor={props.barColor}
          color={props.color}
          barOpacity={props.barOpacity}
          transform={attachFill ? firstTransform : fillTransform(fill)}
          filled={fill > 0}
          attachFill={attachFill}
        />
        {selectable ? (
          <>
            <SelectRow rowKey={rowKey} name={name} onSelect={onSelect} />
            {content}
          </>
        ) : (
          <RowTooltip>{content}</RowTooltip>
        )}
      </div>
    </RowContext>
  );
});
