import { Save, Trash2 } from 'lucide-react';
import {
  Tooltip,
  TooltipArrow,
  TooltipContent,
  type TooltipProps,
  TooltipTrigger,
} from 'tessel/bindings/tooltip';

export const title = 'Tooltip';

function Hint({ tip, children, ...options }: TooltipProps & { tip: string }) {
  return (
    <Tooltip {...options}>
      <TooltipTrigger className="rounded bg-raised px-2 py-1 hover:bg-line">
        {children}
      </TooltipTrigger>
      <TooltipContent
        sideOffset={8}
        className="rounded bg-text px-2 py-1 text-ground text-xs transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0 data-instant:duration-0"
      >
        {tip}
        <TooltipArrow className="size-2 rotate-45 bg-text data-[side=bottom]:-top-1 data-[side=top]:-bottom-1" />
      </TooltipContent>
    </Tooltip>
  );
}

export default function TooltipDemo() {
  return (
    <div className="grid gap-4 pt-10">
      <div className="flex gap-2">
        <Hint tip="Names its button: this one has only an icon">
          <Save className="size-4" aria-hidden />
        </Hint>
        <Hint tip="Opens at once after its neighbour">
          <Trash2 className="size-4" aria-hidden />
        </Hint>
        <Hint tip="Describes its button">With a name</Hint>
        <Hint tip="Opens and closes by press" toggleable>
          Toggling
        </Hint>
        <Hint tip="Never seen" disabled>
          Disabled
        </Hint>
      </div>
    </div>
  );
}
