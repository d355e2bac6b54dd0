import type { CSSProperties } from 'react';
import { UpdatePrompt } from '../account/update-prompt';
import { ActivityFilterControl } from '../activities/activity-filter-control';
import { useUnreadNotifications } from '../notifications/notifications-page';
import { overlaySummary } from '../overlay-settings/overlay-summary';
import { FollowedCharacterProvider } from '../player/followed-character';
import { cn } from '../ui/cn';
import { useWideWindow } from '../ui/hooks/use-wide-window';
import { PageTabs } from '../ui/page-tabs';
import { AppRail } from './app-rail';
import { usePageScroll } from './home/use-page-scroll';
import type { offeredPlaces, SectionOption } from './offers';
import { isSectioned, PLACE_TITLES, type Place, pageKey, pageTitle } from './places';
import { DialogFrame, ExtraFrame, ScreenFrame } from './screen-frame';
import { COMPANIONS, DIALOGS, PLACE_ACTIONS } from './screens';
import { GAME_ART, SideColumn } from './side-column';
import { TitleBar } from './title-bar';
import { useWorkspaceDestinations } from './use-workspace-destinations';
import { useWorkspaceView } from './use-workspace-view';
import { workspaceContent } from './workspace-content';
import { workspaceDetail } from './workspace-details';
import { useWorkspace, WorkspaceContext } from './workspace-view';

/** These fill the column and scroll by themselves. */
export const FULL_WIDTH_PLACES: readonly Place[] = ['combat', 'market', 'guild'];

/** Leaves the prompt below it room of its own: nothing under it could be reached. */
const ABOVE_PROMPT = 'group-has-data-update-prompt/page:pb-22';

const SCROLL_REGION =
  'relative -outline-offset-2 min-w-0 flex-1 overflow-y-auto overscroll-contain px-8 pt-6 pb-8 [scrollbar-width:none]';

export function Workspace() {
  const { view, places, tabs } = useWorkspaceView();
  useWorkspaceDestinations(view);
  const art = GAME_ART[view.player.character?.gameSlug ?? ''];
  return (
    <WorkspaceContext value={view}>
      <FollowedCharacterProvider value={view.followed}>
        <div
          ref={view.frame}
          data-shell
          style={{ '--landscape': art && `url("${art}")` } as CSSProperties}
          className="relative isolate flex h-screen overflow-hidden"
        >
          <Rail places={places} />
          <div className="flex min-w-0 flex-1 flex-col">
            <Breadcrumbs />
            <Tabs tabs={tabs} />
            <Columns />
          </div>
          {COMPANIONS.map((companion, index) => (
            <ExtraFrame key={index} screen={companion} />
          ))}
          {view.dialog && <DialogFrame screen={DIALOGS[view.dialog.kind]} />}
        </div>
      </FollowedCharacterProvider>
    </WorkspaceContext>
  );
}

function Rail({ places }: { places: ReturnType<typeof offeredPlaces> }) {
  const { auth, place, player, overlay, unanswered, openPlace, addCharacter } = useWorkspace();
  const unread = useUnreadNotifications();
  const { character } = player;
  return (
    <AppRail
      places={places.game}
      footPlaces={places.foot}
      place={place}
      onSelect={(next) => openPlace(next)}
      counts={{ activities: unanswered, notifications: unread }}
      overlayOn={overlay !== null && overlaySummary(overlay).active}
      activeCharacterId={character?.id ?? null}
      characterName={
        character?.name ?? (player.noCharacter ? 'No character yet' : 'Choose character')
      }
      gameSlug={character?.gameSlug ?? null}
      accountName={auth.displayName}
      accountImageUrl={auth.imageUrl ?? null}
      onAddCharacter={() => addCharacter()}
    />
  );
}

