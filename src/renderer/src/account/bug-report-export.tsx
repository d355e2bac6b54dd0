import { Bug } from 'lucide-react';
import { IconTile } from '../ui/icon-tile';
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
        <AccordionTrigger className="mx-0 items-center px-[13px] py-3 hover:no-underline">
          <span className="flex items-center gap-3 font-semibold">
            <IconTile>
              <Bug className="size-4.5" />
            </IconTile>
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
