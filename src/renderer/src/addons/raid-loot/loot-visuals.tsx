import {
  Bookmark,
  Coins,
  Dices,
  Lock,
  type LucideIcon,
  Package,
  Sparkles,
  WandSparkles,
} from 'lucide-react';
import { Fragment } from 'react';
import { foreverGrades } from '@/lib/item-database/item-grades';
import { wowQualityColor } from '@/lib/wow-quality-colors';
import type { RollPhase } from '../../backend/functions/managed-loot';
import type { ObservedKind, ObservedRollOutcome } from '../../backend/functions/raid-reports';
import { cn } from '../../ui/cn';
import { Picture } from '../../ui/picture';

/** Item grades by the number that the game gives them. */
export const QUALITY_BY_RANK = foreverGrades;

export function wowQualityColorByRank(quality: number | null | undefined): string | null {
  const grade = QUALITY_BY_RANK[quality ?? -1];
  return (grade && wowQualityColor[grade]) ?? null;
}

/** Lighter or darker where the colour itself is hard to read on a card. */
export const LEGIBLE_RARITY_TEXT: Readonly<Record<string, string | undefined>> = {
  '#9d9d9d': '#b5bac1',
  '#ffffff': '#f2f3f5',
  '#0070dd': '#3a9bff',
  '#a335ee': '#c58bff',
  '#ff8000': '#ff9933',
};

export function lootRarityTextColor(rarityColor: string | null | undefined): string | undefined {
  if (!rarityColor) return undefined;
  return LEGIBLE_RARITY_TEXT[rarityColor.toLowerCase()] ?? rarityColor;
}

export const ITEM_ICON_SIZE = {
  xs: { frame: 'size-6 rounded-md', glyph: 14 },
  sm: { frame: 'size-8 rounded-lg', glyph: 16 },
  md: { frame: 'size-9 rounded-lg', glyph: 18 },
  lg: { frame: 'size-10 rounded-lg', glyph: 20 },
} as const;

const PLAIN_FRAME = '#5c5c5c';

type LootItemIconProps = {
  icon?: string | null;
  rarityColor?: string | null;
  size?: keyof typeof ITEM_ICON_SIZE;
  className?: string;
};

export function LootItemIcon({ icon, rarityColor, size = 'md', className }: LootItemIconProps) {
  const { frame, glyph } = ITEM_ICON_SIZE[size];
  return (
    <span
      aria-hidden
      className={cn(
        'grid shrink-0 place-items-center overflow-hidden border bg-raised text-faint',
        frame,
        className,
      )}
      style={{ borderColor: rarityColor ?? PLAIN_FRAME }}
    >
      <Picture src={icon} className="size-full object-cover" otherwise={<Package size={glyph} />} />
    </span>
  );
}

export const ROLL_PHASE_LABELS: Readonly<Record<RollPhase, string>> = {
  hard_reserve: 'Hard reserve',
  soft_reserve: 'Soft reserve',
  main_spec: 'Main spec',
  off_spec: 'Off spec',
};

type Glyph = { icon: LucideIcon; tone: string };

const PHASE_GLYPHS: Partial<Record<RollPhase, Glyph>> = {
  hard_reserve: { icon: Lock, tone: 'text-warning' },
  soft_reserve: { icon: Bookmark, tone: 'text-info' },
  main_spec: { icon: Dices, tone: 'text-info' },
};

export function ManagedRollPhaseTag({
  rollPhase,
  className,
}: {
  rollPhase: RollPhase;
  className?: string;
}) {
  const { icon: Icon, tone } = PHASE_GLYPHS[rollPhase] ?? { icon: Dices, tone: 'text-faint' };
  return (
    <span className={cn('inline-flex items-center gap-1 whitespace-nowrap', className)}>
      <Icon aria-hidden className={cn('size-3.5', tone)} />
      {ROLL_PHASE_LABELS[rollPhase]}
    </span>
  );
}

export const OBSERVED_KIND_LABEL: Record<ObservedKind, string> = {
  need: 'Need',
  greed: 'Greed',
  disenchant: 'DE',
  transmog: 'Transmog',
  roll: '',
  pass: '',
};

const KIND_GLYPHS: Partial<Record<ObservedKind, Glyph>> = {
  need: { icon: Dices, tone: 'text-success' },
  greed: { icon: Coins, tone: 'text-warning' },
  disenchant: { icon: Sparkles, tone: 'text-info' },
  transmog: { icon: WandSparkles, tone: 'text-info' },
  roll: { icon: Dices, tone: 'text-muted' },
};

export function ObservedRollKindIcon({
  kind,
  offSpec = false,
}: {
  kind: ObservedKind;
  offSpec?: boolean;
}) {
  const glyph = KIND_GLYPHS[kind];
  if (!glyph) return null;
  const tone = kind === 'need' && offSpec ? 'text-info' : glyph.tone;
  return <glyph.icon aria-hidden className={cn('size-3.5 shrink-0', tone)} />;
}

const MOST_ROLLS = 5;

function sourceLabel({ source, exact }: ObservedRollOutcome) {
  if (source === 'group') return exact ? 'Group loot' : 'Group loot (from chat)';
  return source === 'called' ? 'Roll-off' : 'Nearby /rolls';
}

export function ObservedRollSummary({ outcome }: { outcome: ObservedRollOutcome }) {
  const rolls = outcome.entries.filter(({ kind }) => kind !== 'pass');
  const passed = outcome.entries.length - rolls.length;
  return (
    <span>
      {sourceLabel(outcome)}: {rolls.length === 0 && 'no rolls'}
      {rolls.slice(0, MOST_ROLLS).map(({ player, kind, offSpec, roll }, index) => {
        const label = OBSERVED_KIND_LABEL[kind];
        return (
          <Fragment key={index}>
            {index > 0 && (
              <>
                <span aria-hidden>,</span>{' '}
              </>
            )}
            {player}{' '}
            <span className="whitespace-nowrap [&_svg]:inline [&_svg]:align-[-0.2em]">
              <ObservedRollKindIcon kind={kind} offSpec={offSpec} />{' '}
              {label && `${kind === 'need' && offSpec ? `${label} (OS)` : label} `}
              <span className="font-mono">{roll ?? '-'}</span>
            </span>
          </Fragment>
        );
      })}
      {passed > 0 && ` · ${passed} passed`}
    </span>
  );
}
