import { useAppUpdate } from '../player/use-app-update';
import { Dialog } from '../ui/flat/dialog';
import { VantorChangelog } from './changelog';

type ReleaseNotesDialogProps = { version: string | null; onClose: () => void };

export function ReleaseNotesDialog({ version, onClose }: ReleaseNotesDialogProps) {
  const { state } = useAppUpdate();
  return (
    <Dialog title="Release notes" onClose={onClose}>
      <div className="px-5 py-4">
        <VantorChangelog installedVersion={version} update={state} />
      </div>
    </Dialog>
  );
}
