import { accordion } from 'tessel/core/components/accordion/accordion';
import { createParts } from './create-parts';

const parts = createParts(accordion, {
  root: 'div',
  item: 'div',
  header: 'h3',
  trigger: 'button',
  panel: 'div',
});

export const Accordion = parts.Root;
export const AccordionItem = parts.Item;
export const AccordionHeader = parts.Header;
export const AccordionTrigger = parts.Trigger;
export const AccordionPanel = parts.Panel;
