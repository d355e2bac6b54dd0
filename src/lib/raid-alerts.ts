import { MINUTE_MS } from '@/shared/clock';

/** A delivery that went wrong longer ago than this helps nobody any more. */
const DELIVERY_NOTICE_MS = 60 * MINUTE_MS;

export interface RaidAlertStatus {
  on: boolean;
  nextAllowedAt: number | null;
  lastAlert: {
    sentAt: number;
    /** A user id. */
    sentBy: string;
    senderName: string;
    outcome: string;
    version: string;
    channel: { status: string } | null;
  } | null;
  /** Of the guild's settings. */
  version: string | null;
  channelName: string | null;
  roleNames: string[];
  directMessages: boolean;
}

/** What the dialog promises about an alert: the settings at the moment of its opening. */
export interface RaidAlertConfirmation
  extends Pick<RaidAlertStatus, 'version' | 'channelName' | 'roleNames' | 'directMessages'> {
  /** Every attempt has the same, so that an alert is never sent twice. */
  requestId: string;
}

export interface RaidAlertAudience {
  count: number;
  complete: boolean;
}

export type RaidAlertNotice =
  { kind: 'nobody_reached' } | { kind: 'failed' | 'unconfirmed'; channelName: string };

export type RaidAlertAudienceClaim =
  { kind: 'checking' | 'eligible' | 'nobody' } | { kind: 'exactly' | 'atLeast'; count: number };

export interface RaidAlertCooldown {
  sentByViewer: boolean;
  senderName: string;
  /** Null within the first minute. */
  minutesAgo: number | null;
  minutesLeft: number;
}

export function newRaidAlertRequestId(): string {
  return crypto.randomUUID();
}

export function raidAlertConfirmation(status: RaidAlertStatus): RaidAlertConfirmation {
  const { version, channelName, roleNames, directMessages } = status;
  return {
    requestId: newRaidAlertRequestId(),
    version,
    channelName,
    roleNames: [...roleNames],
    directMessages,
  };
}

export function raidAlertMinutesLeft(nextAllowedAt: number | null, now: number): number {
  return nextAllowedAt === null ? 0 : Math.ceil(Math.max(0, nextAllowedAt - now) / MINUTE_MS);
}

export function raidAlertClockTicking(nextAllowedAt: number | null, minuteNow: number): boolean {
  return nextAllowedAt !== null && nextAllowedAt > minuteNow;
}

export function raidAlertCooldown(
  { lastAlert, nextAllowedAt }: Pick<RaidAlertStatus, 'lastAlert' | 'nextAllowedAt'>,
  now: number,
  viewerId: string | null,
): RaidAlertCooldown | null {
  const minutesLeft = raidAlertMinutesLeft(nextAllowedAt, now);
  if (!lastAlert || minutesLeft === 0) return null;
  const minutesAgo = Math.floor((now - lastAlert.sentAt) / MINUTE_MS);
  return {
    sentByViewer: viewerId !== null && lastAlert.sentBy === viewerId,
    senderName: lastAlert.senderName,
    minutesAgo: minutesAgo < 1 ? null : minutesAgo,
    minutesLeft,
  };
}

/** What went wrong with the last alert, while it is still of use. */
export function lastRaidAlertNotice(
  { lastAlert, version, channelName }: RaidAlertStatus,
  now: number,
): RaidAlertNotice | null {
  if (!lastAlert) return null;
  if (lastAlert.outcome === 'nobody_reached') return { kind: 'nobody_reached' };
  const recent = now - lastAlert.sentAt < DELIVERY_NOTICE_MS;
  if (lastAlert.version !== version || !recent || !channelName) return null;
  const kind = lastAlert.channel?.status;
  return kind === 'failed' || kind === 'unconfirmed' ? { kind, channelName } : null;
}

export function raidAlertAudienceClaim({
  data,
  isError,
}: {
  data: RaidAlertAudience | undefined;
  isError: boolean;
}): RaidAlertAudienceClaim {
  if (isError) return { kind: 'eligible' };
  if (!data) return { kind: 'checking' };
  const { count, complete } = data;
  if (count === 0) return { kind: complete ? 'nobody' : 'eligible' };
  return { kind: complete ? 'exactly' : 'atLeast', count };
}

export function raidAlertNobodyToReach(
  { channelName }: Pick<RaidAlertConfirmation, 'channelName'>,
  audience: RaidAlertAudience | undefined,
): boolean {
  return !channelName && audience?.complete === true && audience.count === 0;
}

export function raidAlertSettingsChanged(
  confirmation: Pick<RaidAlertConfirmation, 'version'>,
  status: Pick<RaidAlertStatus, 'version'>,
): boolean {
  return confirmation.version !== status.version;
}
