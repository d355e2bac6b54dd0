import { Clipboard, Keyboard, Route } from 'lucide-react';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { hotkeyLabels, hotkeyRivals } from '@/shared/overlay/overlay-hotkey';
import { useAppUpdate } from '../player/use-app-update';
import { useOverlayStatus } from '../player/use-overlay-status';
import { DiscordLogo } from '../ui/brand-mark';
import { Button } from '../ui/flat/button';
import { usePassingState } from '../ui/hooks/use-passing-state';
import { HotkeyKeys } from '../ui/hotkey-keys';
import { Section } from '../ui/section';
import { BugReportExport } from './bug-report-export';
import { OptionRow } from './option-row';
import { supportInfo } from './support-info';

const COPIED_MS = 2000;

type HelpSectionProps = {
  version: string | null;
  onStartTour: () => void;
  onChangeAppHotkey: () => void;
};

function openDiscord() {
  window.bvVantor.recordFeatureUse({ feature: 'account', action: 'discord_opened' });
  return window.bvVantor.openDiscord();
}

function appHotkeyDetail({ appHotkeyAvailable, settings }: OverlayStatus) {
  if (appHotkeyAvailable) return 'Works anywhere, even in a game.';
  return hotkeyRivals('appHotkey', settings).length > 0
    ? 'Another app or overlay shortcut uses this key. Pick another.'
    : 'Another app uses this key. Pick another.';
}

export function HelpSection({ version, onStartTour, onChangeAppHotkey }: HelpSectionProps) {
  const overlay = useOverlayStatus();
  return (
    <Section title="Help">
      <OptionRow
        icon={<Route className="size-4.5" />}
        title="Take the tour"
        detail="A short walk through the app and where things are."
      >
        <Button size="sm" onClick={onStartTour}>
          Start
        </Button>
      </OptionRow>
      {/* Null where the desktop leaves the app no keys to listen for. */}
      {overlay && overlay.appHotkeyAvailable !== null && (
        <OptionRow
          icon={<Keyboard className="size-4.5" />}
          title="Show or hide Brevane"
          detail={appHotkeyDetail(overlay)}
        >
          <HotkeyKeys keys={hotkeyLabels(overlay.settings.appHotkey, window.bvVantor.platform)} />
          <Button size="sm" onClick={onChangeAppHotkey}>
            Change
          </Button>
        </OptionRow>
      )}
      <BugReportExport onGetHelp={openDiscord} />
      <OptionRow
        icon={<DiscordLogo className="size-4.5" />}
        title="Get help on Discord"
        detail="Ask a question or tell us what broke. Attach your saved bug report, or paste your support info below."
      >
        <Button size="sm" onClick={() => void openDiscord().catch(() => {})}>
          Open Discord
        </Button>
      </OptionRow>
      <SupportInfoRow version={version} overlay={overlay?.settings ?? null} />
    </Section>
  );
}

type CopyState = { phase: 'idle' | 'copying' | 'copied' } | { phase: 'failed'; text: string };

type SupportInfoRowProps = Pick<Parameters<typeof supportInfo>[0], 'version' | 'overlay'>;

function SupportInfoRow({ version, overlay }: SupportInfoRowProps) {
  const { state: update } = useAppUpdate();
  const [copy, showCopy] = usePassingState<CopyState>({ phase: 'idle' });

  async function gather() {
    const { platform, arch, ...bridge } = window.bvVantor;
    const unknown = () => null;
    const [channel, meter, npcap] = await Promise.all([
      bridge.getUpdateChannel().catch(unknown),
      bridge.getAion2Meter().catch(unknown),
      bridge.getAion2NpcapStatus().catch(unknown),
    ]);
    const service = npcap?.service ?? null;
    return supportInfo({
      version,
      platform,
      arch,
      channel,
      update,
      overlay,
      meter,
      npcap: service,
    });
  }

  async function copyInfo() {
    showCopy({ phase: 'copying' });
    const text = await gather();
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return showCopy({ phase: 'failed', text });
    }
    window.bvVantor.recordFeatureUse({ feature: 'account', action: 'support_info_copied' });
    showCopy({ phase: 'copied' }, COPIED_MS);
  }

  const caption = { idle: 'Copy', copying: 'Copying…', copied: 'Copied', failed: 'Copy' };
  return (
    <div>
      <OptionRow
        icon={<Clipboard className="size-4.5" />}
        title="Copy support info"
        detail={
          copy.phase === 'failed'
            ? 'Copy failed. Select and copy the text below.'
            : 'Your app version, system, and setup status. No account details.'
        }
      >
        <Button size="sm" disabled={copy.phase === 'copying'} onClick={() => void copyInfo()}>
          {caption[copy.phase]}
        </Button>
      </OptionRow>
      {copy.phase === 'failed' && (
        <pre className="mx-3.5 mb-3.5 select-text whitespace-pre-wrap rounded-lg bg-control px-3 py-2 font-mono text-xs leading-5">
          {copy.text}
        </pre>
      )}
    </div>
  );
}
