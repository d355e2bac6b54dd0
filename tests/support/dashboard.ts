import type { DashboardActivity } from '@/renderer/src/player/dashboard-utils';
import type { PlayerDashboard } from '@/renderer/src/player/use-player-dashboard';

/** An activity that the character has not answered. */
export function dashboardActivity(
  name: string,
  scheduledAt: number,
  fields: Partial<DashboardActivity> = {},
): DashboardActivity {
  return {
    id: name,
    name,
    scheduledAt,
    durationMinutes: 60,
    myStatus: null,
    allowedResponseTypes: ['signed_up', 'declined'],
    currentParticipants: 3,
    maxParticipants: null,
    description: null,
    status: 'scheduled',
    responseDeadline: null,
    iconUrl: null,
    typeName: null,
    partyNames: [],
    ...fields,
  };
}

/** Miravel's, with nothing to do. */
export const EMPTY_DASHBOARD: PlayerDashboard = {
  character: {
    id: 'aion0',
    name: 'Miravel',
    guildName: 'Ashen Lanterns',
    guildId: 'lanterns',
    gameSlug: 'aion-2',
  },
  activities: [],
  pendingRolls: [],
  pendingWishlistApprovals: 0,
  leave: { pending: 0, active: 0 },
  attendance: null,
  metricBalance: null,
};
