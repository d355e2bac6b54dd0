import { maybe, named, nullOr, only, type Read, record, where, whole } from '../readers';
import { isTime } from '../value-rules';

const time = only(isTime);

/** How one process of the app was doing since it was last asked. */
const sample = record({
  pid: whole(1, 4_294_967_295),
  /** Epoch milliseconds at which the process's own clock began. */
  createdAt: time,
  at: time,
  /** 0 for the first sample. */
  intervalMs: time,
  /** 100 is one logical core. */
  cpuPercent: nullOr(where(time, (percent) => percent <= 1_000_000)),
  rssKiB: time,
  heapUsedKiB: time,
  /** The longest that the process kept anything waiting. */
  loopDelayMaxMs: nullOr(time),
});
export type RuntimePerformanceSample = Read<typeof sample>;
export const runtimePerformanceSample = maybe(named('performance', sample));
