import { Bug } from 'lucide-react';
import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
} from '@/components/ui/accordion';
import { BugReportForm } from './bug-report-form';

export function BugReportExport({ onGetHelp }: { onGetHelp: () => unknown }) {
  return (
    <Accordion>
      <AccordionItem value="bug-report">
        <AccordionTrigger className="mx-0 px-[13px] py-3 hover:no-underline">
          <span className="flex items-center gap-2">
            <Bug aria-hidden className="size-4 text-muted" />
            Report a bug
          </span>
        </AccordionTrigger>
        <AccordionContent
          keepMounted
          animate={false}
          className="px-3.5 pt-1 pb-4 [&_p:not(:last-child)]:mb-0"
        >
          <BugReportForm bridge={window.bvVantor} onGetHelp={onGetHelp} />
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
}
