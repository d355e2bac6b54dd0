import { History, Search, Settings } from 'lucide-react';
import { Activity, useState } from 'react';
import type { FarmingTab } from '@/shared/overlay/overlay';
import type { FarmingSession } from '@/shared/readings/farming';
import { autoHideFade } from '../../hud/auto-hide';
import { meterShellStyle } from '../../hud/meter-shell-style';
import { showOverlayDialog, useOverlayStatus } from '../../hud/overlay-state';
import { OverlayWindow } from '../../hud/overlay-window';
import { useFarmingAutoHide } from '../../hud/use-auto-hide';
import { useFarmingPreferences } from '../../hud/use-farming-preferences';
import { FARMING_APPEARANCE_KEY, useHudAppearance } from '../../hud/use-hud-appearance';
import { HOVER_GROUP, SHOWN_ON_HOVER } from '../../hud/widget-options';
import type { PlacementMemory } from '../../hud/window-placement';
import { cn } from '../../ui/cn';
import { Choice } from '../../ui/dense-controls';
import { TipArea } from '../../ui/tip-area';
import { followTitleBand } from '../meter/header/header-room';
import { PetHunting } from '../pets/pet-hunting';
import { TRACKING_OFF } from '../setup/meter-readiness';
import { HeaderButton, SessionClock, SessionControls } from './farming-controls';
import { HistoryPage, PastSessionPage } from './farming-history-pages';
import { DropMap, GatherMap, ItemPage } from './farming-item-page';
import { Loot } from './farming-loot';
import { PinSearch } from './farming-pin-search';
import { savedPins, togglePin } from './farming-pins';
import { farmingPlacement, useFarmingSession } from './farming-session';

const TABS = [
  { value: 'session', label: 'Session', title: 'What you loot this session' },
  { value: 'pets', label: 'Pets', title: 'Pets still to hunt, and where their souls drop' },
] as const;

type Page =
  | { kind: 'session' }
  | { kind: 'item'; itemId: number; pastStartedAt: number | null }
  | { kind: 'drop-map'; monsterId: string; name: string }
  | { kind: 'gather-map'; itemId: number }
  | { kind: 'pin' }
  | { kind: 'history' }
  | { kind: 'past'; startedAt: number };

const SESSION_PAGE: Page = { kind: 'session' };

export function FarmingWindow() {
  const { farmingTab } = useOverlayStatus();
  return (
    <Farming
      tab={farmingTab}
      onTab={window.bvOverlay.showFarmingTab}
      placementMemory={farmingPlacement}
      onClose={() => window.bvOverlay.hideFarming()}
    />
  );
}

interface FarmingProps {
  tab: FarmingTab;
  /** Asks for another tab, which the main process decides about. */
  onTab: (tab: FarmingTab) => void;
  placementMemory: PlacementMemory;
  onClose: () => void;
}

