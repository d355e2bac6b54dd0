import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
} from '@/renderer/src/ui/raised/accordion';
import { Sample } from '../../sample';

export const title = 'Accordion';

const SECTIONS = [
  { name: 'Capture', text: 'The game’s traffic is read on the adapter with the most packets.' },
  { name: 'Uploads', text: 'Three fights wait for a connection.' },
  {
    name: 'What a report holds, and who can read it once it has been sent to the developers',
    text: 'Versions, settings and the last errors. Nothing that you typed in a chat.',
  },
  { name: 'Legacy overlay', text: '', disabled: true },
];

function Diagnostics({ animate }: { animate?: boolean }) {
  return (
    <Accordion defaultValue={['Capture']} className="max-w-sm">
      {SECTIONS.map(({ name, text, disabled }) => (
        <AccordionItem key={name} value={name} disabled={disabled}>
          <AccordionTrigger>{name}</AccordionTrigger>
          <AccordionContent animate={animate}>
            <p>{text}</p>
            <p>
              <a href="#styled/accordion">Read more</a>
            </p>
          </AccordionContent>
        </AccordionItem>
      ))}
    </Accordion>
  );
}

export default function AccordionDemo() {
  return (
    <>
      <Sample label="Animated">
        <Diagnostics />
      </Sample>
      <Sample label="At once">
        <Diagnostics animate={false} />
      </Sample>
    </>
  );
}
