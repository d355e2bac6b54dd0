import { useState } from 'react';
import { gameFeatures } from '@/shared/overlay/overlay';
import { BvDamageMeterAccess } from '../overlay-settings/damage-meter-access';
import { OverlaySettingsPage } from '../overlay-settings/overlay-settings-page';
import { Panel } from '../ui/section';
import { TitleBar } from './title-bar';

const AION2 = gameFeatures('aion2');

/** The whole main window of a build that tries the capture without an account. */
export function LocalAion2Test({ version }: { version: string | null }) {
  const [settingsShown, setSettingsShown] = useState(false);
  return (
    <div className="isolate flex h-screen flex-col">
      <TitleBar signedOut />
      <main className="relative min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto flex max-w-2xl flex-col gap-5 p-6">
          <div>
            <h1 className="font-display font-semibold text-2xl">AION 2 · Local test</h1>
            <p className="mt-1 text-muted text-sm">
              Test automatic party capture without Discord or a Brevane session. This build does not
              access account history or back up fights.
            </p>
          </div>
          <Panel>
            <BvDamageMeterAccess version={version} />
          </Panel>
          <details onToggle={(event) => setSettingsShown(event.currentTarget.open)}>
            <summary className="w-fit rounded-sm font-medium text-sm">Overlay settings</summary>
            {settingsShown && (
              <div className="pt-4">
                <OverlaySettingsPage features={AION2} includeDamageHud={false} />
              </div>
            )}
          </details>
          <p className="wrap-anywhere text-faint text-xs">{version}</p>
        </div>
      </main>
    </div>
  );
}
