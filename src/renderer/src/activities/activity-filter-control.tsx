import { SegmentedControl } from '../ui/segmented-control';
import { ACTIVITY_FILTERS, type ActivityFilter } from './activity-groups';

type ActivityFilterControlProps = {
  value: ActivityFilter;
  /** How many activities wait for an answer. */
  owed: number;
  onChange: (filter: ActivityFilter) => void;
};

export function ActivityFilterControl({ owed, ...control }: ActivityFilterControlProps) {
  return (
    <SegmentedControl
      label="Activity filter"
      options={ACTIVITY_FILTERS.map((option) =>
        option.value === 'respond' && owed > 0 ? { ...option, label: `Respond · ${owed}` } : option,
      )}
      {...control}
    />
  );
}
