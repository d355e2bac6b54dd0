import {
  type Aion2ScheduleCategoryId,
  aion2ScheduleCategories,
} from '@/lib/aion2-schedules/categories';
import { type Aion2ScheduleRegion, aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { aion2SuggestedRegion } from '@/shared/aion2-schedules/schedule';
import { json, or } from '@/shared/readers';
import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';
import { localTimeZone } from '../ui/time';
import { someOf } from './timer-alert-preferences';

type Categories = readonly Aion2ScheduleCategoryId[];

export const DEFAULT_CATEGORIES: Categories = ['rift', 'shugo', 'bosses'];

function categoriesWhere(shown: (id: Aion2ScheduleCategoryId) => boolean): Categories {
  return aion2ScheduleCategories.map(({ id }) => id).filter(shown);
}

const region = storedValue<Aion2ScheduleRegion>(
  'bv-overlay:timer-region',
  (stored) =>
    aion2ScheduleRegion(stored) ??
    // "global" is no region, but it rules out those with a client of their own.
    aion2SuggestedRegion(localTimeZone(), stored === 'global' ? stored : undefined),
);

const categories = storedValue<Categories>(
  'bv-overlay:timer-categories',
  json(or(someOf(aion2ScheduleCategories.map(({ id }) => id)), DEFAULT_CATEGORIES)),
);

/** The server region whose events the player follows. */
export function useTimerRegion(): Aion2ScheduleRegion {
  return useStore(region);
}

export const currentTimerRegion = region.current;
export const chooseTimerRegion = region.set;

/** What the toolbar shows. The order has no meaning. */
export function useTimerCategories(): Categories {
  return useStore(categories);
}

export function toggleTimerCategory(category: Aion2ScheduleCategoryId): void {
  const shown = categories.current();
  categories.set(categoriesWhere((id) => shown.includes(id) !== (id === category)));
}
