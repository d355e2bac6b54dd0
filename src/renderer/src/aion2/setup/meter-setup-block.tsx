import { type ReactNode, useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import { buildSettings } from '@/shared/build-settings';
import type { CaptureAccess, CaptureState } from '@/shared/capture/meter-setup';
import {
  CAPTURE_NAMES,
  CAPTURE_NOTES,
  npcapInstallBusy,
  npcapInstallLine,
  npcapSetupActions,
  npcapStateLine,
} from '@/shared/capture/meter-setup-texts';
import type { RestartOutcome } from '@/shared/channels/app';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { LiveText } from '../../ui/live-text';
import { type SetupBridge, setupOf, useMeterSetup } from './meter-setup-store';

type BlockBridge = SetupBridge &
  Pick<VantorBridge, 'installNpcap' | 'restartAsAdministrator' | 'openNpcapDownload'>;

type Look = 'dialog' | 'app';

const DOWNLOAD_HOST = new URL(buildSettings.npcapDownloadPage).host;

const INSTALL_TIPS: Record<CaptureAccess, string> = {
  npcap: `Downloads the official installer from ${DOWNLOAD_HOST}, checks its signature and opens it`,
  helper:
    'Asks for your password once, then installs a small helper that lets your user account capture network traffic',
};

const RESTART_TIP = 'Windows asks for permission, then Brevane restarts';

const RESTART_LINES: Record<Exclude<RestartOutcome, 'started'>, string> = {
  declined: 'Windows permission was declined, so Brevane is still running as before.',
  failed:
    'Could not restart as administrator. Close Brevane, right-click its shortcut and choose Run as administrator.',
  unsupported: 'Restarting as administrator works on Windows only.',
};

const DOT_CLASS: Record<CaptureState, string> = {
  running: 'bg-success',
  missing: 'bg-warning',
  'admin-only': 'bg-warning',
  blocked: 'bg-warning',
  unknown: 'bg-faint/70',
};

const TONE_CLASS = { muted: 'text-muted', success: 'text-success', warning: 'text-warning' };

const LOOK_CLASS: Record<Look, { block: string; button: string }> = {
  dialog: { block: 'gap-1.5', button: 'h-7 rounded-md px-2.5' },
  app: { block: 'gap-2.5 px-3.5 py-3', button: '' },
};

type MeterSetupBlockProps = { bridge: BlockBridge; look: Look };

/** Where the user lets the app capture the game's traffic. */
export function MeterSetupBlock({ bridge, look }: MeterSetupBlockProps) {
  const { setup, install } = useMeterSetup(bridge);
  const [restart, setRestart] = useState<RestartOutcome | 'asking' | null>(null);
  useMountEffect(() => setupOf(bridge).open());

  if (!setup?.supported) return null;
  const { access = 'npcap', npcap: state } = setup;
  const style = LOOK_CLASS[look];

  function block(children: ReactNode) {
    return (
      <section
        aria-label={CAPTURE_NAMES[access]}
        data-setup-block=""
        data-npcap-state={state}
        className={cn('flex flex-col', style.block)}
      >
        {children}
      </section>
    );
  }

  if (!setup.tracking) {
    return block(
      <p className="text-muted text-xs">Damage tracking is off, so there is nothing to set up.</p>,
    );
  }

  const actions = npcapSetupActions(state, access);
  const busy = npcapInstallBusy(install);
  const progress = npcapInstallLine(install, state, access);

  function startInstall() {
    setRestart(null);
    // How it goes comes as pushed states.
    bridge.installNpcap().catch(() => {});
  }

  async function restartElevated() {
    setRestart('asking');
    const outcome = await bridge.restartAsAdministrator().catch(() => 'failed' as const);
    // Once started, the app is about to quit.
    if (outcome !== 'started') setRestart(outcome);
  }

  function installCaption(label: string) {
    if (busy) return access === 'helper' ? 'Asking…' : 'Getting Npcap…';
    return access === 'npcap' && install?.phase === 'launched' ? 'Open installer again' : label;
  }

  function actionButton(given: typeof actions.primary, variant: 'primary' | 'ghost') {
    if (!given) return null;
    const { action, label } = given;
    const installs = action === 'install';
    return (
      <Tip content={installs ? INSTALL_TIPS[access] : RESTART_TIP}>
        <Button
          size="sm"
          variant={variant}
          data-setup-action={action}
          disabled={installs ? busy : restart === 'asking'}
          className={style.button}
          onClick={installs ? startInstall : restartElevated}
        >
          {installs ? installCaption(label) : label}
        </Button>
      </Tip>
    );
  }

  function statusLine() {
    if (restart && restart !== 'started') {
      const asking = restart === 'asking';
      return (
        <p data-restart-outcome={restart} className={asking ? 'text-muted' : 'text-warning'}>
          {asking ? 'Windows is asking for permission…' : RESTART_LINES[restart]}
        </p>
      );
    }
    if (!progress) return null;
    return (
      <p data-install-phase={install?.phase} className={TONE_CLASS[progress.tone]}>
        {progress.text}
      </p>
    );
  }

  return block(
    <>
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-0.5">
        <h3 className="font-medium text-sm">{CAPTURE_NAMES[access]}</h3>
        <p data-npcap-state-line="" className="flex items-center gap-2 text-muted text-xs">
          <span aria-hidden className={cn('size-1.5 rounded-full', DOT_CLASS[state])} />
          {npcapStateLine(state, access)}
        </p>
      </div>
      <p className="max-w-[72ch] text-pretty text-faint text-xs">{CAPTURE_NOTES[access]}</p>
      {actions.primary && (
        <div className="flex flex-wrap items-center gap-2">
          {actionButton(actions.primary, 'primary')}
          {actionButton(actions.secondary, 'ghost')}
          {access === 'npcap' && (
            <Tip content={`Opens ${DOWNLOAD_HOST} in your browser`}>
              <button
                type="button"
                className="rounded-xs px-1 text-muted text-xs underline underline-offset-2 transition-colors hover:text-foreground"
                onClick={() => void bridge.openNpcapDownload().catch(() => {})}
              >
                Download it yourself
              </button>
            </Tip>
          )}
        </div>
      )}
      <LiveText className="text-xs">{statusLine()}</LiveText>
    </>,
  );
}
