import { AION2_EVENT_IDS, aion2EventSchedule } from '@/shared/aion2-schedules/schedule';
import { HOUR_MS } from '@/shared/clock';
import { useOverlayClock } from '../../hud/overlay-clock';
import { useTimerRegion } from '../../timers/event-timer-choices';
import { EVENT_NAMES, localClockTime } from '../../timers/event-timer-texts';
import { serverFieldBosses } from '../../timers/field-bosses/field-bosses';
import { useOwnServer } from '../../timers/field-bosses/use-own-server';
import {
  resumeTimerAlerts,
  snoozeTimerAlerts,
  timerAlertsSnoozed,
  toggleTimerAlertEvent,
  toggleTimerAlertLead,
  updateTimerAlertPreferences,
  useTimerAlertPreferences,
} from '../../timers/timer-alert-preferences';
import { counted } from '../../ui/counted';
import {
  ChoiceRow,
  Group,
  Help,
  RAIL,
  Row,
  SwitchRow,
  TextLink,
  Toggles,
} from '../../ui/dense-controls';
import { Tip } from '../../ui/flat/tooltip';
import { FieldBossAlertSettings } from './field-boss-alert-settings';
import { LEAD_OPTIONS, PreviewSound, TIMER_SOUND_OPTIONS } from './timer-alert-options';

const SNOOZE_HOURS = [1, 3, 8] as const;

export function TimerAlertSettings() {
  return (
    <>
      <SharedGroup />
      <HiddenCubesGroup />
      <EventsGroup />
      <FieldBossesGroup />
    </>
  );
}

function SharedGroup() {
  const { enabled, leadMinutes, atStart, sound } = useTimerAlertPreferences();
  return (
    <Group title="Shared alert settings">
      <SwitchRow
        name="Alert before events"
        title="A card on screen and a sound shortly before an event starts"
        help={!enabled && 'All timer alerts are off. Your event and boss choices are kept.'}
        checked={enabled}
        onChange={(checked) => updateTimerAlertPreferences({ enabled: checked })}
      />
      <Row name="How long before">
        <Toggles
          label="Alert lead times"
          options={LEAD_OPTIONS}
          values={leadMinutes}
          onToggle={toggleTimerAlertLead}
        />
      </Row>
      <SwitchRow
        name="Also when it starts"
        title="A second alert the moment the event starts"
        checked={atStart}
        onChange={(checked) => updateTimerAlertPreferences({ atStart: checked })}
      />
      <ChoiceRow
        name="Sound"
        label="Timer alert sound"
        options={TIMER_SOUND_OPTIONS}
        value={sound}
        onChange={(chosen) => updateTimerAlertPreferences({ sound: chosen })}
      />
      <PreviewSound sound={sound}>Preview sound</PreviewSound>
      <SnoozeRow />
      <Help group>
        Alerts come while AION 2 is running, and the ones due during a snooze are skipped. Their
        volume, screen corner and desktop notifications follow the alert settings in Vantor. Make
        them bigger under Appearance, Size.
      </Help>
      <Tip content="Open In-game overlay settings in Vantor">
        <TextLink onClick={() => window.bvOverlay.openInApp({ kind: 'overlay-settings' })}>
          Open alert settings in the app
        </TextLink>
      </Tip>
    </Group>
  );
}

function SnoozeRow() {
  const preferences = useTimerAlertPreferences();
  const { snoozedUntil } = preferences;
  const now = useOverlayClock();
  if (snoozedUntil !== null && timerAlertsSnoozed(preferences, now)) {
    return (
      <Row name={`Snoozed until ${localClockTime(snoozedUntil)}`}>
        <TextLink onClick={resumeTimerAlerts}>Resume alerts</TextLink>
      </Row>
    );
  }
  return (
    <Row name="Snooze">
      <div className={RAIL}>
        {SNOOZE_HOURS.map((hours) => (
          <Tip key={hours} content={`No timer alerts for ${counted(hours, 'hour')}`}>
            <button
              type="button"
              className="min-h-6 rounded-[3px] px-2 font-semibold text-muted text-xs transition-colors hover:bg-white/10 hover:text-foreground"
              onClick={() => snoozeTimerAlerts(hours * HOUR_MS)}
            >
              {hours}h
            </button>
          </Tip>
        ))}
      </div>
    </Row>
  );
}

function HiddenCubesGroup() {
  const { hiddenCubes, hiddenCubeSound } = useTimerAlertPreferences();
  return (
    <Group title="Hidden Cubes">
      <SwitchRow
        name="Hidden Cube alerts"
        title="A card and a sound when a cube is nearby or gets opened"
        checked={hiddenCubes}
        onChange={(checked) => updateTimerAlertPreferences({ hiddenCubes: checked })}
      />
      {hiddenCubes && (
        <ChoiceRow
          name="Sound"
          label="Hidden Cube sound"
          options={TIMER_SOUND_OPTIONS}
          value={hiddenCubeSound}
          onChange={(chosen) => updateTimerAlertPreferences({ hiddenCubeSound: chosen })}
        />
      )}
      <Help group>
        Covers cubes within about 100 m while game capture runs. A snooze doesn’t stop them.
      </Help>
    </Group>
  );
}

function EventsGroup() {
  const { events } = useTimerAlertPreferences();
  const region = useTimerRegion();
  const held = AION2_EVENT_IDS.filter(
    (event) => aion2EventSchedule(region, event).minutes.length > 0,
  );
  return (
    <Group title="Alert me about">
      {held.map((event) => {
        const { title } = EVENT_NAMES[event];
        const chosen = events.includes(event);
        return (
          <SwitchRow
            key={event}
            name={title}
            title={`${chosen ? 'Stop alerts' : 'Alert me'} for ${title}`}
            checked={chosen}
            onChange={() => toggleTimerAlertEvent(event)}
          />
        );
      })}
    </Group>
  );
}

function FieldBossesGroup() {
  const { serverId, server } = useOwnServer();
  const bosses = serverFieldBosses(serverId);
  return (
    <Group title={`Field bosses on ${server?.name ?? 'your server'}`}>
      {bosses.length === 0 && (
        <Help group>
          {serverId === null
            ? "Your server's field bosses list here once Vantor sees your character in game."
            : 'Field boss alerts cover Global servers only.'}
        </Help>
      )}
      {bosses.map(({ bossCode, boss }) => (
        <FieldBossAlertSettings
          key={bossCode}
          bossCode={bossCode}
          name={`${boss.name} · Lv ${boss.level}`}
        />
      ))}
    </Group>
  );
}
