import { Bell, BellOff, Settings } from 'lucide-react';
import type { ReactNode } from 'react';
import { aion2ScheduleCategories } from '@/lib/aion2-schedules/categories';
import {
  type Aion2EventId,
  type Aion2EventWindow,
  aion2EventWindows,
} from '@/shared/aion2-schedules/schedule';
import { ChromeButton } from '../hud/chrome-button';
import { showOverlayDialog } from '../hud/overlay-state';
import { daysFromToday } from '../player/dashboard-utils';
import { cn } from '../ui/cn';
import { Choice, TextLink } from '../ui/dense-controls';
import { Tip } from '../ui/flat/tooltip';
import { useBackendSecond } from '../ui/hooks/use-overlay-second';
import { localTimeZone } from '../ui/time';
import { CategoryGlyph } from './event-timer-chips';
import { useTimerRegion } from './event-timer-choices';
import {
  CATEGORY_LABELS,
  EVENT_NAMES,
  localClockTime,
  localDayLabel,
  localWindowTime,
  REGION_LABELS,
} from './event-timer-texts';
import { FieldBossRespawns } from './field-bosses/field-boss-respawns';
import { useOwnServer } from './field-bosses/use-own-server';
import { occurrenceCountdown } from './occurrence-countdown';
import {
  resumeTimerAlerts,
  snoozeTimerAlerts,
  timerAlertsSnoozed,
  toggleTimerAlertEvent,
  updateTimerAlertPreferences,
  useTimerAlertPreferences,
} from './timer-alert-preferences';
import { AlertBell, NextTimer, TONE_TEXT } from './timer-parts';

const FIELD_BOSSES = 'field-bosses';

const CATEGORY_OPTIONS = [
  ...aion2ScheduleCategories.map(({ id }) => ({
    value: id as string,
    label: CATEGORY_LABELS[id],
    title: `${CATEGORY_LABELS[id]} schedule`,
  })),
  { value: FIELD_BOSSES, label: 'Field', title: 'Field boss respawns on your server' },
];

const LISTED_OCCURRENCES: Record<Aion2EventId, number> = {
  'shugo-festival': 5,
  'spacetime-rift': 5,
  'watcher-kaira': 4,
  'argo-spirit-king': 4,
  'artifact-siege': 3,
  'siege-bosses': 3,
  'guardian-lord-nahma': 3,
  'daily-reset': 3,
  'weekly-reset': 2,
};

const openAlertSettings = () => showOverlayDialog({ tab: 'settings', category: 'timers' });

interface TimersScreenProps {
  /** A category of the schedule, or "field-bosses". */
  category: string;
  onCategory: (category: string) => void;
  /** The overlay is connected to an account. */
  signedIn: boolean;
}

/** The coming events of a category, or the respawns of the field bosses. */
export function TimersScreen({ category, onCategory, signedIn }: TimersScreenProps) {
  const now = useBackendSecond();
  const frame = { now, onCategory };
  if (category !== FIELD_BOSSES) return <Schedule category={category} {...frame} />;
  return (
    <Frame category={category} aside={<ServerName />} {...frame}>
      <FieldBossRespawns signedIn={signedIn} now={now} />
    </Frame>
  );
}

function ServerName() {
  const { server } = useOwnServer();
  return server && <span className="truncate text-muted text-xs">{server.name}</span>;
}

interface FrameProps extends Pick<TimersScreenProps, 'category' | 'onCategory'> {
  aside: ReactNode;
  now: number;
  children: ReactNode;
}

function Frame({ category, onCategory, aside, now, children }: FrameProps) {
  return (
    <div data-dense-type="" className="flex min-h-0 flex-1 flex-col">
      <div className="flex items-center justify-between gap-2 px-1.5 py-2">
        <Choice
          label="Timer category"
          options={CATEGORY_OPTIONS}
          value={category}
          onChange={onCategory}
        />
        {aside}
      </div>
      <div className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-1.5 pb-3">
        {children}
      </div>
      <TimerAlertsBar now={now} />
    </div>
  );
}

function Schedule({ category, onCategory, now }: Omit<FrameProps, 'aside' | 'children'>) {
  const region = useTimerRegion();
  const { events: alerting } = useTimerAlertPreferences();
  const shown =
    aion2ScheduleCategories.find(({ id }) => id === category) ?? aion2ScheduleCategories[0];
  if (!shown) return null;
  const listed = shown.events.flatMap((event) => {
    const windows = aion2EventWindows(region, event, now, LISTED_OCCURRENCES[event]);
    const [first] = windows;
    return first ? [{ event, windows, first }] : [];
  });
  const [soonest] = listed.toSorted((one, other) => one.first.start - other.first.start);
  return (
    <Frame
      category={shown.id}
      onCategory={onCategory}
      now={now}
      aside={
        <Tip content="Change the server the timers follow">
          <TextLink className="self-center!" onClick={openAlertSettings}>
            {REGION_LABELS[region]}
          </TextLink>
        </Tip>
      }
    >
      {soonest && <NextOccurrence event={soonest.event} window={soonest.first} now={now} />}
      {listed.map(({ event, windows }) => (
        <EventOccurrences
          key={event}
          event={event}
          windows={windows}
          now={now}
          alerting={alerting.includes(event)}
        />
      ))}
      <p className="flex items-center gap-1.5 text-2xs text-faint">
        <CategoryGlyph category={shown.id} />
        Published schedule estimates, shown in {localTimeZone()}.
      </p>
    </Frame>
  );
}

