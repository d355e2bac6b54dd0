import { useState } from 'react';
import { gameFeatures } from '@/shared/overlay/overlay';
import { AddonInstallPanel } from '../addons/addon-install-panel';
import { wowForeverAddon } from '../player/addon/game-addons';
import { useAddonInstall } from '../player/addon/use-addon-install';
import { PageSkeleton } from '../ui/flat/skeleton';
import { loadedWhenShown, PlaceholderContext } from '../ui/loaded-when-shown';
import { PageTabs } from '../ui/page-tabs';

const OverlaySettingsPage = loadedWhenShown(
  async () => (await import('../overlay-settings/overlay-settings-page')).OverlaySettingsPage,
);

const NO_GAME = gameFeatures(null);

export const LOCAL_TOOLS = [
  { value: 'addon', label: 'WoW Forever addon' },
  { value: 'overlay', label: 'Overlay settings' },
] as const;

type LocalTool = (typeof LOCAL_TOOLS)[number]['value'];

/** What can be set up without an account. */
export function LocalTools() {
  const [tool, setTool] = useState<LocalTool>('addon');
  return (
    <section aria-label="Local setup" className="flex flex-col gap-5">
      <PageTabs label="Local tools" value={tool} options={LOCAL_TOOLS} onChange={setTool} />
      <PlaceholderContext
        value={<PageSkeleton sections={[3, 3]} label="Opening overlay settings" />}
      >
        {tool === 'addon' ? (
          <AddonSetup />
        ) : (
          <OverlaySettingsPage features={NO_GAME} signedIn={false} />
        )}
      </PlaceholderContext>
    </section>
  );
}

function AddonSetup() {
  return <AddonInstallPanel game={wowForeverAddon} install={useAddonInstall()} />;
}
