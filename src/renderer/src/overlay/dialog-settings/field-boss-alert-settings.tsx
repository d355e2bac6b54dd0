import {
  fieldBossAlertOptions,
  restoreFieldBossAlertPreferences,
  type TimerAlertOptions,
  toggledLead,
  toggleFieldBossAlert,
  updateFieldBossAlertPreferences,
  useTimerAlertPreferences,
} from '../../timers/timer-alert-preferences';
import { ChoiceRow, Help, Row, SwitchRow, TextLink, Toggles } from '../../ui/dense-controls';
import { Disclosure } from '../../ui/raised/disclosure';
import { LEAD_OPTIONS, PreviewSound, TIMER_SOUND_OPTIONS } from './timer-alert-options';

interface FieldBossAlertSettingsProps {
  bossCode: number;
  name: string;
}

export function FieldBossAlertSettings({ bossCode, name }: FieldBossAlertSettingsProps) {
  const preferences = useTimerAlertPreferences();
  const { leadMinutes, atStart, sound } = fieldBossAlertOptions(preferences, bossCode);
  const individual = preferences.fieldBossOverrides[bossCode] !== undefined;
  const alerts = preferences.fieldBosses.includes(bossCode);
  const change = (options: Partial<TimerAlertOptions>) =>
    updateFieldBossAlertPreferences(bossCode, options);
  return (
    <div className="flex flex-col rounded-md border border-white/8 px-2.5 py-1">
      <SwitchRow
        name={name}
        title={`Respawn alerts for ${name}`}
        checked={alerts}
        onChange={() => toggleFieldBossAlert(bossCode)}
      />
      <Disclosure
        label={`${individual ? 'Individual' : 'Shared'} settings${alerts ? '' : ' · Alerts off'}`}
        className="pb-1"
      >
        <div className="flex flex-col gap-1">
          <Row name="How long before">
            <Toggles
              label={`${name} lead times`}
              options={LEAD_OPTIONS}
              values={leadMinutes}
              onToggle={(lead) => change({ leadMinutes: toggledLead(leadMinutes, lead) })}
            />
          </Row>
          <SwitchRow
            name="Also at estimated respawn"
            label={`Also at estimated respawn for ${name}`}
            title="The estimate follows the latest reported kill"
            checked={atStart}
            onChange={(checked) => change({ atStart: checked })}
          />
          <ChoiceRow
            name="Sound"
            label={`${name} sound`}
            options={TIMER_SOUND_OPTIONS}
            value={sound}
            onChange={(chosen) => change({ sound: chosen })}
          />
          <div className="flex flex-wrap gap-x-4 gap-y-1">
            <PreviewSound sound={sound}>Preview {name} sound</PreviewSound>
            <TextLink
              disabled={!individual}
              onClick={() => restoreFieldBossAlertPreferences(bossCode)}
            >
              Use shared settings
            </TextLink>
          </div>
          <Help>
            {!alerts && 'Alerts for this boss are off. Your choices are kept. '}
            {individual
              ? 'Changes here apply only to this boss.'
              : 'This boss follows the shared alert settings above.'}{' '}
            Respawn times are estimates based on reported kills.
          </Help>
        </div>
      </Disclosure>
    </div>
  );
}
