import { type ReactNode, useState } from 'react';
import { Checkbox, CheckboxIndicator } from 'tessel/bindings/checkbox';
import { Field, FieldLabel, type FieldProps } from 'tessel/bindings/field';
import { Input } from 'tessel/bindings/input';
import { usePart } from 'tessel/bindings/part';
import { field } from 'tessel/core/components/field/field';
import type { Values } from 'tessel/core/foundation/kernel/types';

export const title = 'Field and checkbox';

const BOX = 'rounded border border-line bg-surface px-2 py-1 aria-invalid:border-red-400';

function Hint({ children }: { children: ReactNode }) {
  return usePart(field, 'description', {}, { children, className: 'text-muted' }, 'p');
}

function Problem() {
  const children = ({ message }: Values) => message;
  return usePart(field, 'error', {}, { children, className: 'text-red-300' }, 'p');
}

function Row({ label, hint, children, ...props }: FieldProps & { label: string; hint?: string }) {
  return (
    <Field {...props} className="grid justify-items-start gap-1">
      <FieldLabel className="font-semibold">{label}</FieldLabel>
      {children as ReactNode}
      {hint && <Hint>{hint}</Hint>}
      <Problem />
    </Field>
  );
}

function Tick({ start }: { start?: 'indeterminate' }) {
  return (
    <Checkbox required defaultChecked={start} className={`${BOX} size-5 p-0! leading-none`}>
      <CheckboxIndicator className="block transition-[scale] data-ending-style:scale-0 data-starting-style:scale-0">
        {({ indeterminate }) => (indeterminate ? '–' : '✓')}
      </CheckboxIndicator>
    </Checkbox>
  );
}

export default function FieldDemo() {
  const [sent, setSent] = useState('');
  return (
    <form
      className="grid max-w-sm gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        setSent(JSON.stringify([...new FormData(event.currentTarget)]));
      }}
    >
      <Row label="Place" name="place" hint="A control of the kit">
        <Input required className={BOX} />
      </Row>
      <Row label="Mail" name="mail" hint="A control of the page">
        <input type="email" required className={BOX} />
      </Row>
      <Row label="I have read the rules" name="rules">
        <Tick start="indeterminate" />
      </Row>
      <Row label="Disabled" name="none" disabled>
        <Input className={`${BOX} disabled:opacity-50`} defaultValue="Not sent" />
      </Row>
      <div className="flex gap-2">
        <button type="submit" className="rounded bg-accent px-2 py-0.5 text-white">
          Send
        </button>
        <button type="reset" className="rounded bg-raised px-2 py-0.5">
          Reset
        </button>
        <output className="text-muted">{sent}</output>
      </div>
    </form>
  );
}
