import { members } from '../../backend/functions/members';
import { useAnswer } from '../../backend/use-answer';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { Dialog } from '../../ui/flat/dialog';
import { Skeleton } from '../../ui/flat/skeleton';
import { memberClass, useGameClasses } from '../game-classes';
import { MemberDetail } from '../roster/member-detail';

type CrafterProfileDialogProps = {
  guildId: string;
  guildName: string;
  viewerCharacterId: string;
  crafter: { characterId: string; name: string };
  onClose: () => void;
};

export function CrafterProfileDialog({ crafter, onClose, ...props }: CrafterProfileDialogProps) {
  return (
    <Dialog title={crafter.name} size="lg" onClose={onClose}>
      <div className="px-5 py-4">
        <CrafterProfile {...props} crafter={crafter} />
      </div>
    </Dialog>
  );
}

function CrafterProfile(props: Omit<CrafterProfileDialogProps, 'onClose'>) {
  const { guildId, guildName, viewerCharacterId, crafter } = props;
  const answer = useAnswer(members.entry, { guildId, memberCharacterId: crafter.characterId });
  const entry = answer.value;
  const classes = useGameClasses(entry?.gameSlug);
  const { can } = useGuildPermissions(guildId);
  if (!answer.known && !answer.failed) {
    return (
      <div role="status" aria-label="Loading profile" className="flex flex-col gap-3">
        <Skeleton className="h-12 w-1/2" />
        <Skeleton className="h-20 w-full" />
        <Skeleton className="h-20 w-full" />
      </div>
    );
  }
  if (!entry) {
    return (
      <p className="text-muted text-sm">
        {answer.known
          ? `${crafter.name} isn't on the roster anymore.`
          : "Couldn't load this profile. Try again in a moment."}
      </p>
    );
  }
  return (
    <MemberDetail
      guildId={guildId}
      guildName={guildName}
      viewerCharacterId={viewerCharacterId}
      entry={entry}
      gameClass={memberClass(classes, entry.characterClass)}
      canManage={can('manage_members')}
      canKick={can('kick_members')}
    />
  );
}
