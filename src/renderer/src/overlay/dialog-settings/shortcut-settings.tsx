import type { ReactNode } from 'react';
import type { OverlaySettings, OverlayStatus } from '@/shared/overlay/overlay';
import {
  farmingKeyDetail,
  HOTKEYS,
  type Hotkey,
  hotkeyDetail,
  hotkeyLabels,
  hotkeyRivals,
  hotkeyWarning,
  meterResetKeyDetail,
  panelCommandDetail,
  TAKES_APP_KEY,
} from '@/shared/overlay/overlay-hotkey';
import { damageMeterSupported } from '../../aion2/setup/meter-readiness';
import { useOverlayStatus } from '../../hud/overlay-state';
import { type HotkeyBridge, HotkeyRecorder } from '../../overlay-settings/hotkey-recorder';
import { cn } from '../../ui/cn';
import { Group, Row } from '../../ui/dense-controls';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { KeyCap } from '../../ui/hotkey-keys';
import { updateSettings } from './update-settings';

interface KeyLine {
  detail: string;
  warning: boolean;
}

const KEY_TAKEN = 'Not registered: another app uses this key.';

function panelKeyLine(status: OverlayStatus): KeyLine {
  const { panelToggleCommand: command, hotkeyAvailable } = status;
  if (command) return { detail: panelCommandDetail(command), warning: false };
  return {
    detail: hotkeyAvailable
      ? 'Works anywhere, in a game or not. It also brings back a hidden toolbar.'
      : KEY_TAKEN,
    warning: hotkeyWarning('hotkey', status),
  };
}

function meterKeyDetail({ settings, meterHotkeyAvailable }: OverlayStatus, panel: boolean) {
  const rivals = hotkeyRivals('meterHotkey', settings);
  let rivalled = KEY_TAKEN;
  if (rivals.includes('petHuntingHotkey'))
    rivalled = 'Not registered: it is the same key as Farming on Pets.';
  if (panel && rivals.includes('hotkey'))
    rivalled = 'Not registered: it is the same key as the panel.';
  return hotkeyDetail('meterHotkey', settings, meterHotkeyAvailable, {
    rivalled,
    taken: KEY_TAKEN,
    works: 'Tracking continues while the meter is hidden.',
  });
}

const petsKeyDetail = (settings: OverlaySettings, available: boolean | null) =>
  hotkeyDetail('petHuntingHotkey', settings, available, {
    rivalled: 'Choose a different key from the panel and DPS meter.',
    takesAppKey: TAKES_APP_KEY,
    works: 'Available in AION 2 while signed in.',
  });

interface LinedRowProps extends KeyLine {
  name: string;
  children: ReactNode;
}

function LinedRow({ name, detail, warning, children }: LinedRowProps) {
  return (
    <div data-shortcut={name} className="flex flex-col">
      <Row name={name}>{children}</Row>
      <p
        role={warning ? 'status' : undefined}
        className={cn(
          '-mt-1 max-w-[62ch] select-text text-xs',
          warning ? 'text-warning' : 'text-faint',
        )}
      >
        {detail}
      </p>
    </div>
  );
}

interface ShortcutRowProps extends KeyLine {
  name: string;
  /** What the player reads on the keys. */
  keys: readonly string[];
}

/** A shortcut that is changed elsewhere. */
export function ShortcutRow({ keys, ...row }: ShortcutRowProps) {
  return (
    <LinedRow {...row}>
      <KeyCap label={keys.join(' + ')} className="text-foreground" />
    </LinedRow>
  );
}

interface RecordedRowProps {
  status: OverlayStatus;
  hotkey: Hotkey;
  name: string;
  detail: string;
  /** The key's name on the recorder itself. */
  label: string;
  bridge: HotkeyBridge;
  onChange: (hotkey: string | null) => void;
}

function RecordedRow({ status, hotkey, name, detail, ...recorder }: RecordedRowProps) {
  return (
    <LinedRow name={name} detail={detail} warning={hotkeyWarning(hotkey, status)}>
      <div className="[&_button]:h-7">
        <HotkeyRecorder
          value={status.settings[hotkey]}
          defaultValue={HOTKEYS[hotkey].byDefault}
          {...recorder}
        />
      </div>
    </LinedRow>
  );
}

interface ShortcutSettingsProps {
  /** The overlay has a toolbar with its panel. */
  panel: boolean;
  status: OverlayStatus;
  platform: string;
  hotkeyBridge: HotkeyBridge;
  onMeterResetHotkey: (hotkey: string | null) => void;
  onPetHuntingHotkey: (hotkey: string | null) => void;
  onFarmingHotkey: (hotkey: string | null) => void;
  onOpenSettings: () => void;
}

export function ShortcutSettings({
  panel,
  status,
  platform,
  hotkeyBridge,
  onMeterResetHotkey,
  onPetHuntingHotkey,
  onFarmingHotkey,
  onOpenSettings,
}: ShortcutSettingsProps) {
  const { settings } = status;
  return (
    <Group title="Hotkeys">
      <div className="flex flex-col gap-2.5">
        {panel && (
          <ShortcutRow
            name="Open or close the panel"
            keys={hotkeyLabels(settings.hotkey, platform)}
            {...panelKeyLine(status)}
          />
        )}
        {status.meterHotkeyAvailable !== null && damageMeterSupported(platform) && (
          <>
            <ShortcutRow
              name="Show or hide the damage meter"
              keys={hotkeyLabels(settings.meterHotkey, platform)}
              detail={meterKeyDetail(status, panel)}
              warning={hotkeyWarning('meterHotkey', status)}
            />
            <RecordedRow
              status={status}
              hotkey="meterResetHotkey"
              name="Reset the meter's Total"
              label="Reset Total"
              detail={meterResetKeyDetail(settings, status.meterResetHotkeyAvailable)}
              bridge={hotkeyBridge}
              onChange={onMeterResetHotkey}
            />
          </>
        )}
        {panel && status.petHuntingHotkeyAvailable !== null && (
          <>
            <RecordedRow
              status={status}
              hotkey="petHuntingHotkey"
              name="Open Farming on Pets"
              label="Farming on Pets"
              detail={petsKeyDetail(settings, status.petHuntingHotkeyAvailable)}
              bridge={hotkeyBridge}
              onChange={onPetHuntingHotkey}
            />
            <RecordedRow
              status={status}
              hotkey="farmingHotkey"
              name="Open Farming on Session"
              label="Farming on Session"
              detail={farmingKeyDetail(settings, status.farmingHotkeyAvailable)}
              bridge={hotkeyBridge}
              onChange={onFarmingHotkey}
            />
          </>
        )}
        <Tip content="Open In-game overlay settings in Vantor">
          <Button size="sm" className="h-7 self-start rounded-md px-2.5" onClick={onOpenSettings}>
            Change in the app
          </Button>
        </Tip>
      </div>
    </Group>
  );
}

function openAppSettings() {
  window.bvOverlay.openInApp({ kind: 'overlay-settings' });
}

export function OverlayShortcutSettings({ panel }: { panel: boolean }) {
  // Only a key without a default is ever cleared.
  const change = (name: Hotkey) => (hotkey: string | null) => updateSettings({ [name]: hotkey });
  return (
    <ShortcutSettings
      panel={panel}
      status={useOverlayStatus()}
      platform={window.bvOverlay.platform}
      hotkeyBridge={window.bvOverlay}
      onMeterResetHotkey={change('meterResetHotkey')}
      onPetHuntingHotkey={change('petHuntingHotkey')}
      onFarmingHotkey={change('farmingHotkey')}
      onOpenSettings={openAppSettings}
    />
  );
}
