/*
 * Chooses what, if anything, to put before a player as the next step with the game's addon. The
 * install health decides first: nothing while it is being checked, a panel to install or to locate
 * the folder when the addon isn't usable, and the guild prompts once it is installed. Both of
 * those read the same admission state. The admission prompt runs its checks in order, from
 * dismissal through an unreadable save and an error to the guild itself, and either settles for a
 * status line or hands over to the full card.
 */
import { FolderSearch, Puzzle } from 'lucide-react';
import type { AdmissionStatus } from '../backend/functions/admission';
import type { GameAddonInfo } from '../player/addon/game-addons';
import type { AddonInstallInfo } from '../player/addon/use-addon-install';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { Panel } from '../ui/section';
import { AddonFolderControl } from './addon-folder-control';
import { InstallButton } from './addon-install-panel';
import { AdmissionCard, useNamesakes, Who } from './admission-card';
import { GuildSetupPrompt } from './guild-setup-prompt';
import { StatusLine } from './prompt-parts';
import { type InGameAdmissionState, suggestsAdmission } from './use-in-game-admission';

type AddonPromptProps = {
  game: GameAddonInfo;
  install: AddonInstallInfo;
  admission: InGameAdmissionState;
  followedCharacterId: string | null;
  accountId: string;
};

/** The next step with the game's addon: to find the game, to install it, or to join its guild. */
export function AddonPrompt({
  game,
  install,
  admission,
  followedCharacterId,
  accountId,
}: AddonPromptProps) {
  const { health, installOutcome } = install;
  // Nothing is drawn until the health is known, so an installed addon doesn't flash an install
  // panel first.
  if (health === 'checking') return null;
  if (health === 'installed') {
    return (
      <>
        <InGameAdmissionPrompt state={admission} followedCharacterId={followedCharacterId} />
        <GuildSetupPrompt save={admission} accountId={accountId} />
      </>
    );
  }
  // False unless the last outcome was a failure. React draws nothing for false, so both branches
  // below can place it without a test.
  const failure = installOutcome?.ok === false && (
    <p role="alert" className="mt-2 text-destructive text-xs leading-5">
      {installOutcome.message}
    </p>
  );
  return (
    <Panel>
      {health === 'not-installed' ? (
        <ContentRow
          icon={<Puzzle className="size-5" />}
          tone="primary"
          eyebrow={game.title}
          title="Install the in-game addon"
          detail="Your guild in game: roster and gear, events, Trade board and more."
        >
          <InstallButton install={install} />
          {failure}
        </ContentRow>
      ) : (
        <ContentRow
          icon={<FolderSearch className="size-5" />}
          tone="warning"
          eyebrow={game.title}
          title="Find your game folder"
          detail={`Choose your ${game.title} game or AddOns folder.`}
        >
          <AddonFolderControl install={install} />
          {failure}
        </ContentRow>
      )}
    </Panel>
  );
}

/**
 * Statuses that leave the player nothing to press but Hide, and so get a line instead of the card.
 */
const REFUSALS: readonly AdmissionStatus[] = ['closed', 'elsewhere', 'taken', 'full'];

type InGameAdmissionPromptProps = {
  state: InGameAdmissionState;
  followedCharacterId: string | null;
};

/** What the account can do about the guild that its character was seen in. */
export function InGameAdmissionPrompt({ state, followedCharacterId }: InGameAdmissionPromptProps) {
  // Runs before the early returns because hooks must be called in the same order on each render.
  // It copes with a missing observation or admission.
  const namesakes = useNamesakes(state);
  const { observation, admission, likelyMatch, error } = state;
  if (!observation || state.dismissed || !suggestsAdmission(state, followedCharacterId)) {
    return null;
  }
  const hide = (
    <Button size="sm" variant="ghost" onClick={state.dismiss}>
      Hide
    </Button>
  );
  // Tested before error, so when both are set the player is told to save again, not to retry.
  if (state.invalidSave) {
    return (
      <StatusLine tone="warning" actions={hide}>
        Couldn't read your WoW save.{' '}
        <span className="text-muted">Type /reload in WoW to save again.</span>
      </StatusLine>
    );
  }
  if (error) {
    // The test is against undefined, so a null choice counts as chosen too. After a choice the
    // button passes null to chooseCharacter; without one it calls retry.
    const chosen = state.chosenCharacterId !== undefined;
    return (
      <StatusLine
        alert
        tone="destructive"
        actions={
          <>
            <Button
              size="sm"
              onClick={() => (chosen ? state.chooseCharacter(null) : state.retry())}
            >
              {chosen ? 'Choose again' : 'Try again'}
            </Button>
            <Button size="sm" variant="ghost" onClick={state.dismiss}>
              Not now
            </Button>
          </>
        }
      >
        {error}
      </StatusLine>
    );
  }
  if (!admission?.guild) return null;

  const { status, guild, character, message } = admission;
  // An empty name falls back to the saved one as well, which ?? would not do.
  const characterName = character.name || observation.characterName;
  // The first test keeps a character without an id from matching when nobody is followed, where
  // null would equal null.
  const aboutFollowed = !!character.id && character.id === followedCharacterId;
  const who = aboutFollowed ? null : <Who name={characterName} namesakes={namesakes} />;
  // The short lines are for settled cases. With 'full' and two namesakes the card still appears,
  // since the player may be meant by the other one.
  if (!namesakes.picking && !likelyMatch) {
    const about = who && <>{who} · </>;
    if (status === 'pending') {
      return (
        <StatusLine tone="info" actions={hide}>
          {about}Applied to {guild.name}. <span className="text-muted">Waiting for review.</span>
        </StatusLine>
      );
    }
    if (REFUSALS.includes(status)) {
      return (
        <StatusLine tone="warning" actions={hide}>
          {about}Can't join {guild.name}. {message && <span className="text-muted">{message}</span>}
        </StatusLine>
      );
    }
  }
  return (
    <AdmissionCard
      state={state}
      admission={admission}
      guild={guild}
      characterName={characterName}
      who={who}
      namesakes={namesakes}
      followedCharacterId={followedCharacterId}
    />
  );
}
