import { CalendarOff, CalendarPlus } from 'lucide-react';
import { Awaiting } from '../../backend/awaiting';
import { PATIENCE_MS } from '../../backend/door';
import { type LeaveOfAbsence, timeOff } from '../../backend/functions/leave';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';
import { useFollowedCharacter } from '../../player/followed-character';
import { ContentRow } from '../../ui/content-row';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import { type ArmedPhase, useArmedPress } from '../../ui/hooks/use-armed-press';
import { useNow } from '../../ui/hooks/use-now';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { canReturnEarly, leaveEnd, leaveStatus, leaveTiming, leaveWindow } from './leave';

const SECTIONS = [2, 3];

export function NoGuild() {
  return (
    <Notice icon={<CalendarOff className="size-5" />} title="No guild to tell">
      Follow a character in an active guild from the menu.
    </Notice>
  );
}

export const NO_TIME_OFF = "Couldn't load your time off";

/** The followed character's times off from its guild. */
export function LeaveOfAbsencePage({ onRequest }: { onRequest: () => void }) {
  const followed = useFollowedCharacter();
  const answer = useAnswer(
    timeOff.mine,
    followed && {
      characterId: followed.characterId,
      perPage: 50,
      sortBy: 'startDate',
      sortOrder: 'desc',
    },
  );
  const now = useNow();
  if (!followed) return <NoGuild />;
  if (!answer.known) {
    const label = 'Loading your time off';
    return <Awaiting answer={answer} label={label} sections={SECTIONS} failure={NO_TIME_OFF} />;
  }

  const { guildId, guildName } = followed;
  const leaves = answer.value.loas.filter((leave) => leave.guildId === guildId);
  const current = leaves
    .filter((leave) => ['pending', 'active'].includes(leave.status) && leaveEnd(leave) > now)
    .sort((one, other) => one.startDate - other.startDate);
  const past = leaves.filter((leave) => !current.includes(leave));
  const rows = (shown: LeaveOfAbsence[]) =>
    shown.map((leave) => <LeaveRow key={leave.id} leave={leave} guildId={guildId} now={now} />);
  const request = (
    <Button variant="primary" size="sm" onClick={onRequest}>
      <CalendarPlus aria-hidden className="size-3.5" />
      Add time off
    </Button>
  );
  return (
    <div className="flex flex-col gap-6">
      {current.length > 0 ? (
        <Section title="Current and upcoming" action={request}>
          {rows(current)}
        </Section>
      ) : (
        <Notice
          icon={<CalendarOff className="size-5" />}
          title="No time off planned"
          action={request}
        >
          Away for a while? Let {guildName || 'your guild'} know before you go.
        </Notice>
      )}
      {past.length > 0 && <Section title="Past">{rows(past)}</Section>}
    </div>
  );
}

function leaveDetail({ status, cancellationReason, reason }: LeaveOfAbsence) {
  if (status === 'cancelled' && cancellationReason) return `Cancelled: ${cancellationReason}`;
  return reason || 'No reason given';
}

type LeaveRowProps = { leave: LeaveOfAbsence; guildId: string; now: number };

export function LeaveRow({ leave, guildId, now }: LeaveRowProps) {
  const { label, tone } = leaveStatus(leave);
  return (
    <ContentRow
      icon={<CalendarOff className="size-4.5" />}
      tone={tone}
      eyebrow={leaveTiming(leave, now)}
      badge={<StatusBadge tone={tone}>{label}</StatusBadge>}
      title={leaveWindow(leave)}
      detail={leaveDetail(leave)}
    >
      {canReturnEarly(leave, now) && <ReturnEarly leave={leave} guildId={guildId} />}
    </ContentRow>
  );
}

const RETURN_TEXTS: Record<ArmedPhase, string> = {
  idle: "I'm back",
  armed: 'Press again to end your time off',
  pending: 'Ending…',
  done: "I'm back",
};

export function ReturnEarly({ leave, guildId }: Omit<LeaveRowProps, 'now'>) {
  const back = useOrder(timeOff.endEarly, {
    about: leave.id,
    otherwise: "Couldn't end your time off. Try again.",
    verbatim: true,
  });
  const end = () => back.run({ guildId, loaId: leave.id });
  const { phase, failed, press } = useArmedPress(end, PATIENCE_MS);
  return (
    <div className="flex flex-col items-start gap-1.5">
      <Button
        size="sm"
        variant={phase === 'armed' ? 'primary' : 'outline'}
        disabled={back.busy}
        onClick={press}
      >
        {RETURN_TEXTS[phase]}
      </Button>
      {failed && <Failure className="text-xs">{back.failure}</Failure>}
    </div>
  );
}
