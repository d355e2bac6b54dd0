import { useBossFightPublishing } from '../aion2/meter/use-boss-fight-publishing';
import { SwitchRow } from '../ui/dense-controls';
import { SettingRow } from '../ui/setting-row';
import { Switch } from '../ui/switch';

const LABEL = 'Publish boss fights';

/** For the main window's settings. */
export function BossFightPublishingSetting() {
  const { checked, choose, detail, failure } = useBossFightPublishing();
  if (checked === null) return null;
  return (
    <SettingRow label={LABEL} detail={failure ?? detail} warning={failure !== null}>
      <Switch label={LABEL} checked={checked} onChange={choose} />
    </SettingRow>
  );
}

/** For the overlay's settings. */
export function BossFightPublishingSwitch() {
  const { checked, choose, detail, failure } = useBossFightPublishing();
  if (checked === null) return null;
  return (
    <SwitchRow name={LABEL} help={failure ?? `${detail}.`} checked={checked} onChange={choose} />
  );
}
