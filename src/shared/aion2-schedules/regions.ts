/** The server regions that have event schedules. */
export const AION2_SCHEDULE_REGIONS = ['nae', 'naw', 'eu', 'la', 'as', 'kr', 'tw'] as const;

export type Aion2ScheduleRegion = (typeof AION2_SCHEDULE_REGIONS)[number];

export function aion2ScheduleRegion(value: unknown): Aion2ScheduleRegion | null {
  return AION2_SCHEDULE_REGIONS.find((region) => region === value) ?? null;
}
