/*
 * Turns Node's requests into plain calls and plain replies back into responses. A request is read
 * whole into memory before a handler sees it, and a handler hands back a reply or throws a refusal
 * that carries one. JSON bodies are parsed on demand, not while reading.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';

const MAX_BODY_BYTES = 32 * 1024 * 1024;

export interface Call {
  method: string;
  url: URL;
  headers: IncomingMessage['headers'];
  cookies: Record<string, string>;
  body: Buffer;
}

export interface Reply {
  status?: number;
  headers?: Record<string, string | string[]>;
  /** Text and bytes go out as they are, anything else as JSON. */
  body?: unknown;
}

/** A reply that ends a call from wherever it is found out. */
export class Refusal extends Error {
  readonly reply: Reply;

  constructor(status: number, error: string) {
    super(error);
    this.reply = { status, body: { error } };
  }
}

export async function readCall(request: IncomingMessage, origin: string): Promise<Call> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request) {
    // The size is checked before the chunk is kept, so the memory held stays within the limit.
    size += chunk.length;
    if (size > MAX_BODY_BYTES) throw new Refusal(413, 'The request is too large.');
    chunks.push(chunk);
  }
  // Each cookie is cut at its first `=`: `a=b=c` becomes the name `a` with the value `b=c`.
  const cookies = (request.headers.cookie ?? '').split(/;\s*/).filter(Boolean);
  return {
    method: request.method ?? 'GET',
    url: new URL(request.url ?? '/', origin),
    headers: request.headers,
    cookies: Object.fromEntries(cookies.map((cookie) => cookie.split(/=(.*)/s).slice(0, 2))),
    body: Buffer.concat(chunks),
  };
}

/** The call's JSON body, always an object. */
export function jsonBody(call: Call): Record<string, unknown> {
  try {
    // An empty body counts as `{}`; arrays, null and bare values are refused like broken JSON.
    const value = JSON.parse(call.body.toString() || '{}');
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) return value;
  } catch {
    // Said below.
  }
  throw new Refusal(400, 'The request needs a JSON object as its body.');
}

export function sendReply(response: ServerResponse, { status = 200, headers, body }: Reply) {
  const plain = body === undefined || typeof body === 'string' || Buffer.isBuffer(body);
  // The reply's own headers are spread last, so they win over the defaults.
  response.writeHead(status, {
    ...(!plain && { 'content-type': 'application/json' }),
    'cache-control': 'no-store',
    ...headers,
  });
  response.end(plain ? body : JSON.stringify(body));
}

export function html(body: string, status = 200): Reply {
  return { status, headers: { 'content-type': 'text/html; charset=utf-8' }, body };
}
