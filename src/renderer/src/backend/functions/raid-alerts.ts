import type { RaidAlertAudience, RaidAlertStatus } from '@/lib/raid-alerts';
import { flag, list, maybe, number, or, record, text } from '@/shared/readers';
import { order, question } from '../door';

export const raidAlerts = {
  status: question<{ guildId: string }>('raidAlerts/alerts:status').answers(
    record<RaidAlertStatus>({
      on: flag,
      nextAllowedAt: maybe(number),
      lastAlert: maybe(
        record<NonNullable<RaidAlertStatus['lastAlert']>>({
          sentAt: number,
          sentBy: or(text, ''),
          senderName: or(text, 'Somebody'),
          outcome: or(text, ''),
          version: or(text, ''),
          channel: maybe(record({ status: or(text, '') })),
        }),
      ),
      version: maybe(text),
      channelName: maybe(text),
      roleNames: list(text),
      directMessages: flag,
    }),
  ),

  audience: question<{ guildId: string }>('raidAlerts/alerts:audience').answers(
    record<RaidAlertAudience>({ count: number, complete: flag }),
  ),

  /** Every attempt of one dialog has the same `requestId`. */
  send: order<{
    guildId: string;
    requestId: string;
    version: string;
    location?: string;
    note?: string;
  }>('raidAlerts/alerts:send'),
};
