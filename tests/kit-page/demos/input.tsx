import { useState } from 'react';
import { Input, InputClear, InputGroup, type InputProps } from 'tessel/bindings/input';

export const title = 'Input';

const BOX = 'rounded border border-line bg-surface px-2 py-1';

function Line(props: InputProps) {
  return <Input {...props} className={`${BOX} w-full data-filled:border-accent`} />;
}

export default function InputDemo() {
  const [name, setName] = useState('');
  return (
    <form className="grid max-w-sm gap-3">
      <Line aria-label="Any text" placeholder="Keeps its own text" defaultValue="Start" />
      <Line
        aria-label="Upper case"
        placeholder="Kept in upper case by the page"
        value={name}
        onValueChange={(value) => setName(value.toUpperCase())}
      />
      <Line
        aria-label="No digits"
        placeholder="Refuses digits"
        onValueChange={(value, details) => {
          if (/\d/.test(value)) details.cancel();
        }}
      />
      <InputGroup className={`${BOX} flex cursor-text gap-2 focus-within:border-accent`}>
        <span className="text-muted">Search</span>
        <Input aria-label="Search" className="min-w-0 flex-1 outline-none" />
        <InputClear aria-label="Clear" className="cursor-pointer">
          ×
        </InputClear>
      </InputGroup>
      <button type="reset" className="justify-self-start rounded bg-raised px-2 py-0.5">
        Reset
      </button>
    </form>
  );
}
