import { type ReactNode, useCallback } from 'react';
import { type CombatInterval, intervalStatistics } from '@/lib/aion2-combat/intervals';
import { skillFlagReading } from '@/lib/aion2-combat/skill-breakdown';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type MeterFight, rateSpan } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../../hud/use-meter-preferences';
import { Disclosure } from '../../../ui/raised/disclosure';
import { TipArea } from '../../../ui/tip-area';
import { SkillCastTimeline } from '../../analysis/skill-cast-timeline';
import { SkillPartyBreakdown } from '../../analysis/skill-performance';
import { fightIdentity } from '../../history/fight-actors';
import { skillLabel } from '../../meter/combat-labels';
import { meterClass } from '../../meter/meter-classes';
import { meterNumber, percentText } from '../../meter/meter-numbers';
import { HitStatistics, PlayerHitFlags } from '../skills/hit-statistics';
import { SkillRotation } from '../skills/skill-rotation';
import { SkillsTable } from '../skills/skills-table';
import { coversFight } from '../window-ranking';
import { EffectsTab } from './effects-tab';

interface PlayerViewProps {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  actor: ActorDetail;
}

interface ActorBreakdownProps extends PlayerViewProps {
  tab: 'skills' | 'buffs' | 'rotation' | 'hits';
  /** The part of the fight that the effects are shown for. */
  interval: CombatInterval;
}

/** What one player did in a fight, in the view of one tab. */
export function ActorBreakdown({ tab, interval, ...player }: ActorBreakdownProps) {
  if (tab === 'buffs') return <PlayerEffects {...player} interval={interval} />;
  if (tab === 'rotation') return <PlayerRotation {...player} />;
  return <PlayerSkills {...player} mode={tab} />;
}

function useSkillLabels(catalog: CombatCatalog | null) {
  return useCallback((code: number) => skillLabel(catalog, code), [catalog]);
}

function PlayerEffects({
  fight,
  detail,
  catalog,
  actor,
  interval,
}: PlayerViewProps & { interval: CombatInterval }) {
  return (
    <div className="grid grid-cols-1 gap-3">
      <WindowFigures detail={detail} actorKey={actor.key} interval={interval} />
      <EffectsTab
        actorKey={actor.key}
        detail={detail}
        elapsedMs={fight.durationMs}
        catalog={catalog}
        interval={interval}
        live={fight.live}
      />
    </div>
  );
}

interface WindowFiguresProps {
  detail: CombatDetail;
  actorKey: string;
  interval: CombatInterval;
}

function WindowFigures({ detail, actorKey, interval }: WindowFiguresProps) {
  if (coversFight(detail, interval)) return null;
  const figures = intervalStatistics(detail, interval).actors.find(({ key }) => key === actorKey);
  if (!figures) return null;
  const { damage, dps, share } = figures;
  return (
    <p className="text-muted text-xs">
      This player's selected window ·{' '}
      <strong className="font-semibold text-foreground">{meterNumber(damage)}</strong> damage ·{' '}
      <strong className="font-semibold text-foreground">{meterNumber(dps)}</strong> DPS
      {share !== null && ` · ${percentText(share)} of captured damage`}
    </p>
  );
}

function PlayerRotation({ fight, detail, catalog, actor }: PlayerViewProps) {
  const identity = useSkillLabels(catalog);
  const { partial, durationMs, sourceKey } = fight;
  const incomplete =
    partial || actor.skillTimingIncomplete === true || detail.truncated.includes('actors');
  return (
    <div className="grid grid-cols-1 gap-4">
      <SkillRotation
        actor={actor}
        durationMs={durationMs}
        reading={skillFlagReading(detail)}
        catalog={catalog}
        incomplete={incomplete}
      />
      {actor.skillActions && (
        <CooldownGaps>
          <SkillCastTimeline
            key={`${sourceKey} ${actor.key}`}
            actor={actor}
            durationMs={durationMs}
            identity={identity}
            incomplete={incomplete}
          />
        </CooldownGaps>
      )}
    </div>
  );
}

export function CooldownGaps({ children }: { children: ReactNode }) {
  return (
    <Disclosure label="Cooldown gaps and unused ready time">
      <TipArea>{children}</TipArea>
    </Disclosure>
  );
}

function PlayerSkills({
  fight,
  detail,
  catalog,
  actor,
  mode,
}: PlayerViewProps & { mode: 'skills' | 'hits' }) {
  const { rateBasis } = useMeterPreferences().preferences;
  const identity = useSkillLabels(catalog);
  const { durationMs, live } = fight;
  const reading = skillFlagReading(detail);
  return (
    <div className="grid grid-cols-1 gap-4">
      {mode === 'hits' && (
        <>
          <HitStatistics
            actor={actor}
            catalog={catalog}
            elapsedMs={durationMs}
            reading={reading}
            live={live}
          />
          <PlayerHitFlags actor={actor} elapsedMs={durationMs} reading={reading} live={live} />
        </>
      )}
      <SkillsTable
        actor={actor}
        detail={detail}
        catalog={catalog}
        elapsedMs={durationMs}
        span={rateSpan(fight, actor.key, rateBasis, 'damage')}
        color={meterClass(fightIdentity(fight, actor.key)?.classId)?.color}
        mode={mode}
      />
      {mode === 'skills' && (
        <Disclosure label="Compare with the party">
          <TipArea>
            <SkillPartyBreakdown
              actor={actor}
              party={detail.actors}
              durationMs={durationMs}
              flagReading={reading}
              identity={identity}
            />
          </TipArea>
        </Disclosure>
      )}
    </div>
  );
}
