import type { ReactNode } from 'react';
import {
  DEFAULT_PET_HUNTING_HOTKEY,
  type OverlaySettings,
  type OverlayStatus,
} from '@/shared/overlay/overlay';
import {
  farmingKeyDetail,
  hotkeyLabels,
  meterResetKeyDetail,
  TAKES_APP_KEY,
} from '@/shared/overlay/overlay-hotkey';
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

function panelKeyLine({ hotkeyAvailable, panelToggleCommand }: OverlayStatus): KeyLine {
  if (panelToggleCommand) {
    const detail = `Wayland apps can't listen for keys. Bind a key in your desktop's shortcuts to run: ${panelToggleCommand}`;
    return { detail, warning: false };
  }
  return hotkeyAvailable
    ? {
        detail: 'Works anywhere, in a game or not. It also brings back a hidden toolbar.',
        warning: false,
      }
    : { detail: KEY_TAKEN, warning: true };
}

function meterKeyLine({ meterHotkeyAvailable, settings }: OverlayStatus, panel: boolean): KeyLine {
  const { damageMeter, meterHotkey, hotkey, petHuntingHotkey } = settings;
  if (!damageMeter) return { detail: 'Off while damage tracking is off.', warning: false };
  if (meterHotkeyAvailable) {
    return { detail: 'Tracking continues while the meter is hidden.', warning: false };
  }
  if (panel && meterHotkey === hotkey) {
    return { detail: 'Not registered: it is the same key as the panel.', warning: true };
  }
  return meterHotkey === petHuntingHotkey
    ? { detail: 'Not registered: it is the same key as Farming on Pets.', warning: true }
    : { detail: KEY_TAKEN, warning: true };
}

function petsKeyLine({ petHuntingHotkeyAvailable, settings }: OverlayStatus): KeyLine {
  const { petHuntingHotkey, hotkey, meterHotkey, appHotkey } = settings;
  const warning = !petHuntingHotkeyAvailable;
  if (petHuntingHotkey === hotkey || petHuntingHotkey === meterHotkey) {
    return { detail: 'Choose a different key from the panel and DPS meter.', warning };
  }
  if (warning) return { detail: 'Key unavailable. Pick another.', warning };
  const detail =
    petHuntingHotkey === appHotkey ? TAKES_APP_KEY : 'Available in AION 2 while signed in.';
  return { detail, warning };
}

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

interface RecordedRowProps extends LinedRowProps {
  /** The key's name on the recorder itself. */
  label: string;
  value: string | null;
  defaultValue: string | null;
  bridge: HotkeyBridge;
  onChange: (hotkey: string | null) => void;
}

function RecordedRow({ name, detail, warning, ...recorder }: Omit<RecordedRowProps, 'children'>) {
  return (
    <LinedRow name={name} detail={detail} warning={warning}>
      <div className="[&_button]:h-7">
        <HotkeyRecorder {...recorder} />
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
  const { settings, meterHotkeyAvailable, meterResetHotkeyAvailable, farmingHotkeyAvailable } =
    status;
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
        {meterHotkeyAvailable !== null && (
          <>
            <ShortcutRow
              name="Show or hide the damage meter"
              keys={hotkeyLabels(settings.meterHotkey, platform)}
              {...meterKeyLine(status, panel)}
            />
            <RecordedRow
              name="Reset the meter's Total"
              label="Reset Total"
              bridge={hotkeyBridge}
              value={settings.meterResetHotkey}
              defaultValue={null}
              onChange={onMeterResetHotkey}
              detail={meterResetKeyDetail(settings, meterResetHotkeyAvailable)}
              warning={meterResetHotkeyAvailable === false}
            />
          </>
        )}
        {panel && (
          <>
            <RecordedRow
              name="Open Farming on Pets"
              label="Farming on Pets"
              bridge={hotkeyBridge}
              value={settings.petHuntingHotkey}
              defaultValue={DEFAULT_PET_HUNTING_HOTKEY}
              onChange={onPetHuntingHotkey}
              {...petsKeyLine(status)}
            />
            <RecordedRow
              name="Open Farming on Session"
              label="Farming on Session"
              bridge={hotkeyBridge}
              value={settings.farmingHotkey}
              defaultValue={null}
              onChange={onFarmingHotkey}
              detail={farmingKeyDetail(settings, farmingHotkeyAvailable)}
              warning={farmingHotkeyAvailable === false}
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
  const change = (name: keyof OverlaySettings) => (hotkey: string | null) =>
    updateSettings({ [name]: hotkey });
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
