import { ArrowRight, Plus, Settings } from 'lucide-react';
import { useState } from 'react';
import { Button, type ButtonProps } from '@/renderer/src/ui/raised/button';
import { Sample } from '../../sample';

export const title = 'Button';

const VARIANTS = [
  'default',
  'discord',
  'outline',
  'secondary',
  'ghost',
  'destructive',
  'success',
  'warning',
  'info',
  'modern',
  'link',
] as const;

const SIZES = ['xs', 'sm', 'default', 'lg'] as const;
const SQUARES = ['icon-xs', 'icon-sm', 'icon', 'icon-lg'] as const;

function All(props: ButtonProps) {
  return VARIANTS.map((variant) => (
    <Button key={variant} {...props} variant={variant}>
      {variant}
    </Button>
  ));
}

export default function ButtonDemo() {
  const [presses, setPresses] = useState(0);
  return (
    <>
      <Sample label="Variants">
        <All />
      </Sample>
      <Sample label="Expanded">
        <All aria-expanded />
      </Sample>
      <Sample label="Invalid">
        <All aria-invalid />
      </Sample>
      <Sample label="Disabled">
        <All disabled />
      </Sample>
      <Sample label="Sizes">
        {SIZES.map((size) => (
          <Button key={size} size={size} variant="outline">
            <Plus data-icon="inline-start" />
            New raid
          </Button>
        ))}
        {SIZES.map((size) => (
          <Button key={size} size={size}>
            Next boss
            <ArrowRight data-icon="inline-end" />
          </Button>
        ))}
        {SQUARES.map((size) => (
          <Button key={size} size={size} variant="outline" aria-label="Settings">
            <Settings />
          </Button>
        ))}
      </Sample>
      <Sample label="Long text">
        <div className="w-56">
          <Button className="w-full">
            <span className="truncate">Sign up the whole guild for Crucible of Storms</span>
          </Button>
        </div>
      </Sample>
      <Sample label="A promise doesn't hold it">
        <Button
          variant="secondary"
          onClick={async () => {
            setPresses(presses + 1);
            await new Promise(() => {});
          }}
        >
          Pressed {presses} times
        </Button>
      </Sample>
    </>
  );
}
