import type { ComponentProps } from 'react';
import {
  Accordion,
  AccordionHeader,
  AccordionItem,
  AccordionPanel,
  AccordionTrigger,
} from 'tessel/bindings/accordion';

export const title = 'Accordion';

const QUESTIONS = {
  'Where are my fights?': 'In the history, for as long as there is room for them.',
  'Who can see them?': 'Whoever you send them to. Until then they stay on this computer.',
  'Can I stop it?': 'At any time, from the tray.',
};

function Help(props: ComponentProps<typeof Accordion>) {
  return (
    <Accordion {...props} className="w-80 rounded border border-line">
      {Object.entries(QUESTIONS).map(([question, answer]) => (
        <AccordionItem key={question} value={question} className="border-line not-first:border-t">
          <AccordionHeader>
            <AccordionTrigger className="w-full -outline-offset-2 px-3 py-2 text-left data-open:text-white">
              {question}
            </AccordionTrigger>
          </AccordionHeader>
          <AccordionPanel className="h-(--accordion-panel-height) overflow-hidden transition-[height] duration-200 data-ending-style:h-0 data-starting-style:h-0">
            <p className="px-3 pb-2 text-muted">{answer}</p>
          </AccordionPanel>
        </AccordionItem>
      ))}
    </Accordion>
  );
}

export default function AccordionDemo() {
  return (
    <div className="flex flex-wrap items-start gap-4">
      <Help />
      <Help multiple hiddenUntilFound defaultValue={['Can I stop it?']} />
    </div>
  );
}
