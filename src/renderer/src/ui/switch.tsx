import {
  Switch as KitSwitch,
  type SwitchProps as KitSwitchProps,
  SwitchThumb,
} from 'tessel/bindings/switch';

type SwitchProps = {
  /** The row around the switch carries the visible text. */
  label: string;
  checked: boolean;
  onChange?: KitSwitchProps['onCheckedChange'];
  describedBy?: string;
  disabled?: boolean;
};

export function Switch({ label, checked, onChange, describedBy, disabled = false }: SwitchProps) {
  return (
    <KitSwitch
      type="button"
      aria-label={label}
      aria-describedby={describedBy}
      checked={checked}
      disabled={disabled}
      onCheckedChange={onChange}
      className="relative h-5 w-9 shrink-0 rounded-full bg-active transition-colors disabled:cursor-not-allowed disabled:opacity-40 data-checked:bg-primary"
    >
      <SwitchThumb className="absolute top-0.5 left-0.5 size-4 rounded-full bg-white transition-transform duration-200 data-checked:translate-x-4" />
    </KitSwitch>
  );
}
