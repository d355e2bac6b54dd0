// These come with the page. Loaded one by one, they would push down what is being read or pressed.
import type { ComponentProps } from 'react';
import { UsageNotice } from '../../account/usage-notice';
import { WhatsNewNotice } from '../../account/whats-new-notice';
import { AddonPrompt, InGameAdmissionPrompt } from '../../addons/addon-prompt';
import { withAddon } from '../../addons/shared-addon';
import { HomeSetupNotice } from '../../aion2/setup/home-setup-notice';
import { CharacterLinkNotice } from '../../character/armory/character-link-notice';
import { RobRunCaptureNotice } from '../../guild/reports/rob-run-capture-notice';
import type { Screen } from '../screen';
import { ExtraFrame } from '../screen-frame';
import { useWorkspace } from '../workspace-view';
import { HomePage } from './home-page';

export function ArmoryOffer() {
  const { auth, openPage } = useWorkspace();
  return (
    <CharacterLinkNotice
      accountId={auth.userId ?? 'signed-in'}
      onLink={(character) => openPage({ kind: 'armory', character })}
    />
  );
}

const KnownAddonPrompt = withAddon(AddonPrompt, (addon) =>
  addon?.game
    ? {
        game: addon.game,
        install: addon.install,
        admission: addon.admission,
        accountId: addon.accountId,
      }
    : null,
);

const KnownAdmissionPrompt = withAddon(
  InGameAdmissionPrompt,
  (addon) => addon && { state: addon.admission },
);

/** For a character of another game, and for an account without any. */
export function AdmissionPrompt() {
  const { player } = useWorkspace();
  return <KnownAdmissionPrompt followedCharacterId={player.dashboard?.character.id ?? null} />;
}

/** In this order. Each knows when to be silent. */
const NOTICES: readonly Screen[] = [
  ({ auth, openPlace }) => (
    <UsageNotice
      userId={auth.userId}
      onOpenSettings={() => openPlace('account', { account: 'app' })}
    />
  ),
  ({ auth, version, openReleaseNotes }) => (
    <WhatsNewNotice userId={auth.userId} version={version} onOpenNotes={openReleaseNotes} />
  ),
  ({ auth, followed, capture, openPlace }) =>
    capture.scope !== null && (
      <RobRunCaptureNotice
        key={capture.scope}
        guildId={followed!.guildId}
        userId={auth.userId}
        state={capture.state}
        onOpenReports={() => openPlace('guild', { guild: 'reports' })}
      />
    ),
  () => <ArmoryOffer />,
  ({ features, openPlace }) => (
    <HomeSetupNotice damageMeter={features.damageMeter} onOpen={() => openPlace('overlay')} />
  ),
  ({ addon, player }) =>
    addon.game ? (
      <KnownAddonPrompt followedCharacterId={player.dashboard?.character.id ?? null} />
    ) : (
      <AdmissionPrompt />
    ),
];

export function HomeNotices() {
  return NOTICES.map((notice, index) => <ExtraFrame key={index} screen={notice} />);
}

export function HomeWithNotices(props: Omit<ComponentProps<typeof HomePage>, 'notices'>) {
  return <HomePage {...props} notices={<HomeNotices />} />;
}
