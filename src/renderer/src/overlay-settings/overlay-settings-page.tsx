import { useQuery } from '@tanstack/react-query';
import { Gamepad2 } from 'lucide-react';
import type { GameFeatures, OverlaySettings, OverlayStatus } from '@/shared/overlay/overlay';
import {
  farmingKeyDetail,
  HOTKEYS,
  type Hotkey,
  type HotkeyTexts,
  hotkeyDetail,
  hotkeyLabels,
  hotkeyWarning,
  meterResetKeyDetail,
  panelCommandDetail,
} from '@/shared/overlay/overlay-hotkey';
import { damageMeterSupported } from '../aion2/setup/meter-readiness';
import { MeterSetupBlock } from '../aion2/setup/meter-setup-block';
import { useHomeSetupNotice } from '../aion2/setup/use-home-setup-notice';
import { versionQuery } from '../backend/device-queries';
import { setToolbarHidden, useToolbarHidden } from '../hud/use-toolbar-hidden';
import { useOverlayStatus } from '../player/use-overlay-status';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { Panel, Section } from '../ui/section';
import { SettingRow } from '../ui/setting-row';
import { Switch } from '../ui/switch';
import { AlertSoundRows, CornerPicker, POSITION_LABELS } from './alert-rows';
import { BossFightPublishingSetting } from './boss-fight-publishing';
import { BvDamageMeterAccess } from './damage-meter-access';
import { Games } from './games';
import { HotkeyRecorder } from './hotkey-recorder';
import { ModeControl } from './mode-control';
import { overlaySummary } from './overlay-summary';

/** Only what changed is sent: the rest may have changed elsewhere in the meantime. */
function update(change: Partial<OverlaySettings>) {
  window.bvVantor.updateOverlaySettings(change).catch(() => {});
}

type OverlaySettingsPageProps = {
  features: GameFeatures;
  includeDamageHud?: boolean;
  signedIn?: boolean;
};

/** Shows the settings that the main process last told, and hands it every change. */
export function OverlaySettingsPage({
  features,
  includeDamageHud = true,
  signedIn = true,
}: OverlaySettingsPageProps) {
  const status = useOverlayStatus();
  const { notice, installing } = useHomeSetupNotice(features.damageMeter);
  if (!status) return null;

  const summary = overlaySummary(status, signedIn);
  return (
    <div className="flex max-w-190 flex-col gap-6">
      <Panel>
        <ContentRow
          icon={<Gamepad2 className="size-5" />}
          tone={summary.active ? 'success' : 'neutral'}
          title={summary.title}
          detail={summary.detail}
        />
      </Panel>
      {(notice || installing) && (
        <Section title="Setup">
          <MeterSetupBlock bridge={window.bvVantor} look="app" />
        </Section>
      )}
      <ShowingSection status={status} features={features} />
      {features.damageMeter && damageMeterSupported(window.bvVantor.platform) && (
        <DamageHudSection status={status} complete={includeDamageHud} />
      )}
      {features.farming && status.petHuntingHotkeyAvailable !== null && (
        <FarmingSection status={status} pets={features.petHunting} />
      )}
      <AlertsSection status={status} overlayOn={summary.active} />
      <Section title="Party">
        <SwitchSetting
          label="Show during activities"
          name="Show party during activities"
          detail="From 15 min before start until it ends"
          checked={status.settings.showParty}
          onChange={(showParty) => update({ showParty })}
        />
      </Section>
      <WindowSection status={status} />
    </div>
  );
}

type SwitchSettingProps = {
  label: string;
  /** For assistive technology, where the label alone says too little. */
  name?: string;
  detail: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
};

function SwitchSetting({ label, name = label, detail, checked, onChange }: SwitchSettingProps) {
  return (
    <SettingRow label={label} detail={detail}>
      <Switch label={name} checked={checked} onChange={onChange} />
    </SettingRow>
  );
}

type KeySettingProps = {
  status: OverlayStatus;
  hotkey: Hotkey;
  label: string;
  /** What the key is for, on the recorder itself. */
  name: string;
  detail: string;
};

function KeySetting({ status, hotkey, label, name, detail }: KeySettingProps) {
  return (
    <SettingRow label={label} detail={detail} warning={hotkeyWarning(hotkey, status)}>
      <HotkeyRecorder
        label={name}
        bridge={window.bvVantor}
        value={status.settings[hotkey]}
        defaultValue={HOTKEYS[hotkey].byDefault}
        onChange={(chosen) => update({ [hotkey]: chosen })}
      />
    </SettingRow>
  );
}

function keyDetail(hotkey: Hotkey, status: OverlayStatus, texts: HotkeyTexts) {
  return hotkeyDetail(hotkey, status.settings, status[`${hotkey}Available`], {
    untracked: 'Off while damage tracking is off',
    off: 'Off while the overlay is off',
    ...texts,
  });
}

function panelKeyDetail(status: OverlayStatus) {
  const { settings, panelToggleCommand } = status;
  if (panelToggleCommand && settings.mode !== 'off') return panelCommandDetail(panelToggleCommand);
  return keyDetail('hotkey', status, {
    taken: 'Another app uses this key. Pick another.',
    works: 'Anywhere, in a game or not',
  });
}

type SectionProps = { status: OverlayStatus };

