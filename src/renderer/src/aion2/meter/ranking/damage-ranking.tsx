import {
  type CSSProperties,
  type ReactNode,
  useCallback,
  useEffect,
  useReducer,
  useState,
} from 'react';
import { ACCENT_COLORS } from '@/shared/overlay/overlay-appearance';
import type {
  BarColor,
  BarLength,
  NameScore,
  NumberStyle,
  RowDensity,
} from '../../../hud/use-meter-preferences';
import { motionReduced, useOverlayAppearance } from '../../../hud/use-overlay-appearance';
import { meterClass } from '../meter-classes';
import type { CombatPowerSource } from '../meter-numbers';
import { createFillWriter, type LiveFillSource } from './bar-writers';
import { barFill, shownBarLength } from './meter-bars';
import { createDepartures, createRankMotion } from './rank-motion';
import { createRankOrder, ORDER_HOLD_MS } from './rank-order';
import { knownScore, lobbyOrigin, RankingRow, type RowLook } from './ranking-row';
import { followRowRoom } from './row-room';
import { useRankMotion } from './use-rank-motion';

export interface RankingMember {
  key: string;
  name: string | null;
  classId: string | null;
  damage?: number | null;
  /** Overheal included. */
  healing?: number | null;
  dps?: number | null;
  hps?: number | null;
  /** Percent of the whole. */
  share: number | null;
  /** Percent of the first row's amount. */
  bar: number;
  own?: boolean;
  /** Stands for the boss damage that the rows above it don't explain. */
  others?: boolean;
  leader?: boolean | null;
  ready?: boolean | null;
  level?: number | null;
  serverId?: number | null;
  combatPower?: number | null;
  combatPowerSource?: CombatPowerSource | null;
  itemLevel?: number | null;
  health?: {
    remaining: number | null;
    /** Epoch milliseconds. */
    observedAt: number | null;
    stale: boolean;
  };
}

export interface MeasureLabels {
  amount: string;
  total: string;
  unit: string;
}

export interface DamageRankingProps {
  /** The highest amount first. */
  members: readonly RankingMember[];
  scope?: 'own' | 'party';
  measure?: 'damage' | 'healing';
  /** The main figure of a row. */
  lead?: 'rate' | 'amount';
  /** Names what the figures mean: with another basis, the ranking is another one. */
  basis?: string;
  /** In percent. */
  barOpacity?: number;
  barColor?: BarColor;
  barLength?: BarLength;
  numbers?: NumberStyle;
  rowDensity?: RowDensity;
  showClassIcons?: boolean;
  score?: NameScore;
  showDeaths?: boolean;
  showShare?: boolean;
  showTotal?: boolean;
  hideOtherNames?: boolean;
  measureLabels?: Partial<MeasureLabels>;
  rankingLabel?: string;
  onSelect?: (key: string) => void;
  onScoreChange?: (score: 'combatPower' | 'itemLevel') => void;
  rowHint?: (key: string) => ReactNode;
  deaths?: { count: (key: string) => number; inspect?: (key: string) => void };
  /** Moves the bars with every status. */
  live?: LiveFillSource | null;
  /** The party before its first fight. */
  lobby?: boolean;
  /** Without any motion. */
  still?: boolean;
}

const MEASURE_LABELS: Record<'damage' | 'healing', MeasureLabels> = {
  damage: { amount: 'damage', total: 'damage', unit: 'DPS' },
  healing: { amount: 'healing', total: 'healing, overheal included', unit: 'HPS' },
};

const OTHERS_COLOR = '#71717a';
const ROW_GAP_PX = 1;

/** Dark enough for white text, also where the window behind the rows is see-through. */
export function rowShade(barOpacity: number) {
  const least = (0.2 + barOpacity / 300).toFixed(3);
  return `rgb(0 0 0 / max(${least}, 1 - 0.45 / (1.0001 - var(--bv-shell-alpha, 1))))`;
}

function listMachines() {
  return {
    order: createRankOrder(),
    departures: createDepartures<RankingMember>(),
    motion: createRankMotion({ gap: ROW_GAP_PX }),
    writer: createFillWriter(),
    animate: !motionReduced(),
  };
}

