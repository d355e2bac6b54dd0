import { CalendarX } from 'lucide-react';
import { ActivityGone } from '../activities/activity-gone';
import { Notice } from '../ui/notice';
import type { Screen } from './screen';
import { DETAILS } from './screens';
import type { WorkspaceView } from './workspace-view';

interface Detail {
  key: string;
  screen: Screen;
}

/** What stands beside the list that is on show, if anything does. */
export function workspaceDetail(workspace: WorkspaceView): Detail | null {
  const { place, page, screen, player, activity, selection } = workspace;
  if (screen === 'activities' && player.dashboard) {
    if (activity && DETAILS.activity) return { key: activity.id, screen: DETAILS.activity };
    return selection?.kind === 'activity'
      ? { key: selection.id, screen: () => <ActivityGone /> }
      : { key: 'empty', screen: nothingScheduled };
  }
  const inLoot = place === 'loot' && !page;
  return inLoot && selection?.kind === 'loot' && DETAILS.loot
    ? { key: `loot:${selection.id}`, screen: DETAILS.loot }
    : null;
}

function nothingScheduled({ followed }: WorkspaceView) {
  return (
    <Notice icon={<CalendarX className="size-5" />} title="Nothing scheduled">
      {followed
        ? `Upcoming activities for ${followed.characterName} will open here.`
        : 'Sign-ups, loot rolls and attendance appear here once you are in a guild.'}
    </Notice>
  );
}
