import { Group, Help, Row, SwitchRow, TextLink } from '../ui/dense-controls';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { NumberInput } from '../ui/number-input';
import {
  type BoardFrame,
  MAX_FRAME_PIXELS,
  MIN_FRAME_SIZE,
  useBoardFrame,
  useGameDisplay,
  useGuideOverlaySettings,
} from './guide-overlay-settings';

const STEP_BUTTON =
  'grid size-6 shrink-0 place-items-center rounded-[3px] bg-control text-muted text-sm transition-colors hover:bg-control-hover hover:text-foreground';

interface FrameFieldProps {
  name: string;
  title: string;
  value: number;
  min: number;
  onChange: (value: number) => void;
}

/** One side of the board's frame, in pixels. */
export function FrameField({ name, title, value, min, onChange }: FrameFieldProps) {
  return (
    <Row name={name} title={title}>
      <span className="flex items-center gap-px">
        <button
          type="button"
          aria-label={`${name} minus one`}
          className={STEP_BUTTON}
          onClick={() => onChange(Math.max(min, value - 1))}
        >
          −
        </button>
        <NumberInput
          aria-label={name}
          min={min}
          max={MAX_FRAME_PIXELS}
          value={value}
          className="h-6 w-16 rounded-[3px] border border-input bg-control text-center text-xs tabular-nums [appearance:textfield] [&::-webkit-inner-spin-button]:appearance-none"
          onChange={(typed) => {
            // Anything else is a number that is still being typed.
            if (typed !== undefined && typed >= min && typed <= MAX_FRAME_PIXELS) onChange(typed);
          }}
        />
        <button
          type="button"
          aria-label={`${name} plus one`}
          className={STEP_BUTTON}
          onClick={() => onChange(Math.min(MAX_FRAME_PIXELS, value + 1))}
        >
          +
        </button>
      </span>
    </Row>
  );
}

const FIELDS = [
  { field: 'x', name: 'Left', title: 'Pixels from the left edge of the screen', min: 0 },
  { field: 'y', name: 'Top', title: 'Pixels from the top edge of the screen', min: 0 },
  {
    field: 'size',
    name: 'Size',
    title: 'Width and height of the board, in pixels',
    min: MIN_FRAME_SIZE,
  },
] as const satisfies { field: keyof BoardFrame; name: string; title: string; min: number }[];

/** Whether and where the path is drawn over the game's own board. */
export function PathOverGame({ accountId }: { accountId: string }) {
  const { settings, change } = useGuideOverlaySettings(accountId);
  const { frame, aligned, save, reset } = useBoardFrame(useGameDisplay());
  useMountEffect(() => () => change({ aligning: false }));

  return (
    <>
      <Group title="Path over the game">
        <SwitchRow
          name="Show on the Daevanion board"
          title="Draws the next nodes over the game's own board"
          help="Open the Daevanion board in game, then turn this on. Gold rings are the nodes to take next, numbered in order. Clicks pass through to the game. The route button on the toolbar switches it too."
          checked={settings.shown}
          onChange={(shown) => change({ shown })}
        />
        <SwitchRow
          name="Later nodes"
          title="Pale rings on nodes the guide takes after the numbered ones"
          checked={settings.showRemaining}
          onChange={(showRemaining) => change({ showRemaining })}
        />
      </Group>
      <Group title="Alignment">
        <SwitchRow
          name="Show the alignment frame"
          title="Draws the frame and every node cell while you line it up"
          checked={settings.aligning}
          onChange={(aligning) => change(aligning ? { aligning, shown: true } : { aligning })}
        />
        <Help>
          {aligned
            ? 'Saved for this screen size.'
            : 'Using the standard position for this screen size. Adjust it if the rings sit off the nodes.'}{' '}
          Move the dashed frame until it wraps the board's outer nodes.
        </Help>
        {FIELDS.map(({ field, ...row }) => (
          <FrameField
            key={field}
            {...row}
            value={frame[field]}
            onChange={(value) => save({ ...frame, [field]: value })}
          />
        ))}
        {aligned && <TextLink onClick={reset}>Reset to the standard position</TextLink>}
      </Group>
    </>
  );
}
