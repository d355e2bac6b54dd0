import { Info, Package, RotateCw, Swords, TriangleAlert } from 'lucide-react';
import type { ComponentProps } from 'react';
import { CharacterAvatar } from '@/renderer/src/ui/character-avatar';
import { Button } from '@/renderer/src/ui/flat/button';
import { Notice } from '@/renderer/src/ui/notice';
import { SummaryFact } from '@/renderer/src/ui/raised/summary-fact';
import { StatusBadge, type Tone } from '@/renderer/src/ui/status-badge';
import { Sample } from '../../sample';

export const title = 'Notices and badges';

const TONES: Tone[] = ['neutral', 'primary', 'success', 'warning', 'destructive', 'info'];
const VARIANTS = ['primary', 'outline', 'ghost', 'destructive'] as const;
const SIZES = ['sm', 'md', 'lg'] as const;
const LONG = 'The whole road from Emberfall to the lighthouse at the end of the northern coast';

function All(props: ComponentProps<typeof Button>) {
  return VARIANTS.map((variant) => (
    <Button key={variant} {...props} variant={variant}>
      {variant}
    </Button>
  ));
}

export default function WidgetsDemo() {
  return (
    <>
      <Sample label="Buttons">
        <All />
      </Sample>
      <Sample label="Disabled">
        <All disabled />
      </Sample>
      <Sample label="Busy">
        <Button disabled>
          <RotateCw aria-hidden className="size-3.5 motion-safe:animate-spin" />
          Saving…
        </Button>
      </Sample>
      <Sample label="Sizes">
        {SIZES.map((size) => (
          <Button key={size} size={size} variant="primary">
            Sign up
          </Button>
        ))}
      </Sample>
      <Sample label="Badges">
        {TONES.map((tone) => (
          <StatusBadge key={tone} tone={tone}>
            {tone}
          </StatusBadge>
        ))}
      </Sample>
      <Sample label="Avatars">
        {['Miravel', 'Éloïse', '月見里', 'W'].map((name) => (
          <CharacterAvatar key={name} name={name} />
        ))}
        <CharacterAvatar name="Wren" className="size-12 text-base" />
      </Sample>
      <Sample label="Notices">
        <div className="flex w-full max-w-2xl flex-col gap-3">
          {TONES.map((tone) => (
            <Notice key={tone} tone={tone} icon={<Info className="size-5" />} title={tone}>
              Nothing needs your answer right now.
            </Notice>
          ))}
          <Notice
            tone="warning"
            icon={<TriangleAlert className="size-5" />}
            title={LONG}
            action={<Button size="sm">Try again</Button>}
          >
            {`${LONG}. `.repeat(3)}
          </Notice>
          <Notice icon={<Package className="size-5" />} title="Only a title" />
        </div>
      </Sample>
      <Sample label="Figures">
        <dl className="grid w-full max-w-2xl grid-cols-3 gap-3">
          <SummaryFact label="Attendance" icon={<Swords />} value="47%" hint="7 of 15" />
          <SummaryFact label="Deaths" tone="destructive" icon={<Swords />} value="1,204,873" />
          <SummaryFact label={LONG} value="—" hint={LONG} />
        </dl>
      </Sample>
    </>
  );
}
