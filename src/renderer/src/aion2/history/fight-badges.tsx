import type { FightKind } from '@/shared/aion2-combat/fight-kind';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import { pulse } from '../../hud/pulse';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { AreaTip } from '../../ui/tip-area';
import { ClassIcon } from '../meter/class-icon';
import { meterClass } from '../meter/meter-classes';
import { meterFigure } from '../meter/meter-numbers';
import { FightBadge } from './fight-labels';

/** The user's place among the party, by rate; null when nobody in it is known to be the user. */
export function ownPlace({ scope, members }: Pick<MeterFight, 'scope' | 'members'>) {
  if (scope !== 'party') return null;
  const ranked = members.toSorted((one, other) => (other.dps ?? -1) - (one.dps ?? -1));
  const place = ranked.findIndex(({ own }) => own);
  return place < 0 ? null : { dps: ranked[place]!.dps, rank: place + 1 };
}

/** As many classes as a row has room for. */
export const ROW_CLASS_ICONS = 6;

export function FightRate({ dps, numbers }: { dps: number | null; numbers: NumberStyle }) {
  const figure = meterFigure(dps, numbers);
  return (
    <span className="shrink-0 font-semibold text-foreground tabular-nums">
      {figure}
      {figure !== '—' && <span className="font-normal text-2xs text-muted">/s</span>}
    </span>
  );
}

export function ScopeBadge({ fight }: { fight: Pick<MeterFight, 'live' | 'scope'> }) {
  if (!fight.live) return <FightBadge>{fight.scope === 'party' ? 'Party' : 'Own'}</FightBadge>;
  return (
    <FightBadge tone="destructive">
      <span ref={pulse} aria-hidden className="size-1.5 rounded-full bg-current" />
      Live
    </FightBadge>
  );
}

export function KindBadge({ kind }: { kind: FightKind }) {
  if (kind === 'boss') {
    return (
      <FightBadge tone="warning" tip="The catalog lists this target as a boss">
        Boss
      </FightBadge>
    );
  }
  if (kind !== 'unknown') return null;
  return <FightBadge tip="The catalog cannot place this target">Unknown</FightBadge>;
}

function memberTip({ name, classId }: MeterRow) {
  const known = meterClass(classId)?.label;
  return [name, known].filter(Boolean).join(' · ') || 'Class unknown';
}

export function ClassIcons({ fight: { members } }: { fight: Pick<MeterFight, 'members'> }) {
  const more = members.length - ROW_CLASS_ICONS;
  return (
    <span className="flex min-w-0 items-center gap-px overflow-hidden [&>*]:shrink-0">
      {members.slice(0, ROW_CLASS_ICONS).map((member) => (
        <AreaTip key={member.key} content={memberTip(member)}>
          <ClassIcon classId={member.classId} className="size-3" />
        </AreaTip>
      ))}
      {more > 0 && <span className="pl-0.5 text-2xs text-faint">+{more}</span>}
    </span>
  );
}
