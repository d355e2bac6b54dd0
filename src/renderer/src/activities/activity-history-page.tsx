import { CalendarCheck, CalendarX, History } from 'lucide-react';
import { wordLabel } from '@/lib/words';
import { Awaiting } from '../backend/awaiting';
import { activities, type PastActivity } from '../backend/functions/activities';
import { useAnswer } from '../backend/use-answer';
import { type FollowedCharacter, useFollowedCharacter } from '../player/followed-character';
import { dashboardQueryNow } from '../player/use-player-dashboard';
import { ContentRow } from '../ui/content-row';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { StatusBadge, type Tone } from '../ui/status-badge';
import { calendarDateTime } from '../ui/time';

export const OUTCOME_TONES: Readonly<Record<string, Tone>> = {
  attended: 'success',
  signed_up: 'success',
  late: 'warning',
  left_early: 'warning',
  tentative: 'warning',
  no_show: 'destructive',
  excused: 'neutral',
  declined: 'neutral',
  waitlisted: 'warning',
  bench: 'neutral',
};

export const outcomeLabel = wordLabel;

export function ActivityHistoryPage() {
  const character = useFollowedCharacter();
  if (!character) {
    return (
      <Notice icon={<CalendarX className="size-5" />} title="No guild history yet">
        Activities you attend with a guild are listed here.
      </Notice>
    );
  }
  return <CharacterHistory key={character.characterId} character={character} />;
}

function CharacterHistory({ character }: { character: FollowedCharacter }) {
  const { guildId, characterId } = character;
  const history = useAnswer(
    activities.history,
    { guildId, characterId, now: dashboardQueryNow() },
    { keepFormer: true },
  );
  if (!history.known) {
    const failure = "Couldn't load activity history";
    return (
      <Awaiting
        answer={history}
        label="Loading activity history"
        sections={SIX_ROWS}
        failure={failure}
      />
    );
  }
  const { activities: past, hasMore } = history.value;
  if (past.length === 0) {
    return (
      <Notice icon={<History className="size-5" />} title="No past activities yet">
        Activities you took part in show up here.
      </Notice>
    );
  }
  return (
    <div className="flex flex-col gap-2.5">
      <Section title="Recent">
        {past.map((activity) => (
          <HistoryRow key={activity.id} activity={activity} />
        ))}
      </Section>
      {hasMore && <p className="text-faint text-xs">Showing the 100 most recent.</p>}
    </div>
  );
}

const SIX_ROWS = [6];

function HistoryRow({ activity }: { activity: PastActivity }) {
  const { name, scheduledAt, activityType, response } = activity;
  const status = response?.status;
  const tone = (status && OUTCOME_TONES[status]) || 'neutral';
  return (
    <ContentRow
      icon={<CalendarCheck className="size-4.5" />}
      tone={tone}
      eyebrow={calendarDateTime(scheduledAt)}
      badge={<StatusBadge tone={tone}>{status ? outcomeLabel(status) : 'No response'}</StatusBadge>}
      title={name}
      detail={activityType && outcomeLabel(activityType)}
    />
  );
}
