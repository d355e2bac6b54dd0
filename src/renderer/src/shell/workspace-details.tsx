import { CalendarX } from 'lucide-react';
import type { ReactNode } from 'react';
import { Notice } from '../ui/notice';
import type { FollowedCharacter } from './followed-character';
import { DETAILS } from './screens';
import type { WorkspaceView } from './workspace-view';

interface Detail {
  key: string;
  content: ReactNode;
}

/** What stands beside the list that is on show, if anything does. */
export function workspaceDetail(workspace: WorkspaceView): Detail | null {
  const { place, page, screen, player, activity, selection } = workspace;
  if (screen === 'activities' && player.dashboard) {
    return activity && DETAILS.activity
      ? { key: activity.id, content: DETAILS.activity(workspace) }
      : { key: 'empty', content: <NothingScheduled followed={workspace.followed} /> };
  }
  const inLoot = place === 'loot' && !page;
  return inLoot && selection?.kind === 'loot' && DETAILS.loot
    ? { key: `loot:${selection.id}`, content: DETAILS.loot(workspace) }
    : null;
}

function NothingScheduled({ followed }: { followed: FollowedCharacter | null }) {
  return (
    <Notice icon={<CalendarX className="size-5" />} title="Nothing scheduled">
      {followed
        ? `Upcoming activities for ${followed.characterName} will open here.`
        : 'Sign-ups, loot rolls and attendance appear here once you are in a guild.'}
    </Notice>
  );
}
