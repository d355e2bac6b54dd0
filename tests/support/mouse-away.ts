import { beforeEach } from 'vitest';
import { sendInput } from './touch';

/** The browser has one mouse for all tests: what the next one draws would lie under it. */
beforeEach(() => sendInput('dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 }));
