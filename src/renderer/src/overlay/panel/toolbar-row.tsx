import type { ComponentProps, KeyboardEvent, ReactNode } from 'react';
import { movedByKeys } from '../../hud/hud-placement';
import { HOVER_GROUP, REVEAL_TRANSITION } from '../../hud/widget-options';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import type { UpdateNotice } from '../dialog/update-notice';

/** The bar's own element: dragged by whatever of it isn't a control. */
export function ToolbarSurface({ className, ...props }: ComponentProps<'section'>) {
  return (
    <section
      aria-label="Brevane toolbar"
      data-hud-surface=""
      {...{ [HOVER_GROUP]: '' }}
      {...props}
      className={cn(
        'flex w-max cursor-grab flex-col overflow-hidden rounded-lg border border-white/10 text-foreground active:cursor-grabbing',
        className,
      )}
    />
  );
}

interface ToolbarRowProps {
  collapsed: boolean;
  update: UpdateNotice | null;
  onToggle: () => void;
  /** Says whether the key moved the toolbar. */
  onMoveKey: (key: string, large: boolean) => boolean;
  children: ReactNode;
}

export function ToolbarRow({ collapsed, update, onToggle, onMoveKey, children }: ToolbarRowProps) {
  function onKeyDown(event: KeyboardEvent) {
    // The controls have keys of their own.
    if (event.target !== event.currentTarget) return;
    if (onMoveKey(event.key, event.shiftKey)) event.preventDefault();
  }
  return (
    <div
      role="toolbar"
      aria-label={movedByKeys('Brevane toolbar')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its own keys move the toolbar
      tabIndex={0}
      className="bv-toolbar-row flex h-6 shrink-0 items-center focus-visible:-outline-offset-2"
      onKeyDown={onKeyDown}
    >
      <LogoButton collapsed={collapsed} update={update} onToggle={onToggle} />
      <div
        data-toolbar-fold=""
        inert={collapsed}
        className={cn(
          'overflow-hidden [interpolate-size:allow-keywords]',
          REVEAL_TRANSITION,
          collapsed ? 'w-0 opacity-0' : 'w-auto',
        )}
      >
        <div className="flex w-max items-center gap-0.5 pr-1">{children}</div>
      </div>
    </div>
  );
}

function logoTexts(collapsed: boolean, update: UpdateNotice | null) {
  if (!collapsed) return { label: 'Collapse toolbar', tip: 'Collapse toolbar' };
  if (!update) return { label: 'Expand toolbar', tip: 'Expand toolbar' };
  return {
    label: `Expand toolbar. Update ${update.version} is ready`,
    tip: `Update ready · expand the toolbar to restart. ${update.title}`,
  };
}

function LogoButton({
  collapsed,
  update,
  onToggle,
}: Pick<ToolbarRowProps, 'collapsed' | 'update' | 'onToggle'>) {
  const { label, tip } = logoTexts(collapsed, update);
  return (
    <Tip content={tip}>
      <button
        type="button"
        aria-label={label}
        aria-expanded={!collapsed}
        data-drag-tap=""
        className="relative grid size-6 shrink-0 place-items-center drop-shadow-[0_0_1px_rgb(0_0_0/0.9)] focus-visible:-outline-offset-2"
        onClick={onToggle}
      >
        <span aria-hidden className="bv-logo-mark size-3.5" />
        {collapsed && update && (
          <span
            data-update-dot=""
            className="absolute top-0.5 right-0.5 size-1.5 rounded-full bg-primary"
          />
        )}
      </button>
    </Tip>
  );
}
