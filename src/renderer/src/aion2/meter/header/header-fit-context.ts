import { createContext } from 'react';

/** How much room a meter's header has for its controls. */
export const HeaderFitContext = createContext<'full' | 'narrow'>('full');
