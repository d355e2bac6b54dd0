import {
  Bell,
  CalendarRange,
  createLucideIcon,
  ListChecks,
  type LucideIcon,
  Scan,
  Shield,
  Sparkles,
} from 'lucide-react';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import type { Tone } from '../ui/status-badge';
import { TreasureChest } from '../ui/treasure-chest';

/** Something that is about to happen. */
const ClockBolt = createLucideIcon('clock-bolt', [
  ['path', { d: 'M20.500 9.500A9 9 0 1 0 11 20.900', key: 'face' }],
  ['path', { d: 'M12 7v5l2.500 1.500', key: 'hands' }],
  ['path', { d: 'm19 13-3 4.500h4.500L17.500 22', key: 'bolt' }],
]);

interface CategoryIcon {
  Icon: LucideIcon;
  tone: Tone;
}

const FALLBACK_ICON: CategoryIcon = { Icon: Bell, tone: 'neutral' };

const CATEGORY_ICON = new Map<string, CategoryIcon>([
  ['activities', { Icon: CalendarRange, tone: 'primary' }],
  ['check_ins', { Icon: Scan, tone: 'success' }],
  ['loot', { Icon: TreasureChest, tone: 'warning' }],
  ['wishlist', { Icon: ListChecks, tone: 'info' }],
  ['guild', { Icon: Shield, tone: 'info' }],
  ['intelligence', { Icon: Sparkles, tone: 'primary' }],
  ['timers', { Icon: ClockBolt, tone: 'warning' }],
]);

/** Its colour tells at a glance what a notification or an alert is about. */
export function alertCategoryIcon({ category }: Pick<OverlayAlert, 'category'>): CategoryIcon {
  return CATEGORY_ICON.get(category) ?? FALLBACK_ICON;
}