function Breadcrumbs() {
  const { place, page, screen, player, addon, openPlace } = useWorkspace();
  const label = PLACE_TITLES[place];
  const { game, health } = addon;
  const missing = !player.noCharacter && health === 'not-installed' && screen !== 'addons';
  return (
    <TitleBar
      trail={
        page ? [{ label, onOpen: () => openPlace(place) }, { label: pageTitle(page) }] : [{ label }]
      }
      setupAlert={
        game && missing
          ? {
              label: 'Install addon',
              description: `The ${game.title} addon isn't installed on this computer. Open setup.`,
              onOpen: () => openPlace('account', { account: 'addon' }),
            }
          : undefined
      }
    />
  );
}

function Tabs({ tabs }: { tabs: readonly SectionOption[] }) {
  const { place, page, sections, openPlace } = useWorkspace();
  const sideColumn = useSideColumn();
  if (page || !isSectioned(place)) return null;
  const actions = PLACE_ACTIONS[place];
  return (
    <section
      aria-label={PLACE_TITLES[place]}
      className={cn(
        'flex shrink-0 flex-wrap items-end gap-x-4 gap-y-2 pt-1 pl-8 empty:hidden',
        // The side column reaches further right than the pages.
        sideColumn ? 'pr-4' : 'pr-8',
      )}
    >
      {tabs.length > 1 && (
        <div className="flex-auto">
          <PageTabs
            label={PLACE_TITLES[place]}
            value={sections[place]}
            options={tabs}
            onChange={(section) => openPlace(place, { [place]: section })}
          />
        </div>
      )}
      {actions && <ExtraFrame key={place} screen={actions} />}
    </section>
  );
}

function Columns() {
  const workspace = useWorkspace();
  const { place, page, sections } = workspace;
  const key = page ? pageKey(page) : `place:${place}:${isSectioned(place) ? sections[place] : ''}`;
  const scroll = usePageScroll(key);
  const detail = workspaceDetail(workspace);
  const filled = !page && FULL_WIDTH_PLACES.includes(place);
  return (
    <div className="flex min-h-0 flex-1">
      <div className="group/page relative flex min-w-0 flex-1 flex-col">
        <ActivityFilter />
        <div className="flex min-h-0 flex-1">
          <main
            key={scroll.pageKey}
            ref={scroll.restore}
            // For pages without any control, which only the arrow keys can then scroll.
            tabIndex={filled ? undefined : 0}
            className={cn(
              filled
                ? 'flex min-w-0 flex-1 flex-col -outline-offset-2 short:overflow-y-auto'
                : SCROLL_REGION,
              ABOVE_PROMPT,
            )}
            onScroll={scroll.remember}
          >
            <ScreenFrame screen={workspaceContent} filled={filled} />
          </main>
          {detail && (
            <section
              key={detail.key}
              aria-label="Details"
              // biome-ignore lint/a11y/noNoninteractiveTabindex: as for the page beside it
              tabIndex={0}
              // The cards' shadow reaches into the gap.
              className={cn(SCROLL_REGION, ABOVE_PROMPT, '-ml-4 pl-4')}
            >
              <ScreenFrame screen={detail.screen} />
            </section>
          )}
        </div>
        <UpdatePrompt />
      </div>
      <NextUp />
    </div>
  );
}

/** Whether the place leaves room for the side column. */
function useSideColumn() {
  const { place, screen, player } = useWorkspace();
  const wide = useWideWindow();
  const filled = FULL_WIDTH_PLACES.includes(place) || screen === 'character:details';
  return wide && !filled && !player.noCharacter;
}

function NextUp() {
  const { place, player, features, addon, openActivity } = useWorkspace();
  if (!useSideColumn()) return null;
  return (
    <SideColumn
      character={player.character}
      dashboard={player.dashboard}
      ahead={player.ahead}
      features={features}
      timersShown={place !== 'today'}
      guildPrompted={place === 'home' && addon.promptsAdmission}
      onOpenActivity={openActivity}
    />
  );
}

function ActivityFilter() {
  const { screen, player, unanswered, activityFilter, filterActivities } = useWorkspace();
  if (screen !== 'activities' || !player.dashboard) return null;
  return (
    <search className="shrink-0 px-8 pt-6">
      <ActivityFilterControl value={activityFilter} owed={unanswered} onChange={filterActivities} />
    </search>
  );
}
