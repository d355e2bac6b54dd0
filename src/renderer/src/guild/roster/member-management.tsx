import { type MemberDirectoryEntry, members } from '../../backend/functions/members';
import { useOrder } from '../../backend/use-order';
import { DialogFooter } from '../../ui/dialog-footer';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { useOpening } from '../../ui/hooks/use-opening';
import { Section } from '../../ui/section';
import { SegmentedControl } from '../../ui/segmented-control';
import { SettingRow } from '../../ui/setting-row';
import { MEMBER_STATUS } from './roster-entries';

const STATUS_OPTIONS = (['active', 'inactive'] as const).map((value) => ({
  value,
  label: MEMBER_STATUS[value].label,
}));

type MemberManagementProps = {
  guildId: string;
  guildName: string;
  entry: MemberDirectoryEntry;
  canManage: boolean;
  canKick: boolean;
};

/** What an officer can do about a member; the backend has the last word. */
export function MemberManagement(props: MemberManagementProps) {
  const { guildId, guildName, entry, canManage, canKick } = props;
  const { membershipId, characterId, status, isMain } = entry;
  const about = { about: membershipId, otherwise: "Couldn't update this member." };
  const changeStatus = useOrder(members.updateStatus, about);
  const makeMain = useOrder(members.setMain, about);
  const { busy } = changeStatus;
  const failure = changeStatus.failure ?? makeMain.failure;

  const linked = status !== 'unlinked';
  const changesStatus = canManage && (status === 'active' || status === 'inactive');
  const changesMain = canManage && !isMain && linked;
  const removes = canKick && linked;
  if (!changesStatus && !changesMain && !removes) return null;

  return (
    <Section title="Manage">
      {changesStatus && (
        <SettingRow
          label="Status"
          detail="Inactive members lose the roles the guild gives active members."
        >
          <SegmentedControl
            label="Member status"
            value={status}
            options={STATUS_OPTIONS}
            onChange={(next) => {
              if (next !== status) void changeStatus.run({ guildId, membershipId, status: next });
            }}
          />
        </SettingRow>
      )}
      {changesMain && (
        <SettingRow
          label="Main character"
          detail="The player's other characters in this game become alts."
        >
          <Button
            size="sm"
            disabled={busy}
            onClick={() => void makeMain.run({ guildId, characterId })}
          >
            Make main
          </Button>
        </SettingRow>
      )}
      {removes && <Removal guildId={guildId} guildName={guildName} entry={entry} busy={busy} />}
      <Failure className="px-3.5 py-2.5 text-xs leading-5">{failure}</Failure>
    </Section>
  );
}

type RemovedMember = { guildId: string; guildName: string; entry: MemberDirectoryEntry };

/** The question goes with the right to remove, and doesn't come back with it. */
function Removal({ busy, ...member }: RemovedMember & { busy: boolean }) {
  const dialog = useOpening<'remove'>();
  return (
    <SettingRow
      label="Remove from guild"
      detail="Deletes their membership, points and guild roles."
    >
      <Button size="sm" variant="destructive" disabled={busy} onClick={() => dialog.open('remove')}>
        Remove
      </Button>
      {dialog.opened && <RemoveMemberDialog {...member} onClose={dialog.close} />}
    </SettingRow>
  );
}

type RemoveMemberDialogProps = RemovedMember & { onClose: () => void };

export function RemoveMemberDialog(props: RemoveMemberDialogProps) {
  const { guildId, guildName, entry, onClose } = props;
  const { membershipId, characterName } = entry;
  const { busy, failure, run } = useOrder(members.remove, {
    about: membershipId,
    otherwise: "Couldn't remove this member.",
    onDone: onClose,
  });

  return (
    <Dialog
      size="sm"
      title={`Remove ${characterName}?`}
      hint="This can't be undone."
      onClose={onClose}
      footer={
        <DialogFooter failure={failure} busy={busy} onCancel={onClose}>
          <Button
            variant="destructive"
            disabled={busy}
            onClick={() => void run({ guildId, membershipId })}
          >
            {busy ? 'Removing…' : 'Remove'}
          </Button>
        </DialogFooter>
      }
    >
      <p className="wrap-anywhere px-5 py-4 text-muted text-sm leading-6">
        {characterName} leaves {guildName || 'the guild'}. Their membership, points and guild roles
        are deleted, and the bot takes back the guild's Discord roles.
      </p>
    </Dialog>
  );
}
