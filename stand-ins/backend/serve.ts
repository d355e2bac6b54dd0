import { parseArgs } from 'node:util';
import { startWorld, type WorldOptions } from './start-world';

/** The port that a fresh checkout of the app looks at. */
const PORT = 4180;

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    sessions: { type: 'string' },
    control: { type: 'boolean' },
  },
});

const options: WorldOptions = {
  sessionsFile: values.sessions,
  control: values.control,
  report: (what, error) => console.error(`[backend] ${what}:`, error),
};

function start(port: number) {
  return startWorld({ ...options, port }).catch((error) => {
    if (error.code !== 'EADDRINUSE') throw error;
    // Whoever names a port counts on it; otherwise any will do.
    if (values.port === undefined) return startWorld(options);
    console.error(`Port ${port} is taken. Choose another with --port.`);
    process.exit(1);
  });
}

const { url, stop } = await start(Number(values.port ?? PORT));
const end = () => void stop().then(() => process.exit(0));

process.once('SIGTERM', end);
if (process.send) {
  // The script that started this one decides when nobody needs it any more, whatever ends it.
  for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => {});
  process.once('disconnect', end);
  process.send(url);
} else {
  process.once('SIGINT', end);
  console.log(url);
}