function ShowingSection({ status, features }: SectionProps & { features: GameFeatures }) {
  const { settings, hotkeyAvailable } = status;
  const { mode, hotkey } = settings;
  const toolbarHidden = useToolbarHidden();
  const panelKey = hotkeyLabels(hotkey, window.bvVantor.platform).join(' + ');
  return (
    <Section title="When it shows">
      <SettingRow
        label="Show overlay"
        detail={
          (features.damageMeter || features.eventTimers) &&
          'AION 2 timers and the damage HUD appear only over AION 2'
        }
      >
        <ModeControl value={mode} onChange={(next) => update({ mode: next })} />
      </SettingRow>
      {mode === 'playing' && (
        <Games games={settings.games} onChange={(games) => update({ games })} />
      )}
      <KeySetting
        status={status}
        hotkey="hotkey"
        label="Open panel"
        name="Panel"
        detail={panelKeyDetail(status)}
      />
      {toolbarHidden && mode !== 'off' && (
        <SwitchSetting
          label="Show toolbar"
          detail={
            hotkeyAvailable
              ? `Hidden with its X. ${panelKey} brings it back too.`
              : 'Hidden with its X. Turn this on to bring it back.'
          }
          checked={false}
          onChange={() => setToolbarHidden(false)}
        />
      )}
    </Section>
  );
}

function DamageHudSection({ status, complete }: SectionProps & { complete: boolean }) {
  const { settings, meterHotkeyAvailable, meterResetHotkeyAvailable } = status;
  const { data: version = null } = useQuery(versionQuery);
  return (
    <Section title="AION 2 damage HUD">
      <SwitchSetting
        label="Track AION 2 damage"
        detail="Runs only while AION 2 is open"
        checked={settings.damageMeter}
        onChange={(damageMeter) => update({ damageMeter })}
      />
      {meterHotkeyAvailable !== null && (
        <>
          <KeySetting
            status={status}
            hotkey="meterHotkey"
            label="Show or hide the HUD"
            name="DPS meter"
            detail={keyDetail('meterHotkey', status, {
              rivalled: 'Choose a different key from the panel and Farming on Pets',
              works: 'Tracking continues while hidden',
            })}
          />
          <KeySetting
            status={status}
            hotkey="meterResetHotkey"
            label="Reset the HUD's Total"
            name="Reset Total"
            detail={meterResetKeyDetail(settings, meterResetHotkeyAvailable)}
          />
        </>
      )}
      {complete && (
        <>
          <BossFightPublishingSetting />
          <SwitchSetting
            label="Share field boss kills"
            detail="Kills you see and boss times on your in-game map give your server respawn timers. Only the boss, server and time are sent."
            checked={settings.shareFieldBossKills}
            onChange={(shareFieldBossKills) => update({ shareFieldBossKills })}
          />
          <BvDamageMeterAccess version={version} />
        </>
      )}
    </Section>
  );
}

function FarmingSection({ status, pets }: SectionProps & { pets: boolean }) {
  return (
    <Section title="AION 2 Farming">
      {pets && (
        <KeySetting
          status={status}
          hotkey="petHuntingHotkey"
          label="Open Farming on Pets"
          name="Farming on Pets"
          detail={keyDetail('petHuntingHotkey', status, {
            rivalled: 'Choose a different key from the panel and DPS meter',
            works: 'Available in AION 2 while signed in',
          })}
        />
      )}
      <KeySetting
        status={status}
        hotkey="farmingHotkey"
        label="Open Farming on Session"
        name="Farming on Session"
        detail={farmingKeyDetail(status.settings, status.farmingHotkeyAvailable)}
      />
    </Section>
  );
}

function moveDetail(alertsArranging: boolean, overlayOn: boolean) {
  if (alertsArranging) return 'Drag the sample alert where you want it';
  return overlayOn
    ? 'Drag them anywhere, like the DPS meter'
    : 'Available while the overlay is on screen';
}

/** The overlay may be on and yet step aside for this very window, until alerts are moved. */
function AlertsSection({ status, overlayOn }: SectionProps & { overlayOn: boolean }) {
  const { settings, alertsArranging } = status;
  const { alertPosition, alertOffset } = settings;
  return (
    <Section title="Alerts">
      <SettingRow
        label="Position"
        detail={`${POSITION_LABELS[alertPosition]}${alertOffset ? ', moved' : ''}`}
      >
        <CornerPicker
          value={alertPosition}
          onChange={(corner) => update({ alertPosition: corner, alertOffset: null })}
        />
      </SettingRow>
      <SettingRow label="Move alerts" detail={moveDetail(alertsArranging, overlayOn)}>
        <Button
          size="sm"
          disabled={!overlayOn && !alertsArranging}
          onClick={() => window.bvVantor.arrangeOverlayAlerts(!alertsArranging)}
        >
          {alertsArranging ? 'Done' : 'Move'}
        </Button>
      </SettingRow>
      <AlertSoundRows sound={settings.alertSound} volume={settings.alertVolume} onChange={update} />
      <SwitchSetting
        label="Desktop notifications"
        detail="When the overlay isn't showing"
        checked={settings.systemNotifications}
        onChange={(systemNotifications) => update({ systemNotifications })}
      />
      {window.bvVantor.platform === 'win32' && (
        <SwitchSetting
          label="Keep running in the background"
          detail="Closing the window keeps it in the tray so alerts arrive"
          checked={settings.keepRunningInBackground}
          onChange={(keepRunningInBackground) => update({ keepRunningInBackground })}
        />
      )}
    </Section>
  );
}

function WindowSection({ status }: SectionProps) {
  const { appHotkeyAvailable } = status;
  const label = 'Show or hide Brevane';
  return (
    <Section title="Brevane window">
      {appHotkeyAvailable === null ? (
        <SettingRow
          label={label}
          detail="Wayland apps can't listen for keys. Bind a key in your desktop's shortcuts to open Brevane."
        />
      ) : (
        <KeySetting
          status={status}
          hotkey="appHotkey"
          label={label}
          name={label}
          detail={
            appHotkeyAvailable
              ? 'Anywhere, in a game or not, even with the overlay off'
              : 'Another app or overlay shortcut uses this key. Pick another.'
          }
        />
      )}
    </Section>
  );
}
