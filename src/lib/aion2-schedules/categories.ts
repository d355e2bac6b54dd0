import type { Aion2EventId } from '@/shared/aion2-schedules/schedule';

export type Aion2ScheduleCategoryId = 'shugo' | 'rift' | 'bosses' | 'resets';

export interface Aion2ScheduleCategory {
  id: Aion2ScheduleCategoryId;
  /** Of two events that start together, the later one here is shown. */
  events: readonly Aion2EventId[];
}

export const aion2ScheduleCategories: readonly Aion2ScheduleCategory[] = [
  { id: 'shugo', events: ['shugo-festival'] },
  { id: 'rift', events: ['spacetime-rift'] },
  {
    id: 'bosses',
    events: [
      'watcher-kaira',
      'argo-spirit-king',
      'artifact-siege',
      'siege-bosses',
      'guardian-lord-nahma',
    ],
  },
  { id: 'resets', events: ['daily-reset', 'weekly-reset'] },
];
