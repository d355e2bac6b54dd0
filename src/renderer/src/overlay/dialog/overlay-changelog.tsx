import { VantorChangelog } from '../../account/changelog';
import { useAppUpdateState } from '../../player/use-app-update';
import { useAppVersion } from './app-version';

export function OverlayChangelog({ inCombat = false }: { inCombat?: boolean }) {
  return (
    <VantorChangelog
      installedVersion={useAppVersion() ?? null}
      update={useAppUpdateState()}
      inCombat={inCombat}
    />
  );
}
