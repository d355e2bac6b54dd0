import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../../hud/use-meter-preferences';
import { counted } from '../../../ui/counted';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { meterFigure } from '../../meter/meter-numbers';
import { DamageRanking } from '../../meter/ranking/damage-ranking';
import { fightPlayer } from '../fight-player';
import { EmptyTab } from '../fight-view-pieces';

/** How much damage each player took. */
export function TakenTab({ fight, detail }: { fight: MeterFight; detail: CombatDetail }) {
  const { numbers } = useMeterPreferences().preferences;
  const hurt = detail.actors.flatMap(({ key, damageTaken, deaths = [] }) =>
    damageTaken ? [{ key, ...damageTaken, deaths: deaths.length }] : [],
  );
  if (hurt.length === 0) {
    return (
      <EmptyTab title="No damage taken was counted">
        This fight was saved before damage taken was counted, or nothing hit the party.
      </EmptyTab>
    );
  }
  const total = hurt.reduce((sum, { damage }) => sum + damage, 0);
  const most = hurt.reduce((top, { damage }) => Math.max(top, damage), 0);
  const rows = hurt
    .map(({ key, damage }) => ({
      key,
      ...fightPlayer(fight, key),
      damage,
      share: total > 0 ? (damage * 100) / total : null,
      bar: most > 0 ? (damage * 100) / most : 0,
    }))
    .sort((one, other) => other.damage - one.damage);

  function hint(key: string) {
    const row = hurt.find((one) => one.key === key);
    if (!row) return null;
    const hits = `${localeNumber(row.damage)} damage from ${counted(row.hits, 'hit')}`;
    return row.deaths > 0 ? `${hits}, ${counted(row.deaths, 'death')}` : hits;
  }

  return (
    <div className="grid gap-2">
      <DamageRanking
        members={rows}
        scope="party"
        lead="amount"
        basis={`${fight.sourceKey}:taken`}
        rankingLabel="Damage taken"
        numbers={numbers}
        rowHint={hint}
      />
      <Tip
        content={`${localeNumber(total)} damage taken. Who hit each player, and with what, is not captured yet.`}
      >
        <p
          // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
          tabIndex={0}
          className="w-fit rounded-sm text-muted text-xs"
        >
          Party took{' '}
          <strong className="font-semibold text-foreground">{meterFigure(total, numbers)}</strong>
        </p>
      </Tip>
    </div>
  );
}
