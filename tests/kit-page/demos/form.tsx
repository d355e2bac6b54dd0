import { type ReactNode, useState } from 'react';
import {
  Accordion,
  AccordionHeader,
  AccordionItem,
  AccordionPanel,
  AccordionTrigger,
} from 'tessel/bindings/accordion';
import { Button } from 'tessel/bindings/button';
import { Checkbox, CheckboxIndicator } from 'tessel/bindings/checkbox';
import { Combobox, ComboboxContent, ComboboxInput } from 'tessel/bindings/combobox';
import {
  Dialog,
  DialogBackdrop,
  DialogClose,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from 'tessel/bindings/dialog';
import { Field, FieldLabel, type FieldProps } from 'tessel/bindings/field';
import { FileInput, FileInputTrigger } from 'tessel/bindings/file-input';
import { Input, InputClear, InputGroup } from 'tessel/bindings/input';
import { usePart } from 'tessel/bindings/part';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from 'tessel/bindings/popover';
import { Select, SelectContent, SelectTrigger } from 'tessel/bindings/select';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
} from 'tessel/bindings/slider';
import { Switch, SwitchThumb } from 'tessel/bindings/switch';
import { Tabs, TabsList, TabsPanel, TabsTab } from 'tessel/bindings/tabs';
import { field } from 'tessel/core/components/field/field';
import type { Values } from 'tessel/core/foundation/kernel/types';

export const title = 'Whole form';

const FRAME = 'rounded border border-line bg-surface aria-invalid:border-red-400';
const BOX = `${FRAME} w-full px-2 py-1`;
const BUTTON = 'rounded bg-raised px-2 py-1 hover:bg-line';
const THUMB =
  'size-4 rounded-full bg-white outline-accent outline-offset-2 has-focus-visible:outline-2';
const LIST =
  'w-(--anchor-width) rounded border border-line bg-raised py-1 text-text outline-none ' +
  '[&_[role=option]]:px-2 [&_[role=option]]:py-1 [&_[role=option]]:outline-none ' +
  '[&_[data-highlighted]]:bg-accent [&_[data-highlighted]]:text-white';

function Problem() {
  const children = ({ message }: Values) => message;
  return usePart(field, 'error', {}, { children, className: 'text-red-300' }, 'p');
}

function Row({ label, children, ...props }: FieldProps & { label: string }) {
  return (
    <Field {...props} className="grid content-start justify-items-start gap-1">
      <FieldLabel>{label}</FieldLabel>
      {children as ReactNode}
      <Problem />
    </Field>
  );
}

function Track({ thumbs = [], ...props }: SliderProps & { thumbs?: string[] }) {
  return (
    <Slider {...props} className="w-full px-2 data-disabled:opacity-50">
      <SliderControl className="grid h-6 items-center">
        <SliderTrack className="h-1 rounded-full bg-line">
          <SliderIndicator className="rounded-full bg-accent" />
          {thumbs.length === 0 && <SliderThumb className={THUMB} />}
          {thumbs.map((name, index) => (
            <SliderThumb key={name} index={index} aria-label={name} className={THUMB} />
          ))}
        </SliderTrack>
      </SliderControl>
    </Slider>
  );
}

function When() {
  return (
    <Tabs defaultValue="once">
      <TabsList aria-label="When" className="mb-1 flex gap-1">
        <TabsTab value="once" className="px-2 py-0.5 data-selected:bg-raised">
          Once
        </TabsTab>
        <TabsTab value="weekly" className="px-2 py-0.5 data-selected:bg-raised">
          Every week
        </TabsTab>
      </TabsList>
      <TabsPanel value="once">
        <Input name="date" aria-label="Date" className={BOX} />
      </TabsPanel>
      <TabsPanel value="weekly">
        <Input name="weekday" aria-label="Weekday" className={BOX} />
      </TabsPanel>
    </Tabs>
  );
}

function Voice() {
  const [on, setOn] = useState(false);
  return (
    <fieldset disabled={!on} className="rounded border border-line p-2">
      <legend className="flex items-center gap-2 px-1">
        <Switch
          aria-label="Voice chat"
          name="voice"
          checked={on}
          onCheckedChange={setOn}
          className="flex h-5 w-9 rounded-full bg-line p-0.5 data-checked:bg-accent"
        >
          <SwitchThumb className="size-4 rounded-full bg-white data-checked:translate-x-4" />
        </Switch>
        Voice chat
      </legend>
      <Row label="Channel" name="channel">
        <Select required items={['Raid', 'Lounge']}>
          <SelectTrigger className={`${BOX} min-h-7 text-left disabled:opacity-50`} />
          <SelectContent className={LIST} />
        </Select>
      </Row>
      <Row label="Volume" name="volume">
        <Track defaultValue={50} />
      </Row>
    </fieldset>
  );
}

