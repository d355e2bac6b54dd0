import { createContext, type ReactNode } from 'react';
import { type TooltipOptions, tooltip } from 'tessel/core/components/tooltip/tooltip';
import type {
  TooltipContentProps as ContentOptions,
  TooltipTriggerProps as TriggerOptions,
} from 'tessel/core/components/tooltip/tooltip-slots';
import { Connected } from './connected';
import { useControllerEntry } from './controller-target';
import { createParts, type PartProps } from './create-parts';
import { type Container, renderPopup, useOwnContainer, usePopupContainer } from './popup';
import { HandleScope, usePrimitive } from './primitive';
import { renderElement } from './render-element';

const parts = createParts(tooltip, { trigger: 'button', content: 'div', arrow: 'div' });

const TooltipContainer = createContext<Container>(undefined);

export type TooltipProps = TooltipOptions & { children?: ReactNode };

export function Tooltip({ children, ...options }: TooltipProps) {
  const handle = usePrimitive(tooltip, options);
  useControllerEntry(options.controller, handle);
  return (
    <HandleScope handle={handle}>
      <TooltipContainer value={options.container}>{children}</TooltipContainer>
    </HandleScope>
  );
}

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
  const container = usePopupContainer(useOwnContainer(props.container, TooltipContainer));
  return renderPopup(<parts.Content {...props} />, container);
}

export const TooltipArrow = parts.Arrow;
