import { Bug } from 'lucide-react';
import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
} from '../ui/raised/accordion';
import { BugReportForm } from './bug-report-form';

export function BugReportExport({ onGetHelp }: { onGetHelp: () => unknown }) {
  return (
    <Accordion>
      <AccordionItem value="bug-report">
        <AccordionTrigger className="mx-0 px-[13px] py-3 hover:no-underline">
          <span className="flex items-center gap-3 font-semibold">
            <span className="grid w-9 place-items-center text-muted">
              <Bug aria-hidden className="size-4.5" />
            </span>
            Report a bug
          </span>
        </AccordionTrigger>
        <AccordionContent
          keepMounted
          animate={false}
          className="pt-1 pr-3.5 pb-4 pl-5.5 [&_p:not(:last-child)]:mb-0"
        >
          <BugReportForm bridge={window.bvVantor} onGetHelp={onGetHelp} />
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
}
