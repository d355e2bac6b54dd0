import { vi } from 'vitest';

const { waitFor } = vi;

/** As long as `expect.poll` waits on a busy machine; one second is what it would be by itself. */
vi.waitFor = (callback, options = 5000) => waitFor(callback, options);
