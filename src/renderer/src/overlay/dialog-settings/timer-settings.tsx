import { aion2ScheduleCategories } from '@/lib/aion2-schedules/categories';
import { AION2_SCHEDULE_REGIONS, aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { aion2ServerClocks } from '@/shared/aion2-schedules/schedule';
import {
  chooseTimerRegion,
  toggleTimerCategory,
  useTimerCategories,
  useTimerRegion,
} from '../../timers/event-timer-choices';
import { CATEGORY_LABELS, REGION_LABELS } from '../../timers/event-timer-texts';
import { Group, Help, Row, SwitchRow } from '../../ui/dense-controls';
import { localTimeZone } from '../../ui/time';
import { TimerAlertSettings } from './timer-alert-settings';

export function TimerSettings() {
  const region = useTimerRegion();
  const shown = useTimerCategories();

  function choose(value: string) {
    const known = aion2ScheduleRegion(value);
    if (known) chooseTimerRegion(known);
  }
  return (
    <>
      <Group title="Region">
        <Row name="Server">
          <select
            aria-label="Timer region"
            value={region}
            className="h-7 rounded-md border border-input bg-control px-2 text-foreground text-xs transition-colors hover:bg-control-hover"
            onChange={(event) => choose(event.target.value)}
          >
            {AION2_SCHEDULE_REGIONS.map((id) => (
              <option key={id} value={id} className="bg-popover">
                {REGION_LABELS[id]}
              </option>
            ))}
          </select>
        </Row>
        <Help>
          Server clock: {aion2ServerClocks[region].timeZone}. Times shown in {localTimeZone()}.
          Choose the region you play on.
        </Help>
      </Group>
      <Group title="Timers on the toolbar">
        {aion2ScheduleCategories.map(({ id }) => (
          <SwitchRow
            key={id}
            name={CATEGORY_LABELS[id]}
            title={`${shown.includes(id) ? 'Hide' : 'Show'} the ${CATEGORY_LABELS[id]} timer`}
            checked={shown.includes(id)}
            onChange={() => toggleTimerCategory(id)}
          />
        ))}
        <Help group>
          Click a timer on the toolbar to see its full schedule. Showing a timer does not turn its
          alerts on.
        </Help>
      </Group>
      <TimerAlertSettings />
    </>
  );
}
