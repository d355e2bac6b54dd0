import type { OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import {
  DIALOG_NAVIGATION_ITEMS,
  type DialogNavigationGroup,
  dialogNavigationId,
} from './dialog-navigation';

interface DialogSidebarProps {
  groups: readonly DialogNavigationGroup[];
  selected: OverlayDialogDestination;
  /** Shows icons alone, as a dialog without room for more always does. */
  collapsed: boolean;
  setupAttention: boolean;
  onSelect: (destination: OverlayDialogDestination) => void;
}

export function DialogSidebar({
  groups,
  selected,
  collapsed,
  setupAttention,
  onSelect,
}: DialogSidebarProps) {
  return (
    <nav
      aria-label="Brevane navigation"
      data-dense-type=""
      data-unfolded={collapsed ? undefined : ''}
      className="relative flex w-13 shrink-0 flex-col gap-2 overflow-y-auto overflow-x-hidden border-white/8 border-r px-1.5 py-2 transition-[width] duration-150 [scrollbar-width:none] motion-reduce:transition-none unfolded:w-46"
    >
      {groups.map(({ label, destinations }) => (
        <section key={label} aria-label={label} className="flex flex-col gap-px">
          <h2 className="sr-only font-semibold text-2xs text-faint uppercase tracking-wider unfolded:not-sr-only unfolded:px-2 unfolded:pb-0.5">
            {label}
          </h2>
          {destinations.map((destination) => (
            <Entry
              key={dialogNavigationId(destination)}
              destination={destination}
              current={dialogNavigationId(destination) === dialogNavigationId(selected)}
              attention={setupAttention && destination.category === 'setup'}
              onSelect={onSelect}
            />
          ))}
        </section>
      ))}
    </nav>
  );
}

interface EntryProps extends Pick<DialogSidebarProps, 'onSelect'> {
  destination: OverlayDialogDestination;
  current: boolean;
  attention: boolean;
}

function Entry({ destination, current, attention, onSelect }: EntryProps) {
  const {
    label,
    description,
    icon: Icon,
  } = DIALOG_NAVIGATION_ITEMS[dialogNavigationId(destination)];
  return (
    <Button
      variant="ghost"
      size="sm"
      title={`${label} · ${description}`}
      aria-label={label}
      aria-current={current ? 'page' : undefined}
      data-navigation-tab={destination.tab}
      data-settings-category={destination.category}
      data-navigation-label={label}
      className={cn(
        'relative h-7 justify-center rounded-md px-0 unfolded:justify-start unfolded:px-2',
        current && 'bg-white/10 text-foreground not-disabled:hover:bg-white/12',
      )}
      onClick={() => onSelect(destination)}
    >
      <Icon aria-hidden className="size-4 shrink-0" />
      <span className="hidden truncate unfolded:inline">{label}</span>
      {attention && (
        <span
          role="img"
          aria-label="Needs attention"
          title="Needs attention"
          data-attention=""
          className="absolute top-1 right-2 size-1.5 shrink-0 rounded-full bg-warning unfolded:static unfolded:ml-auto"
        />
      )}
    </Button>
  );
}
