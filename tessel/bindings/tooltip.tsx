import type { ComponentProps } from 'react';
import { tooltip } from 'tessel/core/components/tooltip/tooltip';
import type {
  TooltipContentProps as ContentOptions,
  TooltipTriggerProps as TriggerOptions,
} from 'tessel/core/components/tooltip/tooltip-slots';
import { Connected } from './connected';
import { createParts, type PartProps } from './create-parts';
import { renderPopup } from './popup';
import { createPopupRoot } from './popup-root';
import { renderElement } from './render-element';

const parts = createParts(tooltip, { trigger: 'button', content: 'div', arrow: 'div' });

const { Root, useContainer } = createPopupRoot(tooltip);

export const Tooltip = Root;

export type TooltipProps = ComponentProps<typeof Tooltip>;

export type TooltipTriggerProps = PartProps<'button', TriggerOptions> & {
  /** Joins the tooltip with this controller, which may be elsewhere. */
  controller?: object | undefined;
};

export function TooltipTrigger({ controller, ...props }: TooltipTriggerProps) {
  const { render, payload: _payload, ...plain } = props;
  const state = { open: false };
  return (
    <Connected
      primitive={tooltip}
      controller={controller}
      fallback={() => renderElement('button', { type: 'button', ...plain }, render, state)}
    >
      <parts.Trigger {...props} />
    </Connected>
  );
}

export type TooltipContentProps = PartProps<'div', ContentOptions>;

export function TooltipContent(props: TooltipContentProps) {
  const container = useContainer(props.container);
  return renderPopup(<parts.Content {...props} />, container);
}

export const TooltipArrow = parts.Arrow;
