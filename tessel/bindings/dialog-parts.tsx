import { createContext, useContext } from 'react';
import type { AlertDialogOptions, DialogState } from 'tessel/core/components/dialog/dialog';
import type { DialogApi } from 'tessel/core/components/dialog/dialog-api';
import type { DialogContentOptions, DialogSlots } from 'tessel/core/components/dialog/dialog-slots';
import type { Primitive, Values } from 'tessel/core/foundation/kernel/types';
import { createParts, type PartProps } from './create-parts';
import { renderPopup, sheetViewport } from './popup';
import { createPopupRoot } from './popup-root';
import { PopupTrigger, type PopupTriggerProps } from './popup-trigger';
import { useHandle, useNearest } from './primitive';

export type DialogContentProps = PartProps<'div', DialogContentOptions>;

export type DialogShortcutProps = PartProps<'span', { shortcut?: string | undefined }>;

/** The components of one kind of dialog. `name` is how its messages call it. */
export function createDialogParts<Options extends AlertDialogOptions>(
  primitive: Primitive<DialogState, DialogApi, Options, DialogSlots>,
  name: string,
) {
  const parts = createParts(primitive, {
    trigger: 'button',
    backdrop: 'div',
    content: 'div',
    title: 'h2',
    description: 'p',
    close: 'button',
    shortcut: 'span',
  });
  const hasSheet = 'viewport' in primitive.slots;
  const { Root, useContainer } = createPopupRoot<Options>(primitive);
  /** The shortcut of the trigger around, empty when it has none; null outside of any. */
  const TriggerShortcut = createContext<string | null>(null);

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Trigger(props: PopupTriggerProps) {
    return (
      <TriggerShortcut value={props.shortcut ?? ''}>
        <PopupTrigger {...props} primitive={primitive} trigger={parts.Trigger} />
      </TriggerShortcut>
    );
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Backdrop(props: PartProps<'div'>) {
    return renderPopup(<parts.Backdrop {...props} />, useContainer());
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Content({ render, ...props }: DialogContentProps) {
    const handle = useHandle(primitive);
    const container = useContainer(props.container);
    const shown = hasSheet ? sheetViewport(handle, render) : render;
    const element = <parts.Content {...props} render={shown} />;
    return props.inline ? element : renderPopup(element, container);
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Shortcut({ shortcut, children, ...props }: DialogShortcutProps) {
    const ofTrigger = useContext(TriggerShortcut);
    const handle = useNearest(primitive);
    if (!handle) {
      if (ofTrigger !== null) return null;
      throw new Error(`${name} parts must be used inside <${name}>.`);
    }
    return (
      <parts.Shortcut {...props} shortcut={shortcut ?? (ofTrigger || undefined)}>
        {children ?? (({ text }: Values) => text)}
      </parts.Shortcut>
    );
  }

  const { Title, Description, Close } = parts;
  const set = { Root, Trigger, Backdrop, Content, Title, Description, Close, Shortcut };
  for (const [part, component] of Object.entries(set)) {
    Object.assign(component, { displayName: part === 'Root' ? name : name + part });
  }
  return set;
}
