import { type ComponentType, createElement, lazy, type ReactNode } from 'react';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import type { CombatCatalog } from '@/shared/aion2-combat-catalog';
import type { ActorDetail, CombatDetail } from '@/shared/aion2-combat-detail';
import type { MeterFight } from '@/shared/aion2-fight-entries';
import type { CombatAnalysisTab } from '@/shared/overlay-dialog';
import type { FightActor } from '../history/fight-actors';

/** What the tabs of a fight have to show. */
export interface ShownFight {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  actors: FightActor[];
  /** The player whose figures are shown. */
  actor: ActorDetail | null;
  /** The player that the user has picked. */
  chosenKey: string | null;
  onSelectActor: (key: string) => void;
  interval: CombatInterval;
  onSelectInterval: (interval: CombatInterval) => void;
}

export type FightTab = Exclude<CombatAnalysisTab, 'overview'> | 'rotation';

interface TabEntry {
  value: FightTab;
  label: string;
  title: string;
  /** Its figures follow the time window. */
  ranged?: true;
  /** It shows every player at once. */
  partyWide?: true;
  /** Nothing is shown without a player. */
  ofActor?: true;
  view?: (shown: ShownFight) => ReactNode;
}

/** A view that is loaded when its tab is first opened, with what it takes from the fight. */
function view<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  properties: (shown: ShownFight) => NoInfer<Props>,
) {
  const Loaded = lazy(async () => ({ default: (await load()) as ComponentType<object> }));
  return (shown: ShownFight) => createElement(Loaded, properties(shown));
}
