import { useConvex } from 'convex/react';
import { CalendarOff, CalendarPlus } from 'lucide-react';
import { useState } from 'react';
import { actionFailure } from '@/lib/action-failure';
import { useLiveQuery } from '../../backend/use-live-query';
import { useFollowedCharacter } from '../../player/followed-character';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { type ArmedPhase, useArmedPress } from '../../ui/hooks/use-armed-press';
import { useNow } from '../../ui/hooks/use-now';
import { LoadFailure } from '../../ui/load-failure';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import {
  canReturnEarly,
  type LeaveOfAbsence,
  leaveApi,
  leaveEnd,
  leaveStatus,
  leaveTiming,
  leaveWindow,
} from './leave';

const SECTIONS = [2, 3];

export function NoGuild() {
  return (
    <Notice icon={<CalendarOff className="size-5" />} title="No guild to tell">
      Follow a character in an active guild from the menu.
    </Notice>
  );
}

export function NoAnswer() {
  return <LoadFailure title="Couldn't load your time off" />;
}

/** The followed character's times off from its guild. */
export function LeaveOfAbsencePage({ onRequest }: { onRequest: () => void }) {
  const followed = useFollowedCharacter();
  const { data, isError } = useLiveQuery(
    leaveApi.mine,
    followed && {
      characterId: followed.characterId,
      perPage: 50,
      sortBy: 'startDate',
      sortOrder: 'desc',
    },
  );
  const now = useNow();
  if (!followed) return <NoGuild />;
  if (isError) return <NoAnswer />;
  if (!data) return <PageSkeleton label="Loading your time off" sections={SECTIONS} />;

  const { guildId, guildName } = followed;
  const leaves = data.loas.filter((leave) => leave.guildId === guildId);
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
  const backend = useConvex();
  const [refusal, setRefusal] = useState<string | null>(null);

  async function end() {
    try {
      await backend.mutation(leaveApi.endEarly, { guildId, loaId: leave.id });
    } catch (cause) {
      setRefusal(actionFailure(cause));
      throw cause;
    }
  }
  const { phase, failed, press } = useArmedPress(end);
  return (
    <div className="flex flex-col items-start gap-1.5">
      <Button
        size="sm"
        variant={phase === 'armed' ? 'primary' : 'outline'}
        disabled={phase === 'pending'}
        onClick={press}
      >
        {RETURN_TEXTS[phase]}
      </Button>
      {failed && (
        <p role="alert" className="text-destructive text-xs">
          {refusal ?? "Couldn't end your time off. Try again."}
        </p>
      )}
    </div>
  );
}
