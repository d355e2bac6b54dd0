import { useState } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import type { FightPublication } from '@/shared/fights/aion2-combat-summary';
import {
  type MeterFight,
  MIN_PUBLISHABLE_VANTOR_VERSION,
  vantorVersionAtLeast,
} from '@/shared/fights/aion2-fight-entries';
import type { BackupInventory } from '../../backend/functions/fights';
import { Tip } from '../../ui/flat/tooltip';
import { LiveText } from '../../ui/live-text';
import { useCombatBridge } from './combat-bridge';
import {
  COMBAT_ACTION_PRIMARY,
  COMBAT_ACTION_QUIET,
  FavoriteButton,
  FightNote,
} from './combat-workspace-parts';
import { retells } from './fight-filters';

interface LocalFightActionsOptions {
  canBackUp: boolean;
  publications: Record<string, FightPublication>;
  saved: readonly MeterFight[];
  /** Undefined until known. */
  inventory: BackupInventory | undefined;
  /** Reads the history again. It never fails: what was done is done. */
  reread: () => Promise<unknown>;
  onDeleted: (fight: MeterFight) => void;
}

type Action = 'favorite' | 'back-up' | 'publish' | 'report' | 'delete';

interface Notice {
  sourceKey: string;
  text: string;
  warning: boolean;
}

type LocalFightActions = ReturnType<typeof useLocalFightActions>;

/** What can be done with the fights on this PC, one thing at a time. */
export function useLocalFightActions({
  canBackUp,
  publications,
  saved,
  inventory,
  reread,
  onDeleted,
}: LocalFightActionsOptions) {
  const bridge = useCombatBridge();
  const [running, setRunning] = useState<{ action: Action; sourceKey: string } | null>(null);
  const [notice, setNotice] = useState<Notice | null>(null);
  /** The state of listings that were changed here, which the history may have failed to note. */
  const [listed, setListed] = useState<Readonly<Record<string, boolean>>>({});
  // Once it has noted one, another window may change that listing too.
  const unnoted = Object.entries(listed).filter(([key, on]) => publications[key]?.published !== on);
  if (unnoted.length < Object.keys(listed).length) setListed(Object.fromEntries(unnoted));
  /** What was backed up since the inventory was told. */
  const [backedUp, setBackedUp] = useState({ since: inventory, keys: new Set<string>() });

  function stateOf({ sourceKey, adapterVersion }: MeterFight) {
    const publication = publications[sourceKey];
    const known = inventory ? inventory.sourceKeys.includes(sourceKey) : publication !== undefined;
    const inAccount = known || (backedUp.since === inventory && backedUp.keys.has(sourceKey));
    const canPublish = bridge.publishAion2Combat && bridge.unpublishAion2Combat;
    return {
      inAccount,
      published: listed[sourceKey] ?? publication?.published ?? false,
      publishable:
        adapterVersion !== undefined &&
        vantorVersionAtLeast(adapterVersion, MIN_PUBLISHABLE_VANTOR_VERSION),
      offersPublishing: canBackUp && inAccount && canPublish !== undefined,
    };
  }

  /** The work answers with what to tell the user about it, if anything. */
  async function run(
    action: Action,
    { sourceKey }: MeterFight,
    work: () => Promise<string | undefined>,
    failed: (failure: unknown) => string,
  ) {
    setRunning({ action, sourceKey });
    setNotice(null);
    try {
      const text = await work();
      if (text) setNotice({ sourceKey, text, warning: false });
    } catch (failure) {
      setNotice({ sourceKey, text: failed(failure), warning: true });
    }
    setRunning(null);
  }

  function saying(fallback: string) {
    return (failure: unknown) => getSafeUserFacingErrorMessage(failure, fallback);
  }

  function favorite(fight: MeterFight) {
    async function work() {
      await bridge.favoriteAion2Combat(fight.sourceKey, !fight.favorite);
      await reread();
      return undefined;
    }
    return run('favorite', fight, work, saying('Could not update this favorite. Try again.'));
  }

  function backUp(fight: MeterFight) {
    const { sourceKey } = fight;
    async function work() {
      const { replaced } = await bridge.backUpAion2Combat(sourceKey);
      setBackedUp((before) => {
        const earlier = before.since === inventory && !replaced ? before.keys : [];
        return { since: inventory, keys: new Set([...earlier, sourceKey]) };
      });
      // The new copy is a private one, whatever an earlier copy was.
      await reread();
      setListed(({ [sourceKey]: _, ...others }) => others);
      bridge.recordFeatureUse({ feature: 'fights_window', action: 'backed_up' });
      return replaced
        ? 'Backed up privately. Your oldest non-favorite account backup was replaced.'
        : 'Backed up privately to your account.';
    }
    const fallback = 'Could not back up this fight. Your local copy is kept.';
    return run('back-up', fight, work, saying(fallback));
  }

  function publish(fight: MeterFight, published: boolean) {
    const { sourceKey } = fight;
    async function work() {
      const listing = published ? await bridge.publishAion2Combat?.(sourceKey) : null;
      if (!published) await bridge.unpublishAion2Combat?.(sourceKey);
      setListed((before) => ({ ...before, [sourceKey]: published }));
      void reread();
      if (!published) return 'Taken off the leaderboard. Your backup stays private.';
      return listing?.state === 'hidden'
        ? 'Published. It is listed once a review clears it.'
        : 'Published to the Armory leaderboard.';
    }
    const what = published ? 'publish' : 'unpublish';
    return run('publish', fight, work, saying(`Could not ${what} this fight. Try again.`));
  }

  function copyReport(fight: MeterFight) {
    async function work() {
      await navigator.clipboard.writeText(await bridge.aion2SupportReport(fight.sourceKey));
      return 'Support report copied. Send it with your bug report.';
    }
    const fallback = 'Could not copy this fight’s support report.';
    return run('report', fight, work, saying(fallback));
  }

  function remove(fight: MeterFight) {
    async function work() {
      // The own reading that the list hides behind a party's fight would come out in its place.
      const hidden = saved.filter((own) => !own.favorite && retells(fight, own));
      for (const { sourceKey } of [...hidden, fight]) await bridge.deleteAion2Combat(sourceKey);
      await reread();
      onDeleted(fight);
      return undefined;
    }
    return run('delete', fight, work, () => 'Could not delete this fight. Try again.');
  }

  return {
    canBackUp,
    busy: running !== null,
    isRunning: (action: Action, { sourceKey }: MeterFight) =>
      running?.action === action && running.sourceKey === sourceKey,
    noticeOf: ({ sourceKey }: MeterFight) => (notice?.sourceKey === sourceKey ? notice : null),
    clearNotice: () => setNotice(null),
    stateOf,
    favorite,
    backUp,
    publish,
    copyReport,
    remove,
  };
}

