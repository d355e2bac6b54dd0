import { type ComponentType, type ReactNode, useContext } from 'react';
import type { ListOptions } from 'tessel/core/foundation/lists/list-state';
import {
  hasChild,
  learnLabels,
  PlacementContext,
  usePlaceContent,
  usePlacedContent,
} from './children';
import { FieldContext } from './field-context';
import { FormInputs } from './form-inputs';
import { type ListItemEntry, ListItems, type ListParts } from './list-items';
import type { Container } from './popup';
import { createPopupRoot } from './popup-root';
import { type AnyPrimitive, readIn, useHandle } from './primitive';

interface ListComponents extends ListParts {
  /** An item's mark, which isn't read as a part of its label. */
  ItemIndicator: ComponentType<never>;
}

/**
 * The root of a control with a list in a popup, and its list from data. `Content` is what it renders
 * when its author places none.
 */
export function createListRoot<Options extends ListOptions>(
  primitive: AnyPrimitive,
  parts: ListComponents,
  Content: ComponentType,
) {
  const { Root: PopupRoot, useContainer } = createPopupRoot<Options>(primitive);
  const decorations = new Set<unknown>([parts.ItemIndicator]);

  function Inside({ hasItems, children }: { hasItems: boolean; children: ReactNode }) {
    const handle = useHandle(primitive);
    readIn(handle, () => learnLabels(handle.api.internal, children, decorations));
    const needsContent = hasItems && !hasChild(children, Content);
    const [placed, place] = usePlacedContent(needsContent);
    return (
      <>
        <PlacementContext value={place}>{children}</PlacementContext>
        {needsContent && !placed && (
          <PlacementContext value={null}>
            <Content />
          </PlacementContext>
        )}
        <FormInputs handle={handle} />
      </>
    );
  }

  function Root({ children, ...options }: Options & { children?: ReactNode }) {
    const field = useContext(FieldContext);
    const joined = {
      ...(options as unknown as Options),
      name: options.name ?? field?.name,
      disabled: options.disabled || field?.disabled,
    };
    return (
      <PopupRoot {...joined}>
        <Inside hasItems={!!options.items}>{children}</Inside>
      </PopupRoot>
    );
  }

  function Items({ items }: { items: readonly ListItemEntry[] }) {
    const handle = useHandle(primitive);
    const { keyOf } = handle.api.internal;
    return <ListItems items={items} parts={parts} keyOf={keyOf} handle={handle} />;
  }

  return {
    Root,
    Items,
    /** For the content part: lets the root know of it, and answers where it is rendered. */
    useContent(own: Container) {
      usePlaceContent();
      return useContainer(own);
    },
  };
}
