import { useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { useLiveQuery } from '../../backend/use-live-query';
import { useSingleCall } from '../../backend/use-single-call';
import { useNowMinute } from '../../ui/hooks/use-now';
import { Panel } from '../../ui/section';
import { SettingRow } from '../../ui/setting-row';
import { Switch } from '../../ui/switch';
import { applicationStatistics, getSettings, setRecruitmentEnabled } from './backend-functions';

const DAY_MS = 86_400_000;
const FRESH_MS = 300_000;

/** The start of a time's day in UTC: the statistics are asked for once a day. */
export function statisticsDay(time: number): number {
  return time - (time % DAY_MS);
}

function useWaitingText(guildId: string) {
  const now = statisticsDay(useNowMinute());
  const { data } = useLiveQuery(applicationStatistics, { guildId, now }, { keepPrevious: true });
  const waiting = data?.pendingReview;
  if (typeof waiting !== 'number') return null;
  return waiting === 0 ? 'Nothing waiting for review' : `${waiting} waiting for review`;
}

interface RecruitmentStripProps {
  guildId: string;
  /** The member may open and close recruitment. */
  canChange: boolean;
  /** Undefined until known. */
  moduleOn: boolean | undefined;
}

export function RecruitmentStrip({ guildId, canChange, moduleOn }: RecruitmentStripProps) {
  const waiting = useWaitingText(guildId);
  if (moduleOn === false) {
    return (
      <Panel>
        <SettingRow
          tone="warning"
          label="Recruitment is turned off"
          detail="A guild leader can turn it on in Settings → Modules on the web."
        />
      </Panel>
    );
  }
  if (canChange) return <RecruitmentSwitch guildId={guildId} waiting={waiting} />;
  return (
    <Panel>
      <SettingRow label="Applications" detail={waiting} />
    </Panel>
  );
}

function RecruitmentSwitch({ guildId, waiting }: { guildId: string; waiting: string | null }) {
  const backend = useConvex();
  const { data, isError, refetch } = useQuery({
    queryKey: ['vantor', 'recruitment-settings', guildId],
    queryFn: () => backend.query(getSettings, { guildId }),
    staleTime: FRESH_MS,
  });
  const { running, failure, run } = useSingleCall<'open' | 'close'>(['recruitment', guildId]);
  // After a change that couldn't be read again, the former answer may well be wrong.
  const stored = isError ? undefined : data && data.settings?.recruitmentEnabled === true;
  const accepting = running ? running === 'open' : stored;

  function change(recruitmentEnabled: boolean) {
    void run(recruitmentEnabled ? 'open' : 'close', async () => {
      await backend.mutation(setRecruitmentEnabled, { guildId, recruitmentEnabled });
      await refetch();
    });
  }

  const known = typeof accepting === 'boolean';
  return (
    <Panel>
      <SettingRow
        tone={known ? (accepting ? 'success' : 'neutral') : undefined}
        label={
          known
            ? accepting
              ? 'Accepting applications'
              : 'Not accepting applications'
            : 'Recruitment'
        }
        detail={isError ? "Couldn't load the recruitment switch" : waiting}
        warning={isError}
      >
        {known && (
          <Switch
            label="Accept applications"
            checked={accepting}
            disabled={running !== null}
            onChange={change}
          />
        )}
      </SettingRow>
      {failure && (
        <p role="alert" className="px-3.5 py-2.5 text-destructive text-xs leading-5">
          {failure}
        </p>
      )}
    </Panel>
  );
}
