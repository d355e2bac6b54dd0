/*
 * Gives a popup's content its name: a reference to the title element, or the trigger's accessible
 * name once `titled` is exactly false.
 */
import { truth } from '../kernel/attributes';
import type { Attributes, Values } from '../kernel/types';
import { accessibleName } from '../text/accessible-name';
import type { PopupCore } from './popup';

/** Names a popup by its title, or by the trigger that opens it. */
export function triggerName({ triggerElement }: Pick<PopupCore, 'triggerElement'>) {
  return {
    contentAttrs({ titled, modal }: Values, id: string): Attributes {
      // An undefined `titled` counts as titled, so the trigger is read only after an explicit
      // false.
      const trigger = titled === false ? triggerElement() : undefined;
      return {
        'aria-labelledby': titled === false ? undefined : `${id}-title`,
        'aria-label': (trigger && accessibleName(trigger)) || undefined,
        'aria-modal': truth(modal === true),
      };
    },
  };
}

export type TriggerName = ReturnType<typeof triggerName>;
