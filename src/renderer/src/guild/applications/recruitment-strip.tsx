import { DAY_MS } from '@/shared/clock';
import { applications, recruitment } from '../../backend/functions/applications';
import { useAnswer } from '../../backend/use-answer';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { Failure } from '../../ui/failure';
import { useNowMinute } from '../../ui/hooks/use-now';
import { Panel } from '../../ui/section';
import { SettingRow } from '../../ui/setting-row';
import { Switch } from '../../ui/switch';

/** The start of a time's day in UTC: the statistics are asked for once a day. */
export function statisticsDay(time: number): number {
  return time - (time % DAY_MS);
}

function useWaitingText(guildId: string) {
  const now = statisticsDay(useNowMinute());
  const statistics = useAnswer(applications.statistics, { guildId, now }, { keepFormer: true });
  const waiting = statistics.value?.pendingReview ?? null;
  if (waiting === null) return null;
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
  const settings = useAnswer(recruitment.settings, { guildId });
  const change = useOrder(recruitment.setEnabled, {
    about: `recruitment in ${guildId}`,
    ...WORD_FOR_WORD,
  });
  // After a change that couldn't be read again, the former answer may well be wrong.
  const failed = settings.known ? settings.stale : settings.failed;
  const stored =
    settings.known && !failed ? settings.value.settings?.recruitmentEnabled === true : undefined;
  const accepting = change.running?.recruitmentEnabled ?? stored;

  const known = accepting !== undefined;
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
        detail={failed ? "Couldn't load the recruitment switch" : waiting}
        warning={failed}
      >
        {known && (
          <Switch
            label="Accept applications"
            checked={accepting}
            disabled={change.busy}
            onChange={(recruitmentEnabled) => void change.run({ guildId, recruitmentEnabled })}
          />
        )}
      </SettingRow>
      <Failure className="px-3.5 py-2.5 text-xs leading-5">{change.failure}</Failure>
    </Panel>
  );
}
