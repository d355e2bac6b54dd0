import { externalValue } from '../ui/hooks/external-value';

/** An item code that came from outside and waits for the trade board to take it. */
export const incomingTradeCode = externalValue<string | null>(null);
