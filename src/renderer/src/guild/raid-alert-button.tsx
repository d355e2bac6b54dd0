import { Megaphone, Siren, TriangleAlert } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Field, FieldLabel } from 'tessel/bindings/field';
import {
  lastRaidAlertNotice,
  type RaidAlertAudienceClaim,
  type RaidAlertConfirmation,
  type RaidAlertCooldown,
  type RaidAlertNotice,
  type RaidAlertStatus,
  raidAlertAudienceClaim,
  raidAlertClockTicking,
  raidAlertConfirmation,
  raidAlertCooldown,
  raidAlertMinutesLeft,
  raidAlertNobodyToReach,
  raidAlertSettingsChanged,
} from '@/lib/raid-alerts';
import { raidAlerts } from '../backend/functions/raid-alerts';
import { useAnswer } from '../backend/use-answer';
import { useOrder } from '../backend/use-order';
import { useGuildPermissions } from '../player/use-guild-permissions';
import { cn } from '../ui/cn';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { Dialog } from '../ui/flat/dialog';
import { useNow, useNowMinute } from '../ui/hooks/use-now';
import { useOpening } from '../ui/hooks/use-opening';
import { Input } from '../ui/raised/input';
import { TONE_ICON_CLASS, type Tone } from '../ui/status-badge';
import { told } from '../ui/told';
import { useRaidAlert } from './use-raid-alert';

const LOCATION_LIMIT = 80;
const NOTE_LIMIT = 200;

/** Refusals that are written for whoever sends an alert. */
const SEND_ERROR_CODES: ReadonlySet<unknown> = new Set([
  'BAD_REQUEST',
  'FORBIDDEN',
  'CONFLICT',
  'TOO_MANY_REQUESTS',
  'PRECONDITION_FAILED',
]);

/** Counts by the second only during a cooldown. */
function useCooldownNow(nextAllowedAt: number | null) {
  const minute = useNowMinute();
  const ticking = raidAlertClockTicking(nextAllowedAt, minute);
  const second = useNow(ticking);
  return ticking ? second : minute;
}

const URGENT = 'bg-action bg-destructive-solid text-white hover:bg-destructive-solid/85';

/** The button where the guild has raid alerts and the viewer may send them. */
export function GuildRaidAlert({ guildId, viewerId }: Omit<RaidAlertButtonProps, 'status'>) {
  const { can } = useGuildPermissions(guildId);
  const status = useRaidAlert(can('send_raid_alerts') ? guildId : null);
  return (
    status && (
      <RaidAlertButton key={guildId} guildId={guildId} status={status} viewerId={viewerId} />
    )
  );
}

type RaidAlertButtonProps = {
  guildId: string;
  status: RaidAlertStatus;
  /** The signed-in user. */
  viewerId: string | null;
};

export function RaidAlertButton({ guildId, status, viewerId }: RaidAlertButtonProps) {
  const now = useCooldownNow(status.nextAllowedAt);
  const minutesLeft = raidAlertMinutesLeft(status.nextAllowedAt, now);
  const notice = lastRaidAlertNotice(status, now);
  const dialog = useOpening<RaidAlertConfirmation>();
  return (
    <>
      <Button
        size="sm"
        className={cn('relative', minutesLeft > 0 ? 'text-muted' : `border-0 ${URGENT}`)}
        onClick={() => dialog.open(raidAlertConfirmation(status))}
      >
        <Siren aria-hidden className="size-3.5" />
        {minutesLeft > 0 ? `Raid alert · ${minutesLeft}m left` : 'Raid alert'}
        {notice && (
          <>
            <span
              aria-hidden
              className="absolute -top-1 -right-1 size-2.5 rounded-full bg-warning ring-2 ring-background"
            />
            <span className="sr-only">The last raid alert had a delivery problem</span>
          </>
        )}
      </Button>
      {dialog.opened && (
        <RaidAlertDialog
          guildId={guildId}
          status={status}
          confirmation={dialog.opened}
          viewerId={viewerId}
          now={now}
          notice={notice}
          onClose={dialog.close}
        />
      )}
    </>
  );
}

type RaidAlertDialogProps = RaidAlertButtonProps & {
  confirmation: RaidAlertConfirmation;
  now: number;
  notice: RaidAlertNotice | null;
  onClose: () => void;
};

