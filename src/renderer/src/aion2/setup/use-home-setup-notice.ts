import { homeSetupNotice } from '@/shared/capture/meter-setup-texts';
import { useMeterSetup } from './meter-setup-store';

export function useHomeSetupNotice(damageMeter: boolean) {
  const { setup, install } = useMeterSetup(window.bvVantor);
  const started = install !== null && install.phase !== 'idle' && install.phase !== 'failed';
  return {
    notice: homeSetupNotice(setup, damageMeter),
    /** An install runs, or has been handed to the user. */
    installing: !!setup?.supported && started,
  };
}
