import { useMutation, useQuery } from '@tanstack/react-query';
import { ChartColumn, LogOut, User } from 'lucide-react';
import { useState } from 'react';
import type { AccountSession } from '@/shared/sign-in';
import { windowsStartupQuery } from '../backend/device-queries';
import { useAddonInstall } from '../player/addon/use-addon-install';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { Section } from '../ui/section';
import { SettingRow } from '../ui/setting-row';
import { Switch } from '../ui/switch';
import { AppUpdatesSection } from './app-updates-section';
import { HelpSection } from './help-section';
import { ActionLine, OptionRow } from './option-row';
import { SHARED_USAGE, useUsageSharing } from './usage-notice';

type AccountPageProps = {
  auth: AccountSession;
  version: string | null;
  onSignedOut: () => void;
  onStartTour: () => void;
  onChangeAppHotkey: () => void;
  onOpenReleaseNotes: () => void;
};

export function AccountPage({
  auth,
  version,
  onSignedOut,
  onStartTour,
  onChangeAppHotkey,
  onOpenReleaseNotes,
}: AccountPageProps) {
  const { version: addonVersion } = useAddonInstall();
  return (
    <div className="flex max-w-190 flex-col gap-6">
      <AccountSection auth={auth} onSignedOut={onSignedOut} />
      {window.bvVantor.platform === 'win32' && <WindowsStartupSetting />}
      <AppUpdatesSection version={version} />
      <UsageSharingSection />
      <HelpSection
        version={version}
        onStartTour={onStartTour}
        onChangeAppHotkey={onChangeAppHotkey}
      />
      <p className="text-center text-faint text-xs">
        <button
          type="button"
          title="Release notes"
          aria-label={`Brevane desktop${version ? ` v${version}` : ''} release notes`}
          aria-haspopup="dialog"
          className="rounded-sm transition-colors hover:text-foreground"
          onClick={onOpenReleaseNotes}
        >
          Brevane desktop{version && ` v${version}`}
        </button>
        {addonVersion && ` · WoW Forever addon v${addonVersion}`}
      </p>
    </div>
  );
}

function AccountSection({ auth, onSignedOut }: Pick<AccountPageProps, 'auth' | 'onSignedOut'>) {
  const [signingOut, setSigningOut] = useState(false);
  const [failed, setFailed] = useState(false);
  const { displayName, email } = auth;

  async function signOut() {
    setSigningOut(true);
    setFailed(false);
    try {
      await window.bvVantor.signOut();
      onSignedOut();
    } catch {
      setFailed(true);
    }
    setSigningOut(false);
  }

  return (
    <Section title="Account">
      <ContentRow
        icon={<User className="size-4.5" />}
        title={displayName || email || 'Signed in'}
        detail={(displayName && email) || 'Discord account'}
      />
      <ActionLine
        warning={failed}
        hint={failed ? 'Sign-out failed. Try again.' : 'Signing out keeps your addon installed.'}
      >
        <Button size="sm" variant="destructive" disabled={signingOut} onClick={signOut}>
          <LogOut aria-hidden className="size-3.5" />
          {signingOut ? 'Signing out…' : 'Sign out'}
        </Button>
      </ActionLine>
    </Section>
  );
}

const STARTUP_LABEL = 'Start at Windows sign-in';

export function WindowsStartupSetting() {
  const { data, isError, isFetching, errorUpdateCount, refetch } = useQuery(windowsStartupQuery);
  const change = useMutation({
    mutationFn: (start: boolean) => window.bvVantor.setWindowsStartup(start),
    // The switch shows what Windows says, not what was asked for.
    onSettled: () => refetch(),
  });
  // A read that runs again after a failure shows neither an error nor an answer.
  const unread = isError || (data === undefined && errorUpdateCount > 0);
  if (!unread && (data === undefined || data === null)) return null;

  function detail() {
    if (unread) return 'Could not read your Windows startup setting.';
    return change.isError
      ? 'Could not change your Windows startup setting. Try again.'
      : 'Brevane stays in the system tray until you open it.';
  }

  return (
    <Section title="Startup">
      <SettingRow label={STARTUP_LABEL} detail={detail()} warning={unread || change.isError}>
        {unread ? (
          <Button size="sm" disabled={isFetching} onClick={() => void refetch()}>
            Retry
          </Button>
        ) : (
          <Switch
            label={STARTUP_LABEL}
            checked={data === true}
            disabled={change.isPending}
            onChange={(start) => change.mutate(start)}
          />
        )}
      </SettingRow>
    </Section>
  );
}

export function UsageSharingSection() {
  const { value, refused, choose } = useUsageSharing();
  return (
    <Section title="Privacy">
      <OptionRow
        icon={<ChartColumn className="size-4.5" />}
        title="Share usage data"
        detail={SHARED_USAGE}
        warning={refused && 'Could not change usage sharing. Try again.'}
      >
        {value !== undefined && (
          <Switch label="Share usage data" checked={value} onChange={choose} />
        )}
      </OptionRow>
    </Section>
  );
}