export function RaidAlertDialog(props: RaidAlertDialogProps) {
  const { guildId, status, confirmation, viewerId, now, notice, onClose } = props;
  const { requestId, version } = confirmation;
  const formId = useId();
  const [location, setLocation] = useState('');
  const [note, setNote] = useState('');
  const [sent, setSent] = useState(false);
  const { busy, failure, run } = useOrder(raidAlerts.send, {
    about: requestId,
    otherwise: "Couldn't send the raid alert. Try again.",
    speaking: SEND_ERROR_CODES,
    onDone: () => setSent(true),
  });
  const audience = useAnswer(
    raidAlerts.audience,
    confirmation.directMessages && !sent ? { guildId } : null,
    { gcTime: 0 },
  );

  const cooldown = raidAlertCooldown(status, now, viewerId);
  const changed = raidAlertSettingsChanged(confirmation, status);
  // After a failure the former count is still there, but holds nothing back.
  const unsure = audience.known ? audience.stale : audience.failed;
  const nobody = !unsure && raidAlertNobodyToReach(confirmation, audience.value);
  const ready = !busy && !cooldown && !changed && !nobody;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!ready || version === null) return;
    const [place, words] = [location.trim(), note.trim()];
    void run({
      guildId,
      requestId,
      version,
      ...(place && { location: place }),
      ...(words && { note: words }),
    });
  }

  if (sent) {
    return (
      <Dialog
        size="sm"
        title="Raid alert"
        onClose={onClose}
        footer={
          <Button className="ml-auto" onClick={onClose}>
            Close
          </Button>
        }
      >
        <p ref={told} className="px-5 py-6 text-sm">
          Sending raid alert.
        </p>
      </Dialog>
    );
  }
  const claims = destinations(
    confirmation,
    raidAlertAudienceClaim({ data: audience.value, isError: unsure }),
  );
  return (
    <Dialog
      size="sm"
      title="Send a raid alert?"
      hint="Real raids only. Your name appears on the alert, and misuse can get you kicked from the guild."
      busy={busy}
      onClose={onClose}
      footer={
        <>
          <Button variant="ghost" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button
            type="submit"
            form={formId}
            disabled={!ready || version === null}
            data-agent-confirm="Send a raid alert to this guild on Discord. Real raids only."
            className={`ml-auto border-0 ${URGENT}`}
          >
            Send raid alert
          </Button>
        </>
      }
    >
      <form id={formId} noValidate className="flex flex-col gap-4 px-5 py-4" onSubmit={submit}>
        {cooldown && <DialogNotice tone="warning" text={cooldownText(cooldown)} />}
        {notice && (
          <DialogNotice
            tone={notice.kind === 'failed' ? 'destructive' : 'warning'}
            text={noticeText(notice)}
          />
        )}
        {changed ? (
          <DialogNotice
            tone="warning"
            text="Raid alert settings changed. Close and open this again to review them."
          />
        ) : (
          claims.length > 0 && (
            <IconLine icon={<Megaphone aria-hidden />} className="text-muted">
              {claims.join(' · ')}
            </IconLine>
          )
        )}
        <OptionalText
          label="Location"
          placeholder="e.g. North base"
          maxLength={LOCATION_LIMIT}
          disabled={busy}
          value={location}
          onChange={setLocation}
        />
        <OptionalText
          label="Note"
          placeholder="e.g. Bring everyone"
          maxLength={NOTE_LIMIT}
          disabled={busy}
          value={note}
          onChange={setNote}
        />
        <Failure className="wrap-anywhere text-xs leading-5">{failure}</Failure>
      </form>
    </Dialog>
  );
}

type OptionalTextProps = {
  label: string;
  placeholder: string;
  maxLength: number;
  disabled: boolean;
  value: string;
  onChange: (value: string) => void;
};

function OptionalText({ label, onChange, ...input }: OptionalTextProps) {
  return (
    <Field>
      <FieldLabel className="mb-1.5 block font-medium text-sm">
        {label} <span className="font-normal text-faint">(optional)</span>
      </FieldLabel>
      <Input {...input} onValueChange={onChange} />
    </Field>
  );
}

type IconLineProps = { icon: ReactNode; className?: string; children: ReactNode };

function IconLine({ icon, className, children }: IconLineProps) {
  return (
    <div className="flex items-start gap-2.5 text-xs leading-5">
      <span className={cn('mt-0.5 shrink-0 [&_svg]:size-4', className)}>{icon}</span>
      <span className="wrap-anywhere min-w-0">{children}</span>
    </div>
  );
}

export function DialogNotice({ tone, text }: { tone: Tone; text: string }) {
  return (
    <div role="status">
      <IconLine icon={<TriangleAlert aria-hidden />} className={TONE_ICON_CLASS[tone]}>
        {text}
      </IconLine>
    </div>
  );
}

const ROLE_LIST = new Intl.ListFormat('en');

/** Where the alert will go, as it was settled when the dialog opened. */
function destinations(
  { channelName, roleNames, directMessages }: RaidAlertConfirmation,
  claim: RaidAlertAudienceClaim,
): string[] {
  return [
    channelName && `Posts in #${channelName}`,
    channelName &&
      roleNames.length > 0 &&
      `Pings ${ROLE_LIST.format(roleNames.map((name) => `@${name}`))}`,
    directMessages && audienceClaimText(claim),
  ].filter((text): text is string => !!text);
}

export function audienceClaimText(claim: RaidAlertAudienceClaim): string {
  switch (claim.kind) {
    case 'checking':
      return 'Checking DM recipients…';
    case 'eligible':
      return 'DMs eligible members';
    case 'nobody':
      return 'No members to DM';
    case 'exactly':
      return claim.count === 1 ? 'DMs 1 member' : `DMs ${claim.count} members`;
    case 'atLeast':
      return `DMs ${claim.count}+ members`;
  }
}

export function noticeText(notice: RaidAlertNotice): string {
  switch (notice.kind) {
    case 'nobody_reached':
      return 'Last raid alert reached nobody. Members need Discord linked for DMs, or a guild leader can set an alert channel in Discord settings on the web.';
    case 'failed':
      return `Couldn't post the last raid alert in #${notice.channelName}. Ask a guild leader to check the bot's permissions there.`;
    case 'unconfirmed':
      return `Couldn't confirm the last raid alert posted in #${notice.channelName}. Check the channel before sending another.`;
  }
}

export function cooldownText(cooldown: RaidAlertCooldown): string {
  const { sentByViewer, senderName, minutesAgo, minutesLeft } = cooldown;
  const ago = minutesAgo === null ? 'just now' : `${minutesAgo}m ago`;
  const sender = sentByViewer ? 'You' : senderName;
  return `${sender} sent one ${ago}. Wait ${minutesLeft}m to send another.`;
}
