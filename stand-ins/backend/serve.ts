import { parseArgs } from 'node:util';
import { startWorld } from './start-world';

/** The port that a fresh checkout of the app looks at. */
const PORT = '4180';

const { values } = parseArgs({
  options: { port: { type: 'string', default: PORT }, control: { type: 'boolean' } },
});

const { url, stop } = await startWorld({
  port: Number(values.port),
  control: values.control,
  report: (what, error) => console.error(`[backend] ${what}:`, error),
}).catch((error) => {
  const taken = error.code === 'EADDRINUSE';
  console.error(taken ? `Port ${values.port} is taken. Choose another with --port.` : error);
  process.exit(1);
});

// Whoever started this process reads the address from its first line.
console.log(url);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void stop().then(() => process.exit(0)));
}
