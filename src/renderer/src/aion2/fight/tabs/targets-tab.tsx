import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { StatusBadge } from '../../../ui/status-badge';
import { TargetName } from '../../history/fight-labels';
import { meterNumber, percentText } from '../../meter/meter-numbers';
import { targetHealth } from '../detail-readings';
import { EmptyTab } from '../fight-view-pieces';
import { HealthMeter } from '../health-meter';

interface TargetsTabProps {
  detail: CombatDetail;
  catalog: CombatCatalog | null;
}

export function TargetsTab({ detail, catalog }: TargetsTabProps) {
  const { targets, primaryTargetKey } = detail;
  if (targets.length === 0) {
    return (
      <EmptyTab title="No targets in this fight">
        Targets list what the counted players damaged. This fight has only healing, effects or
        damage taken, so there is nothing to list.
      </EmptyTab>
    );
  }
  const total = targets.reduce((sum, { damage }) => sum + damage, 0);
  return (
    <ul aria-label="Fight targets" className="grid gap-2">
      {targets.map((target) => {
        const health = targetHealth(target);
        return (
          <li key={target.key} className="grid gap-2 rounded-lg border bg-card px-3 py-2.5 text-xs">
            <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
              <TargetName
                catalog={catalog}
                target={target}
                className="font-semibold text-sm"
                iconSize="size-5"
              />
              {target.key === primaryTargetKey && <StatusBadge>Main target</StatusBadge>}
              <Tip content={`${localeNumber(target.damage)} damage from counted players`}>
                <strong className="ml-auto font-semibold text-sm">
                  {meterNumber(target.damage)}
                </strong>
              </Tip>
              {total > 0 && (
                <span className="w-12 text-right text-muted">
                  {percentText((target.damage * 100) / total)}
                </span>
              )}
            </div>
            {health ? (
              <>
                <div className="flex items-center justify-between gap-3 text-muted">
                  <Tip content="The largest HP observed during capture. Remaining HP alone does not confirm a kill.">
                    <span>Last observed HP</span>
                  </Tip>
                  <span>
                    {meterNumber(health.last)} / {meterNumber(health.max)} · {health.percent}%
                  </span>
                </div>
                <HealthMeter label="Last observed target health" percent={health.percent} />
              </>
            ) : (
              <p className="text-faint">Target health was not observed.</p>
            )}
          </li>
        );
      })}
    </ul>
  );
}
