import { type ReactNode, useState } from 'react';
import { Switch, type SwitchProps, SwitchThumb } from 'tessel/bindings/switch';

export const title = 'Switch';

function Toggle(props: SwitchProps) {
  return (
    <Switch
      {...props}
      className="inline-flex h-4 w-7 items-center rounded-full bg-line p-0.5 transition-colors data-checked:bg-accent data-disabled:opacity-50"
    >
      <SwitchThumb className="size-3 rounded-full bg-white transition-transform data-checked:translate-x-3" />
    </Switch>
  );
}

function Row({ label, children }: { label: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label className="flex items-center gap-2 py-1">
      {children}
      {label}
    </label>
  );
}

export default function SwitchDemo() {
  const [on, setOn] = useState(false);
  const [locked, setLocked] = useState(true);
  const [sent, setSent] = useState('');
  return (
    <div className="grid max-w-sm gap-4">
      <section>
        <Row label="Keeps its own state">
          <Toggle defaultChecked />
        </Row>
        <Row label={on ? 'Controlled: on' : 'Controlled: off'}>
          <Toggle checked={on} onCheckedChange={setOn} />
        </Row>
        <Row label="Refuses every change">
          <Toggle onCheckedChange={(_checked, details) => details.cancel()} />
        </Row>
        <Row label="Read only">
          <Toggle defaultChecked readOnly />
        </Row>
        <Row label="Disabled">
          <Toggle disabled />
        </Row>
        <Row label="Rendered as a span">
          <Toggle render={<span />} />
        </Row>
      </section>
      <form
        className="rounded border border-line bg-surface p-3"
        onSubmit={(event) => {
          event.preventDefault();
          setSent(JSON.stringify([...new FormData(event.currentTarget)]));
        }}
      >
        <Row label="Lock the fieldset">
          <Toggle checked={locked} onCheckedChange={setLocked} />
        </Row>
        <fieldset disabled={locked}>
          <Row label="Sent as alerts=on">
            <Toggle name="alerts" defaultChecked />
          </Row>
        </fieldset>
        <div className="mt-2 flex items-center gap-2">
          <button type="submit" className="rounded bg-accent px-2 py-0.5 text-white">
            Send
          </button>
          <button type="reset" className="rounded bg-raised px-2 py-0.5">
            Reset
          </button>
          <output className="text-muted">{sent}</output>
        </div>
      </form>
    </div>
  );
}
