import { VantorChangelog } from '../../account/changelog';
import { useAppVersion } from './app-version';
import { useAppUpdateState } from './update-notice';

export function OverlayChangelog({ inCombat = false }: { inCombat?: boolean }) {
  return (
    <VantorChangelog
      installedVersion={useAppVersion() ?? null}
      update={useAppUpdateState()}
      inCombat={inCombat}
    />
  );
}