export function Farming({ tab, onTab, placementMemory, onClose }: FarmingProps) {
  const { session, failed } = useFarmingSession();
  const { preferences } = useFarmingPreferences();
  const { appearance } = useHudAppearance(FARMING_APPEARANCE_KEY);
  const autoHide = useFarmingAutoHide(session, preferences);
  const [pins, setPins] = useState(savedPins);
  const [pages, setPages] = useState([SESSION_PAGE]);
  const page = pages.at(-1) ?? SESSION_PAGE;

  const open = (next: Page) => setPages((held) => [...held, next]);
  const back = () => setPages((held) => (held.length > 1 ? held.slice(0, -1) : held));
  const pin = (itemId: number) => setPins(togglePin(pins, itemId));
  function openFromTitle(next: Page) {
    onTab('session');
    setPages([SESSION_PAGE, next]);
  }

  const compact =
    preferences.compact &&
    session?.clock.state === 'running' &&
    tab === 'session' &&
    page.kind === 'session';

  function shownPage() {
    switch (page.kind) {
      case 'session':
        return (
          <SessionPage
            session={session}
            failed={failed}
            compact={compact}
            pins={pins}
            onPin={pin}
            onOpenItem={(itemId) => open({ kind: 'item', itemId, pastStartedAt: null })}
          />
        );
      case 'item':
        return (
          <ItemPage
            itemId={page.itemId}
            pastStartedAt={page.pastStartedAt}
            onBack={back}
            onDropMap={(monsterId, name) => open({ kind: 'drop-map', monsterId, name })}
            onGatherMap={() => open({ kind: 'gather-map', itemId: page.itemId })}
          />
        );
      case 'drop-map':
        return <DropMap monsterId={page.monsterId} name={page.name} onBack={back} />;
      case 'gather-map':
        return <GatherMap itemId={page.itemId} onBack={back} />;
      case 'pin':
        return <PinSearch pins={pins} onPin={pin} onBack={back} />;
      case 'history':
        return (
          <HistoryPage onBack={back} onOpen={(startedAt) => open({ kind: 'past', startedAt })} />
        );
      case 'past':
        return (
          <PastSessionPage
            startedAt={page.startedAt}
            pins={pins}
            onPin={pin}
            onBack={back}
            onOpenItem={(itemId) => open({ kind: 'item', itemId, pastStartedAt: page.startedAt })}
          />
        );
    }
  }

  const fade = autoHideFade(autoHide);
  return (
    // Whatever the player had open is still there when the window comes back.
    <Activity mode={autoHide.hidden ? 'hidden' : 'visible'}>
      <OverlayWindow
        widget="farming"
        label="Farming window"
        title="Farming"
        placementMemory={placementMemory}
        onClose={onClose}
        card={{
          className: cn('bv-meter-shell', fade.className),
          shellStyle: (edges) => ({ ...meterShellStyle(appearance, edges), ...fade.style }),
          titleBand: followTitleBand,
          compact,
          hoverGroup: autoHide.hoverGroup,
          positionLocked: preferences.positionLocked,
        }}
        subtitle={<SessionClock session={session} />}
        actions={
          <>
            <SessionControls session={session} />
            <HeaderButton label="Pin an item" onClick={() => openFromTitle({ kind: 'pin' })}>
              <Search aria-hidden />
            </HeaderButton>
            <HeaderButton label="Past sessions" onClick={() => openFromTitle({ kind: 'history' })}>
              <History aria-hidden />
            </HeaderButton>
            <HeaderButton
              label="Farming settings"
              onClick={() => showOverlayDialog({ tab: 'settings', category: 'farming' })}
            >
              <Settings aria-hidden />
            </HeaderButton>
          </>
        }
      >
        <div
          // Like the meter, it stays readable however clear its card is.
          {...{ [HOVER_GROUP]: 'meter' }}
          data-dense-type=""
          className={cn('flex min-h-0 flex-1 flex-col p-1', !compact && 'pt-0')}
        >
          <div className={cn('shrink-0 pb-1', compact ? SHOWN_ON_HOVER : 'flex')}>
            <Choice label="Farming view" value={tab} options={TABS} onChange={onTab} />
          </div>
          <div className="bv-plate flex min-h-0 flex-1 flex-col overflow-hidden">
            {tab === 'pets' ? <PetHunting /> : shownPage()}
          </div>
        </div>
      </OverlayWindow>
    </Activity>
  );
}

interface SessionPageProps {
  session: FarmingSession | null;
  /** The session could not be read the last time. */
  failed: boolean;
  compact: boolean;
  pins: readonly number[];
  onPin: (itemId: number) => void;
  onOpenItem: (itemId: number) => void;
}

function emptyText(session: FarmingSession | null) {
  if (session?.clock.state === 'paused') return "Paused. Loot you pick up now doesn't count.";
  if (session) return 'Loot you pick up shows here.';
  return window.bvOverlay.platform === 'darwin'
    ? 'Capture runs on Windows. Search and maps still work here.'
    : 'Press Start, then farm.';
}

export function SessionPage({
  session,
  failed,
  compact,
  pins,
  onPin,
  onOpenItem,
}: SessionPageProps) {
  const { settings } = useOverlayStatus();
  return (
    <TipArea className="flex min-h-0 flex-1 flex-col">
      {failed && (
        <p role="alert" className="px-2 py-1 text-warning text-xs">
          Capture isn't answering. Reopen Farming.
        </p>
      )}
      <Loot
        session={session}
        compact={compact}
        pins={pins}
        onPin={onPin}
        onOpen={onOpenItem}
        empty={settings.damageMeter ? emptyText(session) : TRACKING_OFF}
      />
    </TipArea>
  );
}
