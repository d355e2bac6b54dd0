import type { ReactNode } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type MeterFight, rateSpan } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../../hud/use-meter-preferences';
import { cn } from '../../../ui/cn';
import { localeNumber } from '../../../ui/locale';
import { Disclosure } from '../../../ui/raised/disclosure';
import { AreaTip, TipArea } from '../../../ui/tip-area';
import { ExperimentalCombatAnalysis } from '../../analysis/experimental-combat-analysis';
import { topHealer } from '../../history/fight-actors';
import { skillLabel } from '../../meter/combat-labels';
import { meterNumber, shortPercentText } from '../../meter/meter-numbers';
import { DamageRanking } from '../../meter/ranking/damage-ranking';
import { measureRanking } from '../../meter/ranking/party-ranking';
import { CodeIcon } from '../code-icon';
import { healingRows } from '../detail-readings';
import { basisLabel, EmptyTab, rateHint } from '../fight-view-pieces';

interface HealingTabProps {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  /** The player that the user has picked. */
  chosenKey: string | null;
  onSelectActor: (key: string) => void;
}

/** Who healed how much, and with what. */
export function HealingTab(props: HealingTabProps) {
  const { detail, fight } = props;
  return (
    <div className="grid gap-4">
      <PartyHealing {...props} />
      <Disclosure label="Raw restoration observations">
        <ExperimentalCombatAnalysis
          combat={detail.experimental}
          tab="healing"
          durationMs={fight.durationMs}
        />
      </Disclosure>
    </div>
  );
}

function PartyHealing({ fight, detail, catalog, chosenKey, onSelectActor }: HealingTabProps) {
  const { numbers } = useMeterPreferences().preferences;
  const { members, scope, sourceKey, durationMs } = fight;
  if (members.every(({ healing }) => healing == null)) {
    return (
      <EmptyTab title="Healing wasn't counted for this fight">
        Fights saved before Vantor counted healing, and account backups, have no healing totals. The
        raw observations below are all there is.
      </EmptyTab>
    );
  }
  const known = members.every(({ healing }) => healing != null);
  const total = known ? members.reduce((sum, { healing }) => sum + healing!, 0) : null;
  if (total === 0 && !detail.actors.some(({ healingSkills }) => healingSkills?.length)) {
    return (
      <EmptyTab title="No healing in this fight">
        Nobody in the party healed while this fight ran.
      </EmptyTab>
    );
  }
  const rate = total !== null && durationMs > 0 ? (total * 1000) / durationMs : null;
  const shownKey = chosenKey ?? topHealer(fight, detail);
  const actor = detail.actors.find(({ key }) => key === shownKey);
  return (
    <>
      <p className="text-muted text-xs">
        {scope === 'party' ? 'Party healing' : 'Healing'}{' '}
        <strong className="font-semibold text-foreground">{meterNumber(total)}</strong> ·{' '}
        <strong className="font-semibold text-foreground">{meterNumber(rate, true)}</strong> HPS ·
        overheal included
      </p>
      <DamageRanking
        members={measureRanking(members, 'healing')}
        scope={scope}
        measure="healing"
        basis={sourceKey}
        numbers={numbers}
        onSelect={(key) => {
          if (detail.actors.some((one) => one.key === key)) onSelectActor(key);
        }}
      />
      {actor && (
        <HealingSkillsTable
          fight={fight}
          actor={actor}
          name={members.find(({ key }) => key === actor.key)?.name ?? 'This player'}
          catalog={catalog}
        />
      )}
    </>
  );
}

interface HealingSkillsTableProps {
  fight: MeterFight;
  actor: ActorDetail;
  /** What the player is called. */
  name: string;
  catalog: CombatCatalog | null;
}

/** What a player healed with. */
export function HealingSkillsTable({ fight, actor, name, catalog }: HealingSkillsTableProps) {
  const { rateBasis } = useMeterPreferences().preferences;
  const span = rateSpan(fight, actor.key, rateBasis, 'healing');
  const { rows } = healingRows(actor, span.ms);
  if (rows.length === 0) {
    return <p className="text-muted text-sm">{name} didn't heal in this fight.</p>;
  }
  const rateName = basisLabel(span.basis, 'healing');
  const hint = rateHint(span, 'healing').replace(/^[ea]DPS/, rateName);
  return (
    <TipArea className="overflow-x-auto">
      <table
        aria-label={`${name}'s healing by skill`}
        className="w-full border-separate border-spacing-y-px text-xs tabular-nums"
      >
        <thead>
          <tr className="text-muted">
            <th scope="col" className="px-2 py-1 text-left font-medium">
              Skill
            </th>
            <Head tip="Shields count as healing until the game tells them apart.">Healing</Head>
            <Head>Share</Head>
            <Head tip="Heal messages: casts and over-time ticks">Heals</Head>
            <Head tip={hint}>{rateName}</Head>
            <Head>Largest</Head>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ skillCode, dot, amount, share, events, hps, max }) => {
            const label = skillLabel(catalog, skillCode);
            const skillTip = label.known
              ? `${label.name} · #${skillCode}`
              : 'Not in the skill catalog yet';
            return (
              <tr
                key={`${skillCode}:${dot ? 'hot' : 'heal'}`}
                className="transition-colors hover:bg-control"
              >
                <th
                  scope="row"
                  className="relative isolate h-7 rounded-l-sm px-2 text-left font-medium"
                >
                  <span
                    className="absolute inset-y-0 left-0 -z-1 rounded-sm bg-success/12"
                    style={{ width: `${Math.min(100, share)}%` }}
                  />
                  <span className="flex items-center gap-1.5 whitespace-nowrap">
                    <CodeIcon label={label} className="size-4" />
                    <AreaTip content={skillTip}>
                      <span className={cn(!label.known && 'font-normal text-muted')}>
                        {label.name}
                      </span>
                    </AreaTip>
                    {dot && (
                      <AreaTip content="Healing over time">
                        <span className="rounded-sm bg-muted px-1 font-normal text-2xs text-muted">
                          HoT
                        </span>
                      </AreaTip>
                    )}
                  </span>
                </th>
                <Cell tip={localeNumber(amount)}>
                  <strong className="font-bold">{meterNumber(amount)}</strong>
                </Cell>
                <Cell>{shortPercentText(share)}</Cell>
                <Cell>{localeNumber(events)}</Cell>
                <Cell tip={hps === null ? undefined : localeNumber(Math.round(hps))}>
                  {meterNumber(hps)}
                </Cell>
                <Cell tip={localeNumber(max)}>{meterNumber(max)}</Cell>
              </tr>
            );
          })}
        </tbody>
      </table>
    </TipArea>
  );
}

function Head({ tip, children }: { tip?: string; children: ReactNode }) {
  return (
    <th scope="col" className="whitespace-nowrap px-1.5 py-1 text-right font-medium">
      <AreaTip content={tip}>
        <span>{children}</span>
      </AreaTip>
    </th>
  );
}

function Cell({ tip, children }: { tip?: string; children: ReactNode }) {
  return (
    <td className="whitespace-nowrap px-1.5 text-right last:rounded-r-sm">
      <AreaTip content={tip}>
        <span>{children}</span>
      </AreaTip>
    </td>
  );
}
