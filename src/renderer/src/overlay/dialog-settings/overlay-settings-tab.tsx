import type { ReactNode } from 'react';
import { type GameFeature, gameFeatures, type OverlaySettings } from '@/shared/overlay/overlay';
import type {
  OverlayDialogDestination,
  OverlaySettingsCategory,
} from '@/shared/overlay/overlay-dialog';
import { BuffTimerSettings } from '../../aion2/buff-timers/buff-timer-settings';
import { MeterSetupBlock } from '../../aion2/setup/meter-setup-block';
import { useOverlayStatus } from '../../hud/overlay-state';
import type { GameAddonInfo } from '../../player/addon/game-addons';
import { DIALOG_NAVIGATION_ITEMS } from '../dialog/dialog-navigation';
import { HowItWorks } from '../dialog/how-it-works';
import { OverlayChangelog } from '../dialog/overlay-changelog';
import { AppearanceSettings } from './appearance-settings';
import { FarmingSettings } from './farming-settings';
import { MeterSettings } from './meter-settings';
import { SettingsFooter } from './settings-footer';
import { OverlayShortcutSettings } from './shortcut-settings';
import { TimerSettings } from './timer-settings';
import { ToolbarSettings } from './toolbar-settings';
import { updateSettings } from './update-settings';

interface OverlaySettingsTabProps {
  category: OverlaySettingsCategory;
  /** The overlay has a toolbar with its panel. */
  toolbar: boolean;
  /** That of the followed character's game. */
  addon?: GameAddonInfo | null;
  inCombat?: boolean;
  onNavigate: (destination: OverlayDialogDestination) => void;
}

type View = (tab: OverlaySettingsTabProps) => ReactNode;

const VIEWS: Record<OverlaySettingsCategory, View> = {
  meter: ({ toolbar }) => <OverlayMeterSettings dockable={toolbar} />,
  buffs: () => <BuffTimerSettings />,
  timers: () => <TimerSettings />,
  farming: ({ onNavigate }) => <FarmingSettings onNavigate={onNavigate} />,
  toolbar: ({ addon = null }) => <ToolbarSettings addon={addon} />,
  appearance: () => <AppearanceSettings />,
  shortcuts: ({ toolbar }) => <OverlayShortcutSettings panel={toolbar} />,
  setup: () => <MeterSetupBlock bridge={window.bvOverlay} look="dialog" />,
  'how-it-works': ({ onNavigate }) => <HowItWorks onNavigate={onNavigate} />,
  changelog: ({ inCombat }) => <OverlayChangelog inCombat={inCombat} />,
};

/** What the running game must have for a category to show anything over it. */
const NEEDED_FEATURES: Partial<Record<OverlaySettingsCategory, GameFeature>> = {
  meter: 'damageMeter',
  buffs: 'damageMeter',
  timers: 'eventTimers',
  farming: 'farming',
};

export function OverlaySettingsTab(props: OverlaySettingsTabProps) {
  const { category, onNavigate } = props;
  const { label } = DIALOG_NAVIGATION_ITEMS[category];
  const running = gameFeatures(useOverlayStatus().runningGameId);
  const needed = NEEDED_FEATURES[category];
  return (
    <>
      {/* Each category begins at its top. */}
      <div
        key={category}
        className="relative min-h-0 flex-1 overflow-y-auto [scrollbar-gutter:stable]"
      >
        <section
          aria-label={`${label} settings`}
          data-settings-category={category}
          data-dense-type=""
          className="mx-auto flex max-w-160 flex-col gap-5 p-4"
        >
          <header>
            <h2 className="font-semibold text-xl">{label}</h2>
            {needed && !running[needed] && (
              <p data-settings-note="" className="text-muted text-xs">
                Shows over AION 2
              </p>
            )}
          </header>
          {VIEWS[category](props)}
        </section>
      </div>
      <SettingsFooter onNavigate={onNavigate} />
    </>
  );
}

function OverlayMeterSettings({ dockable }: { dockable: boolean }) {
  const { settings } = useOverlayStatus();
  const setting = <Name extends keyof OverlaySettings>(name: Name) => ({
    value: settings[name],
    onChange: (value: OverlaySettings[Name]) => updateSettings({ [name]: value }),
  });
  return (
    <MeterSettings
      dockable={dockable}
      savedFights={{
        ...setting('savedFights'),
        saveTrainingDummyFights: settings.saveTrainingDummyFights,
        onSaveTrainingDummyFightsChange: setting('saveTrainingDummyFights').onChange,
      }}
      timedParse={setting('timedParseMinutes')}
      meterFights={setting('meterFights')}
      keepLastFight={setting('keepLastFight')}
      // Elsewhere nobody can tell what is in front.
      onlyAboveGame={window.bvOverlay.platform === 'win32' ? setting('onlyAboveGame') : undefined}
    />
  );
}
