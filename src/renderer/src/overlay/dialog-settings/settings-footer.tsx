import { Globe } from 'lucide-react';
import { Fragment } from 'react';
import type { OverlayBridge } from '@/bridge/api';
import { buildSettings } from '@/shared/build-settings';
import type { OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';
import { DiscordLogo } from '../../ui/brand-mark';
import { Tip } from '../../ui/flat/tooltip';
import { useAppVersion } from '../dialog/app-version';

const WEBSITE = new URL(buildSettings.publicSite).host;

const LINKS = [
  {
    id: 'discord',
    label: 'Discord',
    title: 'Join the Brevane Discord',
    icon: <DiscordLogo className="size-3.5" />,
  },
  {
    id: 'website',
    label: WEBSITE,
    title: `Open ${WEBSITE}`,
    icon: <Globe aria-hidden className="size-3.5" />,
  },
] as const;

const BUTTON =
  'inline-flex items-center gap-1 rounded-sm text-muted transition-colors hover:text-foreground';

function Separator() {
  return <span aria-hidden>·</span>;
}

interface SettingsFooterProps {
  bridge?: Pick<OverlayBridge, 'getVersion' | 'openLink'>;
  onNavigate: (destination: OverlayDialogDestination) => void;
}

export function SettingsFooter({ bridge = window.bvOverlay, onNavigate }: SettingsFooterProps) {
  const version = useAppVersion(bridge);
  return (
    <footer
      data-dense-type=""
      className="flex shrink-0 flex-wrap items-center gap-x-2 gap-y-1 border-white/8 border-t px-4 py-1.5 text-faint text-xs"
    >
      {version && (
        <>
          <Tip content="What's new">
            <button
              type="button"
              className={BUTTON}
              onClick={() => onNavigate({ tab: 'settings', category: 'changelog' })}
            >
              v{version}
            </button>
          </Tip>
          <Separator />
        </>
      )}
      {LINKS.map(({ id, label, title, icon }, index) => (
        <Fragment key={id}>
          {index > 0 && <Separator />}
          <Tip content={title}>
            <button
              type="button"
              className={BUTTON}
              onClick={() => void bridge.openLink(id).catch(() => {})}
            >
              {icon}
              {label}
            </button>
          </Tip>
        </Fragment>
      ))}
    </footer>
  );
}
