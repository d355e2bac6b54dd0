import { constants } from 'node:fs';
import { open } from 'node:fs/promises';

/** An answer's body; null when it is larger, and a small one may unpack to more than any memory. */
export async function boundedBody(
  { headers, body }: Response,
  maxBytes: number,
): Promise<Buffer | null> {
  if (Number(headers.get('content-length')) > maxBytes) {
    await body?.cancel();
    return null;
  }
  const chunks: Uint8Array[] = [];
  let size = 0;
  // Leaving the loop early cancels the download.
  for await (const chunk of body ?? []) {
    size += chunk.length;
    if (size > maxBytes) return null;
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

const MAX_JSON_BYTES = 10_000_000;

/** An answer in JSON; fails when that is malformed or larger than any that is meant for us. */
export async function boundedJson(response: Response) {
  const body = await boundedBody(response, MAX_JSON_BYTES);
  if (!body) throw new Error('The answer is too large.');
  return JSON.parse(new TextDecoder().decode(body)) as unknown;
}

/**
 * The text of a file that anybody may have put there; null when it is larger, or no file at all: a
 * pipe would keep its reader waiting for good.
 */
export async function boundedFile(path: string, maxBytes: number): Promise<string | null> {
  const file = await open(path, constants.O_RDONLY | constants.O_NONBLOCK);
  try {
    const status = await file.stat();
    return status.isFile() && status.size <= maxBytes ? await file.readFile('utf8') : null;
  } finally {
    await file.close();
  }
}
