import type { AddonInstallInfo } from '../player/addon/use-addon-install';
import { cn } from '../ui/cn';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';

/** Where the game's addons lie, and how to say that they lie elsewhere. */
export function AddonFolderControl({ install }: { install: AddonInstallInfo }) {
  const { addonsPath, busy, choosingFolder, folderError } = install;
  return (
    <div className="flex min-w-0 flex-col gap-2">
      {addonsPath && <p className="wrap-anywhere text-muted text-xs leading-5">{addonsPath}</p>}
      <div className="flex flex-wrap items-center gap-2">
        <Button
          size="sm"
          variant={addonsPath ? 'ghost' : 'primary'}
          disabled={busy}
          className={cn(addonsPath && '-ml-3')}
          onClick={() => void install.chooseFolder()}
        >
          {choosingFolder ? 'Choosing…' : addonsPath ? 'Change folder' : 'Choose folder'}
        </Button>
        {!addonsPath && (
          <Button size="sm" variant="ghost" disabled={busy} onClick={install.detect}>
            Check again
          </Button>
        )}
      </div>
      <Failure className="text-pretty text-xs leading-5">{folderError}</Failure>
    </div>
  );
}