/** The ranked players of a live meter or of a saved fight. */
export function DamageRanking({
  members,
  scope,
  measure = 'damage',
  lead = 'rate',
  basis = measure,
  barOpacity = 70,
  barColor = 'class',
  barLength = 'top',
  numbers = 'compact',
  rowDensity = 'standard',
  showClassIcons = true,
  score = 'combatPower',
  showDeaths = true,
  showShare = true,
  showTotal = true,
  hideOtherNames = false,
  measureLabels,
  rankingLabel = scope === 'own' ? 'Own ranking' : 'Party ranking',
  onSelect,
  onScoreChange,
  rowHint,
  deaths,
  live,
  lobby = false,
  still = false,
}: DamageRankingProps) {
  const [{ order, departures, motion, writer, animate }] = useState(listMachines);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const accent = ACCENT_COLORS[useOverlayAppearance().appearance.accent];

  const amountOf = (member: RankingMember) =>
    (measure === 'damage' ? member.damage : member.healing) ?? null;
  const byKey = new Map(members.map((member) => [member.key, member]));
  const keys = order(
    members.map((member) => ({ key: member.key, amount: amountOf(member) })),
    basis,
  );
  const rows = keys.flatMap((key) => byKey.get(key) ?? []);
  const leaving = departures.rows(rows, animate && !still);
  useRankMotion(motion, keys, still);

  // The last figures may have come too soon for their order.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the members starts it anew
  useEffect(() => {
    const timer = setTimeout(redraw, ORDER_HOLD_MS);
    return () => clearTimeout(timer);
  }, [members]);

  const attachList = useCallback(
    (list: HTMLOListElement) => {
      const stopFitting = followRowRoom(list);
      const stopFollowing = writer.attach(list, live, basis);
      return () => {
        stopFitting();
        stopFollowing();
      };
    },
    [writer, live, basis],
  );

  const length = shownBarLength(members, barLength);
  const words = { ...MEASURE_LABELS[measure], ...measureLabels };
  const look: RowLook = {
    lead,
    barOpacity,
    barColor,
    numbers,
    rowDensity,
    showClassIcons,
    showShare: showShare && members.some(({ share }) => share !== null),
    showTotal,
    score,
    lobby,
    showLobbyStatus: lobby && members.some(({ leader, ready }) => leader != null || ready != null),
    amountWord: words.amount,
    totalWord: words.total,
    unit: words.unit,
    ownWords: measureLabels !== undefined,
    onSelect,
    onScoreChange,
    inspectDeaths: deaths?.inspect,
  };

  function colorOf({ others, classId }: RankingMember) {
    if (others) return OTHERS_COLOR;
    return barColor === 'accent' ? accent : (meterClass(classId)?.color ?? accent);
  }

  function shownName({ name, own, others, classId }: RankingMember) {
    if (hideOtherNames && !own && !others) return meterClass(classId)?.label ?? 'Player';
    return name ?? 'Unknown player';
  }

  function row(member: RankingMember, leaves = false) {
    const { key, others = false, own = false, health } = member;
    const hidden = hideOtherNames && !own;
    return (
      <RankingRow
        {...look}
        rowKey={key}
        name={shownName(member)}
        classId={member.classId}
        own={own}
        others={others}
        color={colorOf(member)}
        fill={barFill(member, length)}
        rate={(measure === 'damage' ? member.dps : member.hps) ?? null}
        amount={amountOf(member)}
        share={member.share}
        deaths={showDeaths && !others ? (deaths?.count(key) ?? 0) : 0}
        combatPower={knownScore(member.combatPower)}
        combatPowerSource={member.combatPowerSource ?? null}
        itemLevel={knownScore(member.itemLevel)}
        origin={lobby ? lobbyOrigin(member.level, hidden ? null : member.serverId) : null}
        leader={member.leader === true}
        ready={member.ready ?? null}
        health={health?.remaining ?? null}
        healthSeenAt={health?.observedAt ?? null}
        healthStale={health?.stale ?? false}
        hint={others ? null : (rowHint?.(key) ?? null)}
        attachFill={live && !leaves ? writer.fill(key) : undefined}
      />
    );
  }

  return (
    <ol
      ref={attachList}
      aria-label={rankingLabel}
      data-reduce-motion={still ? '' : undefined}
      className="@container/ranking relative flex flex-col gap-px text-xs tabular-nums"
      style={{ '--row-shade': rowShade(barOpacity) } as CSSProperties}
    >
      {leaving.map((member) => (
        <li
          key={`left:${member.key}`}
          ref={motion.ghost(member.key, () => {
            departures.drop(member.key);
            redraw();
          })}
          aria-hidden
          inert
          className="pointer-events-none absolute inset-x-0 top-0"
        >
          {row(member, true)}
        </li>
      ))}
      {rows.map((member) => (
        <li key={member.key} ref={motion.row(member.key)}>
          {row(member)}
        </li>
      ))}
    </ol>
  );
}