interface NextOccurrenceProps {
  event: Aion2EventId;
  window: Aion2EventWindow;
  now: number;
}

export function NextOccurrence({ event, window, now }: NextOccurrenceProps) {
  const { tone, status, caption, clock } = occurrenceCountdown(event, window, now);
  return (
    <NextTimer
      tone={tone}
      status={status}
      title={EVENT_NAMES[event].title}
      when={`${localDayLabel(window.start, now)} · ${localWindowTime(window)}`}
      caption={caption}
      clock={clock}
    />
  );
}

interface EventOccurrencesProps {
  event: Aion2EventId;
  windows: readonly Aion2EventWindow[];
  now: number;
  /** The player wants alerts of the event. */
  alerting: boolean;
}

export function EventOccurrences({ event, windows, now, alerting }: EventOccurrencesProps) {
  const { title } = EVENT_NAMES[event];
  return (
    <section aria-label={title}>
      <header className="flex items-center justify-between">
        <h3 className="truncate font-semibold text-sm">{title}</h3>
        <AlertBell
          name={title}
          on={alerting}
          tip={alerting ? `Stop alerts for ${title}` : `Alert me about ${title}`}
          onClick={() => toggleTimerAlertEvent(event)}
        />
      </header>
      <ul>
        {windows.map((window, index) => {
          const { tone, label } = occurrenceCountdown(event, window, now);
          const last = windows[index - 1];
          const newDay = !last || daysFromToday(window.start, last.start) > 0;
          return (
            <li
              key={window.start}
              className="flex items-baseline gap-2 border-white/6 border-t py-1 text-xs tabular-nums"
            >
              <span className="w-20 shrink-0 truncate text-faint">
                {newDay && localDayLabel(window.start, now)}
              </span>
              <span className={cn('flex-1', index === 0 ? 'font-semibold' : 'text-muted')}>
                {localWindowTime(window)}
              </span>
              <span className={tone === 'upcoming' ? 'text-muted' : TONE_TEXT[tone]}>{label}</span>
            </li>
          );
        })}
      </ul>
    </section>
  );
}

export function alertTimingSummary(leadMinutes: readonly number[], atStart: boolean): string {
  if (leadMinutes.length === 0) return atStart ? 'At the start' : 'No alert time chosen';
  const leads = leadMinutes.join(', ').replace(/, (\d+)$/, ' and $1');
  return `${leads} min before${atStart ? ' and at the start' : ''}`;
}

/** Whether timer alerts will come, and the nearest way to change that. */
export function TimerAlertsBar({ now }: { now: number }) {
  const preferences = useTimerAlertPreferences();
  const { enabled, snoozedUntil, events, fieldBosses, leadMinutes, atStart } = preferences;
  const snoozed = timerAlertsSnoozed(preferences, now);
  const nothingChosen = events.length === 0 && fieldBosses.length === 0;

  function status() {
    if (!enabled) return 'Alerts are off';
    if (snoozed && snoozedUntil !== null) return `Snoozed until ${localClockTime(snoozedUntil)}`;
    return nothingChosen ? 'No events alert' : alertTimingSummary(leadMinutes, atStart);
  }

  function action() {
    if (!enabled)
      return (
        <BarButton onClick={() => updateTimerAlertPreferences({ enabled: true })}>
          Turn on
        </BarButton>
      );
    if (snoozed) return <BarButton onClick={resumeTimerAlerts}>Resume</BarButton>;
    if (nothingChosen || (leadMinutes.length === 0 && !atStart)) return null;
    return (
      <Tip content="No timer alerts for the next hour">
        <BarButton onClick={() => snoozeTimerAlerts()}>Snooze 1h</BarButton>
      </Tip>
    );
  }

  const active = enabled && !snoozed;
  const Icon = active ? Bell : BellOff;
  return (
    <footer className="flex min-h-9 items-center gap-2 border-white/10 border-t px-1.5 text-xs">
      <Icon
        aria-hidden
        className={cn('size-3.5 shrink-0', active ? 'text-primary' : 'text-faint')}
      />
      <span className="min-w-0 flex-1 truncate text-muted">{status()}</span>
      {action()}
      <ChromeButton
        label="Alert settings"
        tip="Alert settings: events, timing, snooze and sound"
        aria-haspopup="dialog"
        onClick={openAlertSettings}
      >
        <Settings />
      </ChromeButton>
    </footer>
  );
}

function BarButton(props: { onClick: () => void; children: string }) {
  return (
    <button
      {...props}
      type="button"
      className="h-6 shrink-0 rounded-sm bg-control px-2 font-semibold hover:bg-control-hover"
    />
  );
}
