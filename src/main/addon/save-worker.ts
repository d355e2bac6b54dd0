// Reads one saved file of the game beside the main process, which a long one would hold up.
import { parentPort, workerData } from 'node:worker_threads';
import { readSave } from './read-save';

parentPort?.postMessage(await readSave(workerData));
