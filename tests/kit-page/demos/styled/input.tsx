import { Check, Copy, Search, X } from 'lucide-react';
import { useState } from 'react';
import { DataTableSearchField } from '@/renderer/src/ui/data-table-workspace';
import { Input } from '@/renderer/src/ui/raised/input';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
} from '@/renderer/src/ui/raised/input-group';
import { Sample } from '../../sample';

export const title = 'Input and search';

const LONG = 'Thunderfury, Blessed Blade of the Windseeker, for the third time this month';

function SearchField({ appearance }: { appearance?: 'default' | 'operational' }) {
  const [search, setSearch] = useState('');
  return (
    <div className="grid w-64 gap-1">
      <DataTableSearchField
        value={search}
        onValueChange={setSearch}
        appearance={appearance}
        placeholder="Search members"
      />
      <p className="text-muted text-xs">
        Filtered by “{search}”{' '}
        <button type="button" className="underline" onClick={() => setSearch('healer')}>
          Set “healer”
        </button>
      </p>
    </div>
  );
}

export default function InputDemo() {
  return (
    <>
      <Sample label="Input">
        <Input aria-label="Empty" placeholder="Character name" className="w-48" />
        <Input aria-label="Number" defaultValue={0} className="w-20" />
        <Input aria-label="Long" defaultValue={LONG} className="w-48" />
        <Input aria-label="Invalid" aria-invalid defaultValue="Name?" className="w-48" />
        <Input aria-label="Read only" readOnly value="Read only" className="w-48" />
        <Input aria-label="Disabled" disabled placeholder="Disabled" className="w-48" />
        <Input aria-label="File" type="file" className="w-64" />
      </Sample>
      <Sample label="Group">
        <InputGroup className="w-56">
          <InputGroupAddon>
            <Search aria-hidden />
          </InputGroupAddon>
          <InputGroupInput aria-label="Find" placeholder="Find a player" />
          <InputGroupAddon align="inline-end">
            <kbd className="border px-1 text-xs">Ctrl K</kbd>
          </InputGroupAddon>
        </InputGroup>
        <InputGroup className="w-56">
          <InputGroupInput aria-label="Amount" defaultValue={1250} />
          <InputGroupAddon align="inline-end">
            gold
            <InputGroupButton size="icon-xs" aria-label="Clear">
              <X />
            </InputGroupButton>
          </InputGroupAddon>
        </InputGroup>
        <InputGroup className="w-64">
          <InputGroupInput aria-label="Link" readOnly value="brevane.gg/raid/8f2a" />
          <InputGroupAddon align="inline-end">
            <InputGroupButton>
              <Copy />
              Copy
            </InputGroupButton>
          </InputGroupAddon>
        </InputGroup>
      </Sample>
      <Sample label="Group states">
        <InputGroup className="w-56">
          <InputGroupAddon>Lv</InputGroupAddon>
          <InputGroupInput aria-label="Invalid level" aria-invalid defaultValue="900" />
        </InputGroup>
        <InputGroup className="w-56" data-disabled="true" aria-disabled>
          <InputGroupAddon>Lv</InputGroupAddon>
          <InputGroupInput aria-label="Disabled level" disabled defaultValue="80" />
          <InputGroupAddon align="inline-end">
            <InputGroupButton size="icon-xs" aria-label="Accept" disabled>
              <Check />
            </InputGroupButton>
          </InputGroupAddon>
        </InputGroup>
        <InputGroup className="w-56">
          <InputGroupAddon align="block-start">Note</InputGroupAddon>
          <InputGroupInput aria-label="Note" placeholder="What happened?" />
        </InputGroup>
        <InputGroup className="w-56">
          <InputGroupInput aria-label="Message" placeholder="Say something" />
          <InputGroupAddon align="block-end">
            <span className="text-xs">0 / 200</span>
            <InputGroupButton variant="default" className="ms-auto">
              Send
            </InputGroupButton>
          </InputGroupAddon>
        </InputGroup>
      </Sample>
      <Sample label="Search field">
        <SearchField />
        <SearchField appearance="operational" />
      </Sample>
    </>
  );
}
