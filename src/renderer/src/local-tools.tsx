import { gameFeatures } from '@/shared/overlay';
import { OverlaySettingsPage } from './overlay-settings/overlay-settings-page';

const NO_GAME = gameFeatures(null);

/** What can be set up without an account. */
export function LocalTools() {
  return (
    <section aria-label="Local setup" className="flex flex-col gap-3">
      <h2 className="font-display font-semibold text-lg">Overlay settings</h2>
      <OverlaySettingsPage features={NO_GAME} />
    </section>
  );
}
