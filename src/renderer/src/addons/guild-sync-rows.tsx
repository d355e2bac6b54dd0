/*
 * Draws the sync rows for guild setup, the roster and guild tax. Each returns null when it has
 * nothing to tell, so the caller can place them all without tests. What they show and the actions
 * they call come in through props, except for the characters, which the setup row takes from
 * context.
 */
import { Coins, Users, UsersRound } from 'lucide-react';
import { useCharacterContext } from '../player/use-character-context';
import { counted } from '../ui/counted';
import { Button } from '../ui/flat/button';
import { Switch } from '../ui/switch';
import { GuildSetupButton, guildSetupInvite } from './guild-setup-prompt';
import { DATE_TIME_FORMAT, OperationRow } from './operation-row';
import type { GuildTaxUploadState } from './sync/use-guild-tax-uploader';
import type { RosterPublishState } from './sync/use-roster-publish';
import type { InGameAdmissionState } from './use-in-game-admission';

/** For a guild that isn't on the service yet. */
export function GuildSetupRow({ admission }: { admission: InGameAdmissionState }) {
  const { characters } = useCharacterContext();
  // The same decision as for the prompt on the home screen, but no dismissal is looked up, so the
  // row stays after the prompt was put away.
  const invite = guildSetupInvite(admission, characters);
  if (!invite) return null;
  return (
    <OperationRow
      icon={<UsersRound className="size-4.5" />}
      title={invite.guildName ?? 'Guild setup'}
      action={<GuildSetupButton />}
    />
  );
}

export function RosterPublishRow({ roster }: { roster: RosterPublishState }) {
  const { battleNetLinked, rosterSize, publishedAt, publishing, outcome } = roster;
  if (!roster.canPublish) return null;
  const row = { icon: <Users className="size-4.5" />, title: 'Guild roster' };
  // The flag has three states. True ends here, as there is nothing to publish by hand; false
  // allows publishing; null goes on to the full row but keeps the Publish button disabled.
  if (battleNetLinked) return <OperationRow {...row} detail="Synced from Battle.net" />;

  const saved = rosterSize === 0 ? 'No saved roster' : `${counted(rosterSize, 'member')} saved`;
  // Any outcome hides the time of the last publishing, so a fresh failure doesn't stand beside an
  // older success.
  const published =
    !outcome && publishedAt ? `Published ${DATE_TIME_FORMAT.format(publishedAt)}` : null;
  // Filtering drops a null second part, so no separator is left hanging: "42 members saved" stands
  // alone until there is a time to add.
  return (
    <OperationRow
      {...row}
      detail={[saved, published].filter(Boolean).join(' · ')}
      outcome={outcome}
      action={
        <div className="flex items-center gap-3">
          <span className="flex items-center gap-2 text-muted text-xs">
            <Switch
              label="Auto-publish roster"
              checked={roster.autoPublish}
              onChange={roster.setAutoPublish}
            />
            <span aria-hidden>Auto-publish</span>
          </span>
          <Button
            size="sm"
            disabled={publishing || rosterSize === 0 || battleNetLinked === null}
            onClick={roster.publish}
          >
            {publishing ? 'Publishing…' : 'Publish'}
          </Button>
        </div>
      }
    />
  );
}

/**
 * Null for zero lets the callers' truth tests skip the text.
 */
function heldText(held: number) {
  if (held === 0) return null;
  return held === 1
    ? "1 payment couldn't be matched to your guild in game and won't be sent. Record it on the Guild tax page."
    : `${held} payments couldn't be matched to your guild in game and won't be sent. Record them on the Guild tax page.`;
}

export function GuildTaxUploadRow({ uploads }: { uploads: GuildTaxUploadState }) {
  const { pendingCount, rejected, held } = uploads;
  // Only the first refusal is shown. An empty list leaves this undefined, which the tests below
  // take as no refusal.
  const [refusal] = rejected;
  if (pendingCount === 0 && !refusal && held === 0) return null;
  const sending = pendingCount > 0;
  const unmatched = heldText(held);
  // The text about held payments changes places. With nothing pending it is the detail of the row;
  // with 2 pending and 1 held, the detail says that it is sending and the text moves to the block
  // below. A refusal alone leaves the detail null.
  return (
    <div>
      <OperationRow
        icon={<Coins className="size-4.5" />}
        title="Guild tax"
        detail={sending ? 'Sending guild tax to Brevane…' : unmatched}
      />
      {(refusal || (sending && unmatched)) && (
        <div className="flex flex-col gap-1 pr-3.5 pb-3 pl-[calc(var(--spacing)*15.5)] text-xs leading-5">
          {refusal && (
            <p role="alert" className="text-warning">
              Not accepted: {refusal}
            </p>
          )}
          {sending && unmatched && <p className="text-muted">{unmatched}</p>}
        </div>
      )}
    </div>
  );
}
