// A screen joins the app with one line here, under the name that its visits are counted by: its
// place, its tab and the ways to it show up by themselves.
import type { ComponentType } from 'react';
import type { DesktopScreen } from '@/shared/feature-use';
import { dashboardScreen, screen } from './screen';
import type { WorkspaceDialog } from './workspace-view';

/** What fills the main column. */
export const SCREENS: Partial<Record<DesktopScreen, ComponentType>> = {
  activities: dashboardScreen(
    async () => (await import('../dashboard/activities-page')).ActivitiesPage,
    ({ now, respond, activity, activityFilter, openActivity }, dashboard) => ({
      dashboard,
      now,
      respond,
      selectedActivityId: activity?.id ?? null,
      onOpenActivity: openActivity,
      filter: activityFilter,
    }),
  ),
  notifications: screen(
    async () => (await import('../notifications/notifications-page')).NotificationsPage,
    ({ openActivity, openLoot, openCraftingRequests }) => ({
      onOpenActivity: openActivity,
      onOpenLoot: openLoot,
      onOpenCraftingRequests: openCraftingRequests,
    }),
  ),
};

/** What stands beside a list, about the entry that is selected in it. */
export const DETAILS: Partial<Record<DesktopScreen, ComponentType>> = {};

/** What the home page shows above everything else, in this order. Each knows when to be silent. */
export const HOME_NOTICES: readonly ComponentType[] = [];

/** What opens over the workspace. */
export const DIALOGS: Partial<Record<WorkspaceDialog['kind'], ComponentType>> = {};

/** What is there in every place, shown or not. */
export const COMPANIONS: readonly ComponentType[] = [];

export function hasScreen(name: DesktopScreen): boolean {
  return Object.hasOwn(SCREENS, name);
}
