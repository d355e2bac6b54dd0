import { createContext, type ReactNode } from 'react';
import { createParts, type PartProps } from 'tessel/bindings/create-parts';
import {
  type Container,
  renderPopup,
  useOwnContainer,
  usePopupContainer,
} from 'tessel/bindings/popup';
import { HandleScope, usePrimitive } from 'tessel/bindings/primitive';
import { definePrimitive } from 'tessel/core/foundation/kernel/primitive';
import type { ChangeDetails, Values } from 'tessel/core/foundation/kernel/types';
import {
  createPopup,
  type PopupApi,
  type PopupPreset,
  popupState,
} from 'tessel/core/foundation/popups/popup';
import { popupContentAttrs } from 'tessel/core/foundation/popups/popup-attributes';
import {
  popupArrow,
  popupClose,
  popupContent,
  popupDescription,
  popupTitle,
  popupTrigger,
} from 'tessel/core/foundation/popups/popup-slots';
import {
  dialogPreset,
  hoverCardPreset,
  popoverPreset,
} from 'tessel/core/foundation/popups/presets';

interface PopupOptions {
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?(open: boolean, details: ChangeDetails): void;
  onOpenChangeComplete?(open: boolean): void;
  onPayloadChange?(payload: unknown, details: ChangeDetails): void;
  modal?: boolean | 'pointer' | 'trap-focus';
  dismissible?: boolean;
  onDismissAttempt?(attempt: { reason: string; event?: Event }): void;
  openOnHover?: boolean;
  delay?: number;
  closeDelay?: number;
  presentation?: string;
  container?: Container;
  controller?: object;
}

interface TriggerProps {
  payload?: unknown;
  disabled?: boolean;
  focusableWhenDisabled?: boolean;
}

interface ContentProps {
  side?: string;
  align?: string;
  sideOffset?: number;
  anchor?: unknown;
  initialFocus?: unknown;
  finalFocus?: unknown;
  keepMounted?: boolean;
  inline?: boolean;
  container?: Container;
}

interface Slots {
  trigger: TriggerProps;
  content: ContentProps;
  title: object;
  description: object;
  close: object;
  arrow: object;
  backdrop: object;
}

/** The smallest component that shows everything a preset does. */
function definePopup(name: string, preset: PopupPreset) {
  const primitive = definePrimitive<Values, PopupApi, PopupOptions, Slots>({
    name,
    options: {
      open: 'boolean',
      defaultOpen: 'boolean',
      onOpenChange: 'callback',
      onOpenChangeComplete: 'callback',
      onPayloadChange: 'callback',
      modal: 'value',
      dismissible: 'boolean',
      onDismissAttempt: 'callback',
      openOnHover: 'boolean',
      delay: 'number',
      closeDelay: 'number',
      presentation: 'string',
      container: 'value',
      controller: 'value',
    },
    state: popupState,
    sync: ({ open }) => (open === undefined ? {} : { open }),
    slots(slot) {
      const content = popupContent(slot);
      return {
        trigger: popupTrigger(slot),
        content: { ...content, props: { ...content.props, inline: 'boolean' } },
        title: popupTitle(slot),
        description: popupDescription(slot),
        close: popupClose(slot),
        arrow: popupArrow(slot),
        backdrop: slot({
          present: ({ mounted }) => mounted,
          attrs: (state, { id }) => ({ ...popupContentAttrs(state, id), id: undefined }),
          bind: (el, { api }) => api.internal.popup.backdrop(el),
        }),
      };
    },
    api: (context) => createPopup(context, { preset }),
  });
  const parts = createParts(primitive, {
    trigger: 'button',
    content: 'div',
    title: 'h2',
    description: 'p',
    close: 'button',
    arrow: 'div',
    backdrop: 'div',
  });
  const RootContainer = createContext<Container>(undefined);

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Root({ children, ...options }: PopupOptions & { children?: ReactNode }) {
    return (
      <HandleScope handle={usePrimitive(primitive, options)}>
        <RootContainer value={options.container}>{children}</RootContainer>
      </HandleScope>
    );
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Content(props: PartProps<'div', ContentProps>) {
    const container = usePopupContainer(useOwnContainer(props.container, RootContainer));
    const element = <parts.Content {...props} />;
    return props.inline ? element : renderPopup(element, container);
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when this module loads
  function Backdrop(props: PartProps<'div'>) {
    return renderPopup(<parts.Backdrop {...props} />, usePopupContainer());
  }

  return { ...parts, Root, Content, Backdrop };
}

export const Popover = definePopup('test-popover', popoverPreset);
export const Dialog = definePopup('test-dialog', dialogPreset);
export const HoverCard = definePopup('test-hover-card', hoverCardPreset);