/** Stays in the form while it is closed. */
function Reminder() {
  return (
    <Popover>
      <PopoverTrigger className={BUTTON}>Reminder</PopoverTrigger>
      <PopoverContent keepMounted className="grid gap-1 rounded border border-line bg-raised p-2">
        <PopoverTitle>Remind everyone</PopoverTitle>
        <Input name="minutes" aria-label="Minutes before" className={BOX} />
      </PopoverContent>
    </Popover>
  );
}

function StartOver() {
  return (
    <Dialog>
      <DialogTrigger className={BUTTON}>Start over</DialogTrigger>
      <DialogBackdrop className="fixed inset-0 bg-black/50" />
      <DialogContent className="fixed inset-0 m-auto grid h-fit w-64 gap-2 rounded-lg border border-line bg-surface p-4">
        <DialogTitle>Empty the whole form?</DialogTitle>
        <DialogClose className={BUTTON}>Keep it</DialogClose>
        <DialogClose
          className={BUTTON}
          onClick={({ currentTarget }) => currentTarget.form?.reset()}
        >
          Empty it
        </DialogClose>
      </DialogContent>
    </Dialog>
  );
}

function entriesOf(form: HTMLFormElement) {
  return [...new FormData(form)].map(([name, value]) => [
    name,
    value instanceof File ? value.name : value,
  ]);
}

export default function FormDemo() {
  const [sent, setSent] = useState('');
  return (
    <form
      aria-label="Raid"
      className="grid max-w-2xl grid-cols-2 gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        setSent(JSON.stringify(entriesOf(event.currentTarget)));
      }}
    >
      <Row label="Title" name="title">
        <Input required minLength={3} className={BOX} />
      </Row>
      <Row label="Tag" name="tag">
        <InputGroup className={`${BOX} flex gap-1`}>
          #
          <Input className="min-w-0 flex-1 outline-none" />
          <InputClear aria-label="Clear the tag">×</InputClear>
        </InputGroup>
      </Row>
      <Row label="Boss" name="boss">
        <Select required items={['Karnus', 'Mirabel', 'Odrik']}>
          <SelectTrigger className={`${BOX} min-h-7 text-left`} />
          <SelectContent className={LIST} />
        </Select>
      </Row>
      <Row label="Roles" name="roles">
        <Select multiple items={['Tank', 'Healer', 'Damage']}>
          <SelectTrigger className={`${BOX} min-h-7 text-left`} />
          <SelectContent className={LIST} />
        </Select>
      </Row>
      <Row label="Leader" name="leader">
        <Combobox required autoHighlight items={['Ash', 'Brünhild', 'Noël']}>
          <ComboboxInput className={BOX} />
          <ComboboxContent className={LIST} />
        </Combobox>
      </Row>
      <Row label="Levels" name="levels">
        <Track thumbs={['Lowest', 'Highest']} defaultValue={[20, 80]} />
      </Row>
      <Row label="Picture" name="picture">
        <FileInput accept="image/*">
          <FileInputTrigger className={BUTTON}>Choose</FileInputTrigger>
        </FileInput>
      </Row>
      <When />
      <Voice />
      <Accordion className="self-start rounded border border-line">
        <AccordionItem value="more">
          <AccordionHeader>
            <AccordionTrigger className="w-full px-2 py-1 text-left">More</AccordionTrigger>
          </AccordionHeader>
          <AccordionPanel keepMounted className="px-2 pb-2">
            <Input name="note" aria-label="Note" className={BOX} />
          </AccordionPanel>
        </AccordionItem>
      </Accordion>
      <Row label="Everyone has agreed" name="agreed">
        <Checkbox required className={`${FRAME} size-5 leading-none`}>
          <CheckboxIndicator>✓</CheckboxIndicator>
        </Checkbox>
      </Row>
      <div className="flex items-center gap-2">
        <Reminder />
        <StartOver />
        <Button type="submit" className="rounded bg-accent px-2 py-1 text-white">
          Send
        </Button>
      </div>
      <output className="col-span-2 text-muted">{sent}</output>
    </form>
  );
}
