import { UPLOAD_SIZE_LIMITS } from '@/lib/upload-size-limits';
import type { QuestReward, QuestType } from '../../backend/functions/quests';
import { localeNumber } from '../../ui/locale';

export const PAGE_SIZE = 20;

export const QUEST_TYPES: readonly { value: QuestType; label: string }[] = [
  { value: 'daily', label: 'Daily' },
  { value: 'weekly', label: 'Weekly' },
  { value: 'monthly', label: 'Monthly' },
  { value: 'one_time', label: 'One-time' },
  { value: 'guild_coop', label: 'Co-op' },
  { value: 'buy_order', label: 'Buy order' },
];

export function questTypeLabel(type: string): string {
  return QUEST_TYPES.find(({ value }) => value === type)?.label ?? type;
}

export const CURRENT_PERIOD: Readonly<Record<string, string>> = {
  daily: 'today',
  weekly: 'this week',
  monthly: 'this month',
};

/** How many periods back a quest may still be completed for; 0 is the current one. */
export const PAST_PERIOD_OFFSETS: readonly number[] = Array.from({ length: 13 }, (_, at) => at);

export function periodLabel(offset: number): string {
  if (offset === 0) return 'This period';
  return offset === 1 ? 'Last period' : `${offset} periods ago`;
}

export function rewardLabel(rewards: readonly QuestReward[]): string {
  return rewards
    .map(({ amount, metricName }) => `+${localeNumber(amount)} ${metricName}`)
    .join(' · ');
}

export const EVIDENCE_TYPES: readonly string[] = ['image/png', 'image/jpeg', 'image/webp'];
export const EVIDENCE_LIMIT_MIB = UPLOAD_SIZE_LIMITS.questEvidence / 1024 ** 2;

/** Why a file can't be sent as evidence. */
export function evidenceProblem({ type, size }: Pick<File, 'type' | 'size'>): string | null {
  if (!EVIDENCE_TYPES.includes(type)) return 'Choose a PNG, JPEG, or WebP screenshot.';
  if (size > UPLOAD_SIZE_LIMITS.questEvidence) {
    return `The screenshot must be ${EVIDENCE_LIMIT_MIB} MiB or smaller.`;
  }
  return size === 0 ? "Choose a screenshot that isn't empty." : null;
}
