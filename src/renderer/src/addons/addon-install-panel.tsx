import { Ellipsis, Puzzle, TriangleAlert } from 'lucide-react';
import { gameIcon } from '@/lib/game-art';
import { ActivityPicture } from '../activities/activity-picture';
import type { GameAddonInfo } from '../player/addon/game-addons';
import { type AddonInstallInfo, INSTALL_BADGES } from '../player/addon/use-addon-install';
import { Button } from '../ui/flat/button';
import { Notice } from '../ui/notice';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../ui/raised/popover';
import { Panel } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { told } from '../ui/told';
import { AddonFolderControl } from './addon-folder-control';

type AddonInstallPanelProps = { game: GameAddonInfo; install: AddonInstallInfo };

/** The addon on this computer: whether it is there, and how to get it there. */
export function AddonInstallPanel({ game, install }: AddonInstallPanelProps) {
  const { health, addonsPath, installOutcome } = install;
  if (health === 'detect-failed') {
    return (
      <Notice
        tone="destructive"
        icon={<TriangleAlert className="size-5" />}
        title={`Could not look for ${game.title}`}
        action={<AddonFolderControl install={install} />}
      >
        {install.detectError}
      </Notice>
    );
  }
  const installed = health === 'installed';
  return (
    <Panel>
      <div className="flex items-center gap-3 px-3.5 py-3">
        <GamePicture game={game} />
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5 gap-y-1">
          <h2 className="truncate font-semibold text-sm">{game.title}</h2>
          <InstallBadge health={health} version={install.version} />
        </div>
        {health === 'not-installed' && <InstallButton install={install} />}
        {(installed || addonsPath) && <AddonOptions install={install} installed={installed} />}
      </div>
      {health === 'game-missing' && (
        <div className="px-3.5 py-3">
          <AddonFolderControl install={install} />
        </div>
      )}
      {installOutcome && <InstallOutcome outcome={installOutcome} />}
    </Panel>
  );
}

export function InstallButton({ install }: { install: AddonInstallInfo }) {
  const { busy, installing } = install;
  return (
    <Button size="sm" variant="primary" disabled={busy} onClick={() => void install.install()}>
      {installing ? 'Installing…' : 'Install addon'}
    </Button>
  );
}

type InstallBadgeProps = {
  health: keyof typeof INSTALL_BADGES;
  version: string | null;
};

function InstallBadge({ health, version }: InstallBadgeProps) {
  const { tone, label } = INSTALL_BADGES[health];
  const shown = health === 'installed' && version ? `${label} · v${version}` : label;
  return <StatusBadge tone={tone}>{shown}</StatusBadge>;
}

function GamePicture({ game }: { game: GameAddonInfo }) {
  return (
    <span
      aria-hidden
      className="grid size-10 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted"
    >
      <ActivityPicture url={gameIcon({ slug: game.id })} glyph={<Puzzle className="size-5" />} />
    </span>
  );
}

type AddonOptionsProps = { install: AddonInstallInfo; installed: boolean };

function AddonOptions({ install, installed }: AddonOptionsProps) {
  return (
    <Popover>
      <PopoverTrigger
        render={
          <Button size="sm" variant="ghost" aria-label="Addon options" className="w-8 px-0" />
        }
      >
        <Ellipsis aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="end">
        <PopoverTitle>Addon options</PopoverTitle>
        <AddonFolderControl install={install} />
        {installed && (
          <Button
            size="sm"
            className="self-start"
            disabled={install.busy}
            onClick={() => void install.install()}
          >
            {install.installing ? 'Repairing…' : 'Repair addon'}
          </Button>
        )}
      </PopoverContent>
    </Popover>
  );
}

function InstallOutcome({ outcome }: { outcome: NonNullable<AddonInstallInfo['installOutcome']> }) {
  return outcome.ok ? (
    <p ref={told} className="px-3.5 py-2.5 text-success-text text-xs leading-5">
      Run /reload in WoW to finish.
    </p>
  ) : (
    <p role="alert" className="px-3.5 py-2.5 text-destructive text-xs leading-5">
      {outcome.message}
    </p>
  );
}
