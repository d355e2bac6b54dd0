import type { ComponentProps } from 'react';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '@/renderer/src/ui/raised/combobox';
import { Sample } from '../../sample';

export const title = 'Combobox';

const PLAYERS = [
  'Aldrin',
  'Brakka',
  'Caelwyn',
  'Dorn',
  'Eirlys the Unreasonably Long-named of Thunder Bluff',
  'Fenrik',
  'Grizelda',
  'Hakon',
  'Isolde',
  'Jorund',
  'Kestrel',
  'Lumina',
];

function Winner({
  input,
  ...props
}: ComponentProps<typeof Combobox> & { input?: ComponentProps<typeof ComboboxInput> }) {
  return (
    <Combobox autoHighlight {...props}>
      <ComboboxInput
        aria-label="Winner"
        placeholder="Pick a winner"
        triggerLabel="Show players"
        className="w-56"
        {...input}
      />
      <ComboboxContent>
        <ComboboxEmpty>No such player</ComboboxEmpty>
        <ComboboxList>
          {PLAYERS.map((name) => (
            <ComboboxItem key={name} value={name} disabled={name === 'Dorn'}>
              {name}
            </ComboboxItem>
          ))}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}

export default function ComboboxDemo() {
  return (
    <>
      <Sample label="Picker">
        <Winner />
        <Winner defaultValue="Caelwyn" input={{ showClear: true }} />
        <Winner input={{ showTrigger: false }} />
      </Sample>
      <Sample label="States">
        <Winner input={{ disabled: true }} />
        <Winner defaultValue="Fenrik" input={{ 'aria-invalid': true }} />
      </Sample>
    </>
  );
}
