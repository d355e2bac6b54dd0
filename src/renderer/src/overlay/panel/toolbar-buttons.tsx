import { Bell, CalendarRange, ChevronDown, ChevronUp, Gauge, Hourglass, Route } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { useBuffTimerPreferences } from '../../aion2/buff-timers/buff-timer-preferences';
import { useFollowedSessionId, useGuideOverlaySettings } from '../../guides/guide-overlay-settings';
import { ChromeButton } from '../../hud/chrome-button';
import { togglePanel } from '../../hud/overlay-state';
import { useUnreadNotifications } from '../../notifications/notifications-page';
import { cn } from '../../ui/cn';
import { withKeys } from '../../ui/hotkey-keys';
import {
  badgeText,
  togglePanelScreen,
  useNotificationsShown,
  useUnansweredActivities,
} from './panel-screens';

interface ToolbarButtonProps extends ComponentProps<typeof ChromeButton> {
  /** Whether what it toggles is on; left out for a plain action. */
  on?: boolean;
}

export function ToolbarButton({ on, ...props }: ToolbarButtonProps) {
  return (
    <ChromeButton
      aria-pressed={on}
      {...props}
      className={cn('relative', on ? 'text-foreground' : 'text-muted')}
    />
  );
}

function Badge({ children }: { children?: ReactNode }) {
  return (
    <span
      aria-hidden
      className={cn(
        'absolute rounded-full bg-primary text-primary-foreground',
        children
          ? 'top-0 -right-1 min-w-3 px-0.5 text-center font-semibold text-[9px] leading-3'
          : 'top-0.5 right-0 size-1.5',
      )}
    >
      {children}
    </span>
  );
}

export function NotificationsButton() {
  const unread = useUnreadNotifications();
  const shown = useNotificationsShown();
  return (
    <ToolbarButton
      label={unread > 0 ? `Notifications, ${unread} unread` : 'Notifications'}
      tip="Notifications"
      on={shown}
      onClick={() => togglePanelScreen('notifications')}
    >
      <Bell />
      {unread > 0 && <Badge />}
    </ToolbarButton>
  );
}

export function ActivitiesButton() {
  const waiting = useUnansweredActivities();
  return (
    <ToolbarButton
      label={waiting > 0 ? `Activities, ${waiting} to answer` : 'Activities'}
      tip={waiting > 0 ? `${waiting} to answer` : 'Activities'}
      onClick={() => togglePanelScreen('activities')}
    >
      <CalendarRange />
      {waiting > 0 && <Badge>{badgeText(waiting)}</Badge>}
    </ToolbarButton>
  );
}

interface ToolbarMeterButtonProps {
  shown: boolean;
  hotkey: string;
  disabled: boolean;
  onClick: () => void;
}

export function ToolbarMeterButton({ shown, hotkey, ...button }: ToolbarMeterButtonProps) {
  const action = shown ? 'Hide' : 'Show';
  return (
    <ToolbarButton
      {...button}
      label={`${action} meter`}
      tip={withKeys(`${action} damage meter`, hotkey)}
      on={shown}
    >
      <Gauge />
    </ToolbarButton>
  );
}

export function BuffTimersButton() {
  const { preferences, change } = useBuffTimerPreferences();
  const { enabled } = preferences;
  return (
    <ToolbarButton
      label={`Turn ${enabled ? 'off' : 'on'} buffs and cooldowns`}
      tip={`${enabled ? 'Hide' : 'Show'} your buffs and cooldowns`}
      on={enabled}
      onClick={() => change({ enabled: !enabled })}
    >
      <Hourglass />
    </ToolbarButton>
  );
}

/** Only there while the account follows a guide. */
export function GuidePathButton({ accountId }: { accountId: string }) {
  const followed = useFollowedSessionId(accountId);
  const { settings, change } = useGuideOverlaySettings(accountId);
  if (followed === null) return null;
  const action = settings.shown ? 'Hide' : 'Show';
  return (
    <ToolbarButton
      label={`${action} the Daevanion path`}
      tip={`${action} your guide's path on the Daevanion board`}
      on={settings.shown}
      onClick={() => change({ shown: !settings.shown })}
    >
      <Route />
    </ToolbarButton>
  );
}

export function ToolbarPanelButton({ expanded, hotkey }: { expanded: boolean; hotkey: string }) {
  const action = expanded ? 'Collapse' : 'Expand';
  return (
    <ToolbarButton
      label={action}
      tip={withKeys(action, hotkey)}
      on={expanded}
      aria-expanded={expanded}
      onClick={togglePanel}
    >
      {expanded ? <ChevronUp /> : <ChevronDown />}
    </ToolbarButton>
  );
}
