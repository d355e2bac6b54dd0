import type { OverlaySettings } from '@/shared/overlay/overlay';
import { SegmentedControl } from '../ui/segmented-control';

export const MODES = [
  { value: 'off', label: 'Off' },
  { value: 'playing', label: 'In game' },
  { value: 'always', label: 'Always' },
] as const;

type ModeControlProps = {
  value: OverlaySettings['mode'];
  onChange: (mode: OverlaySettings['mode']) => void;
};

export function ModeControl({ value, onChange }: ModeControlProps) {
  return (
    <SegmentedControl label="Show overlay" value={value} options={MODES} onChange={onChange} />
  );
}
