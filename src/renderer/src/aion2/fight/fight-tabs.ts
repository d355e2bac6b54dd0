import { type ComponentType, createElement, type ReactNode } from 'react';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import { experimentalObservations } from '@/lib/aion2-combat/observations';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { CombatAnalysisTab } from '@/shared/overlay/overlay-dialog';
import { loadedWhenShown } from '../../ui/loaded-when-shown';
import type { FightReplay } from '../replay/fight-replay';
import { deathCount } from './fight-player';

/** What the tabs of a fight have to show. */
interface ShownFight {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  /** The player whose figures are shown. */
  actor: ActorDetail | null;
  /** The player that the user has picked. */
  chosenKey: string | null;
  onSelectActor: (key: string) => void;
  /** The part of the fight that is looked at. */
  interval: CombatInterval;
  onSelectInterval: (interval: CombatInterval) => void;
  /** The fight is being played back. */
  replay: FightReplay | null;
  onReplay: () => void;
}

export type FightTab = Exclude<CombatAnalysisTab, 'overview'> | 'rotation';

interface TabEntry {
  value: FightTab;
  label: string;
  title: string;
  /** Its figures follow the time window. */
  ranged?: boolean;
  /** During a replay, it shows what had happened up to its moment. */
  replayed?: boolean;
  /** It shows every player at once. */
  partyWide?: boolean;
  /** A figure beside the label; 0 is left out. */
  count?: (fight: MeterFight) => number | null;
  /** Nothing was seen of it in the whole fight. */
  empty?: (detail: CombatDetail) => boolean;
  view?: (shown: ShownFight) => ReactNode;
}

/** A view that is loaded when its tab is first opened, with what it takes from the fight. */
function view<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  properties: (shown: ShownFight) => NoInfer<Props> | null,
) {
  const Loaded = loadedWhenShown(load);
  return (shown: ShownFight) => {
    const given = properties(shown);
    return given && createElement(Loaded, given);
  };
}

/** What the chosen player did. */
function playerView(tab: 'skills' | 'buffs' | 'rotation' | 'hits') {
  return view(
    async () => (await import('./tabs/actor-breakdown')).ActorBreakdown,
    ({ fight, detail, catalog, actor, interval }) =>
      actor && { fight: fight.atDetail ?? fight, detail, catalog, actor, tab, interval },
  );
}

function observations(tab: 'defense' | 'support' | 'pvp') {
  return {
    empty: ({ experimental }: CombatDetail) =>
      !experimental || experimentalObservations(experimental, tab).length === 0,
    view: view(
      async () =>
        (await import('../analysis/experimental-combat-analysis')).ExperimentalCombatAnalysis,
      ({ fight, detail }) => ({ combat: detail.experimental, tab, durationMs: fight.durationMs }),
    ),
  };
}

/** In the order in which they stand. Those without a view aren't offered. */
export const TABS: readonly TabEntry[] = [
  {
    value: 'skills',
    label: 'Damage',
    title: 'Which skills did the damage',
    view: playerView('skills'),
  },
  {
    value: 'healing',
    label: 'Healing',
    title: 'Healing by player and skill',
    view: view(
      async () => (await import('./tabs/healing-tab')).HealingTab,
      ({ fight, detail, catalog, chosenKey, onSelectActor }) => ({
        fight,
        detail,
        catalog,
        chosenKey,
        onSelectActor,
      }),
    ),
  },
  {
    value: 'taken',
    label: 'Damage taken',
    title: 'Damage each player took, and how often they were hit',
    partyWide: true,
    view: view(
      async () => (await import('./tabs/taken-tab')).TakenTab,
      ({ fight, detail }) => ({ fight, detail }),
    ),
  },
  {
    value: 'buffs',
    label: 'Buffs',
    title: 'Effects and their uptime',
    ranged: true,
    replayed: true,
    view: playerView('buffs'),
  },
  {
    value: 'deaths',
    label: 'Deaths',
    title: 'Who died, when, the last hit they took and how long they stayed down',
    partyWide: true,
    count: deathCount,
    view: view(
      async () => (await import('./tabs/deaths-tab')).DeathsTab,
      ({ fight, detail, catalog }) => ({ fight, detail, catalog }),
    ),
  },
  {
    value: 'replay',
    label: 'Replay',
    title: 'The fight on a map: where everyone stood, their health and whom the boss hit',
    partyWide: true,
    view: view(
      async () => (await import('../replay/replay-tab')).ReplayTab,
      ({ fight, detail, catalog, replay, onReplay }) => ({
        fight,
        detail,
        catalog,
        replay,
        onStart: onReplay,
      }),
    ),
  },
  {
    value: 'timeline',
    label: 'Timeline',
    title: 'Damage per second',
    ranged: true,
    view: view(
      async () => (await import('./tabs/fight-timeline-chart')).FightTimelineChart,
      ({ fight, detail, catalog, interval, onSelectInterval, replay }) => ({
        fight,
        detail,
        catalog,
        range: replay ? null : interval,
        onSelectInterval,
        replay,
      }),
    ),
  },
  {
    value: 'rotation',
    label: 'Rotation',
    title: "Each skill's casts on one time axis",
    view: playerView('rotation'),
  },
  {
    value: 'hits',
    label: 'Hits',
    title: 'Critical, back, perfect, double and repeated hits',
    view: playerView('hits'),
  },
  {
    value: 'targets',
    label: 'Targets',
    title: 'Damage and observed health per target',
    view: view(
      async () => (await import('./tabs/targets-tab')).TargetsTab,
      ({ detail, catalog }) => ({ detail, catalog }),
    ),
  },
  { value: 'compare', label: 'Compare', title: 'Compare another fight against the same target' },
  {
    value: 'defense',
    label: 'Defense',
    title: 'Experimental incoming amounts, shields and HP',
    ...observations('defense'),
  },
  {
    value: 'support',
    label: 'Support',
    title: 'Experimental effect applications',
    ...observations('support'),
  },
  {
    value: 'pvp',
    label: 'PvP',
    title: 'Experimental player-directed amounts',
    ...observations('pvp'),
  },
];

/** The tab that a request to open a fight leads to. */
export function detailTab(requested: CombatAnalysisTab | undefined): FightTab {
  return requested === undefined || requested === 'overview' ? 'skills' : requested;
}
