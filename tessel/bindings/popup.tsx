import {
  cloneElement,
  createContext,
  type ReactElement,
  type ReactNode,
  type Ref,
  useContext,
  useInsertionEffect,
  useLayoutEffect,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import type { Values } from 'tessel/core/foundation/kernel/types';
import { portalTarget } from 'tessel/core/foundation/platform/platform';
import { presentIn, slotIn } from './part';
import { followTree, type PopupTree } from './popup-tree';
import type { PrimitiveHandle } from './primitive';
import { mergeProps, mergeRefs, renderElement } from './render-element';

export type Container = Element | null | undefined;

type PopupElement = ReactElement<{ ref?: Ref<HTMLElement> | undefined }>;

/** The container of the popup around. */
export const InheritedContainer = createContext<Container>(undefined);

/** The given container, else that of the popup around. */
export function usePopupContainer(own?: Container) {
  const inherited = useContext(InheritedContainer);
  return own ?? inherited;
}

/** Its effects run before the content is placed, as it is rendered before it. */
function TreeEffect({ tree, target }: { tree: PopupTree; target: Container }) {
  useInsertionEffect(() => tree.placing(target), [tree, target]);
  useLayoutEffect(() => {
    tree.shown();
    return tree.hidden;
  }, [tree]);
  return null;
}

interface PopupProps {
  /** The rendered part. */
  element: PopupElement;
  container: Container;
}

/** Renders a popup's content into its container, or in place where the top layer shows it. */
export function Popup({ element, container }: PopupProps) {
  const target = portalTarget(container);
  const [tree] = useState(followTree);
  useInsertionEffect(() => tree.placed(target), [tree, target]);

  const tracked = cloneElement(element, {
    ref: mergeRefs(element.props.ref, tree.track as (el: HTMLElement | null) => void),
  });
  const content = container ? (
    <InheritedContainer value={container}>{tracked}</InheritedContainer>
  ) : (
    tracked
  );
  return (
    <>
      <TreeEffect tree={tree} target={target} />
      {target ? createPortal(content, target) : content}
    </>
  );
}

export function renderPopup(element: PopupElement, container: Container) {
  return <Popup element={element} container={container} />;
}

/** How a content part renders itself, with the viewport around it that a sheet slides in. */
export function sheetViewport(handle: PrimitiveHandle, render?: unknown) {
  return (props: Values, state: Values): ReactNode => {
    const content = renderElement('div', props, render, state);
    if (!presentIn(handle, 'viewport')) return content;
    return <div {...slotIn(handle, 'viewport', {})}>{content}</div>;
  };
}

type SheetHeader = readonly [
  header: HTMLElement | null,
  setHeader: (header: HTMLElement | null) => void,
];

export const SheetHeaderContext = createContext<SheetHeader>([null, () => {}]);

/** The element at the top of a sheet that an input moves into. */
export function sheetHeader(handle: PrimitiveHandle, setHeader: SheetHeader[1]) {
  if (!presentIn(handle, 'header')) return null;
  return <div {...mergeProps(slotIn(handle, 'header', {}), { ref: setHeader })} />;
}

export function inSheetHeader(element: ReactNode, header: HTMLElement | null) {
  return header ? createPortal(element, header) : element;
}
