import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { createPopoverController } from 'tessel/core/components/popover/popover';
import { Button } from '@/renderer/src/ui/raised/button';
import { Input } from '@/renderer/src/ui/raised/input';
import {
  Popover,
  PopoverContent,
  PopoverTitle,
  PopoverTrigger,
} from '@/renderer/src/ui/raised/popover';
import { Skeleton } from '@/renderer/src/ui/raised/skeleton';
import { Sample } from '../../sample';

export const title = 'Popover and skeleton';

function Name({ backdrop }: { backdrop?: boolean }) {
  return (
    <PopoverContent backdrop={backdrop} align="start">
      <PopoverTitle>Name this fight</PopoverTitle>
      <Input aria-label="Name" placeholder="Second pull" />
      <Button size="sm">Save</Button>
    </PopoverContent>
  );
}

export default function PopoverDemo() {
  const [controller] = useState(createPopoverController);
  return (
    <>
      <Sample label="Popover">
        <Popover>
          <PopoverTrigger render={<Button variant="outline" />}>
            Rename
            <ChevronDown data-icon="inline-end" />
          </PopoverTrigger>
          <Name />
        </Popover>
        <Popover>
          <PopoverTrigger render={<Button variant="secondary" />}>With a backdrop</PopoverTrigger>
          <Name backdrop />
        </Popover>
        <Popover>
          <PopoverTrigger render={<Button variant="ghost" />}>Text alone</PopoverTrigger>
          <PopoverContent>
            <PopoverTitle>Why Mireya won</PopoverTitle>
            <p className="text-muted">
              Highest priority among those who asked for it, and no item in the last two weeks.
            </p>
          </PopoverContent>
        </Popover>
        <Popover dismissible={false}>
          <PopoverTrigger render={<Button variant="ghost" />}>
            Only its trigger closes it
          </PopoverTrigger>
          <Name />
        </Popover>
        <Popover>
          <PopoverTrigger disabled render={<Button variant="outline" />}>
            Disabled
          </PopoverTrigger>
        </Popover>
      </Sample>
      <Sample label="Triggers elsewhere">
        <PopoverTrigger controller={controller} render={<Button variant="outline" />}>
          Left
        </PopoverTrigger>
        <PopoverTrigger controller={controller} render={<Button variant="outline" />}>
          Right
        </PopoverTrigger>
        <Popover controller={controller}>
          <Name />
        </Popover>
      </Sample>
      <Sample label="Skeleton">
        <Skeleton className="size-10" />
        <Skeleton className="h-4 w-40" />
      </Sample>
    </>
  );
}