interface ActionProps {
  fight: MeterFight;
  actions: LocalFightActions;
}

export function LocalFightButtons({ fight, actions }: ActionProps) {
  const { busy, canBackUp, isRunning, stateOf } = actions;
  const { inAccount, published, publishable, offersPublishing } = stateOf(fight);
  const publishing = isRunning('publish', fight);
  const publishTip = publishable
    ? 'List this boss fight on the Armory leaderboard under your linked character'
    : 'Captured by an older version';

  function backUpLabel() {
    if (isRunning('back-up', fight)) return 'Backing up…';
    return inAccount ? 'Backed up' : 'Back up';
  }

  return (
    <>
      <FavoriteButton
        favorite={fight.favorite ?? false}
        disabled={busy}
        title="Keep this fight when the 100 on this PC are full"
        onClick={() => void actions.favorite(fight)}
      />
      {canBackUp && (
        <Tip
          content={
            inAccount
              ? 'This fight is in your account'
              : 'Keep a private copy in your Brevane account'
          }
        >
          <button
            type="button"
            disabled={busy || inAccount}
            onClick={() => void actions.backUp(fight)}
            className={COMBAT_ACTION_PRIMARY}
          >
            {backUpLabel()}
          </button>
        </Tip>
      )}
      {offersPublishing && published && (
        <Tip content="Take this fight off the Armory leaderboard">
          <button
            type="button"
            disabled={busy}
            onClick={() => void actions.publish(fight, false)}
            className={COMBAT_ACTION_QUIET}
          >
            {publishing ? 'Unpublishing…' : 'Unpublish'}
          </button>
        </Tip>
      )}
      {offersPublishing && !published && (
        <Tip content={publishTip}>
          <button
            type="button"
            disabled={busy || !publishable}
            onClick={() => void actions.publish(fight, true)}
            className={COMBAT_ACTION_PRIMARY}
          >
            {publishing ? 'Publishing…' : 'Publish'}
          </button>
        </Tip>
      )}
    </>
  );
}

export function LocalFightEndButtons({ fight, actions }: ActionProps) {
  const { busy, isRunning } = actions;
  return (
    <>
      <Tip content="Copy this fight’s version, figures and saved tracking diagnostics. Under 128 KiB.">
        <button
          type="button"
          disabled={busy}
          onClick={() => void actions.copyReport(fight)}
          className={COMBAT_ACTION_QUIET}
        >
          {isRunning('report', fight) ? 'Copying…' : 'Copy support report'}
        </button>
      </Tip>
      <Tip content="Remove this fight from this PC. Account backups are kept.">
        <button
          type="button"
          disabled={busy}
          onClick={() => void actions.remove(fight)}
          className={COMBAT_ACTION_QUIET}
        >
          {isRunning('delete', fight) ? 'Deleting…' : 'Delete'}
        </button>
      </Tip>
    </>
  );
}

export function LocalFightNotes({ fight, actions }: ActionProps) {
  const { inAccount, published, publishable, offersPublishing } = actions.stateOf(fight);
  const notice = actions.noticeOf(fight);
  return (
    <>
      {offersPublishing && !published && !publishable && (
        <FightNote>
          Captured by an older version. Only fights from {MIN_PUBLISHABLE_VANTOR_VERSION} or later
          can be published.
        </FightNote>
      )}
      {actions.canBackUp && fight.scope === 'party' && !inAccount && (
        <FightNote>A backup includes the party names and classes shown here.</FightNote>
      )}
      <LiveText>
        {actions.isRunning('back-up', fight) && (
          <FightNote>Backing up privately. A failed connection retries on its own.</FightNote>
        )}
        {notice && <FightNote warning={notice.warning}>{notice.text}</FightNote>}
      </LiveText>
    </>
  );
}
