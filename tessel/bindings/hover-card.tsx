import {
  type HoverCardTriggerOptions,
  hoverCard,
} from 'tessel/core/components/hover-card/hover-card';
import type { PlacedContentOptions } from 'tessel/core/foundation/popups/popup-slots';
import { Connected } from './connected';
import { createParts, type PartProps } from './create-parts';
import { renderPopup } from './popup';
import { createPopupRoot } from './popup-root';
import { renderElement } from './render-element';

const parts = createParts(hoverCard, { trigger: 'a', content: 'div', arrow: 'div' });

const { Root, useContainer } = createPopupRoot(hoverCard);

export const HoverCard = Root;
export const HoverCardArrow = parts.Arrow;

export type HoverCardTriggerProps = PartProps<'a', HoverCardTriggerOptions> & {
  /** Joins the card with this controller, which may be elsewhere. */
  controller?: object | undefined;
};

export function HoverCardTrigger({ controller, ...props }: HoverCardTriggerProps) {
  const { render, payload: _payload, ...plain } = props;
  return (
    <Connected
      primitive={hoverCard}
      controller={controller}
      fallback={() => renderElement('a', plain, render, { open: false })}
    >
      <parts.Trigger {...props} />
    </Connected>
  );
}

export type HoverCardContentProps = PartProps<'div', PlacedContentOptions>;

export function HoverCardContent(props: HoverCardContentProps) {
  const container = useContainer(props.container);
  return renderPopup(<parts.Content {...props} />, container);
}
