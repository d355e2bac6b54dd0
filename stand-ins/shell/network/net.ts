/*
 * Sends HTTP and HTTPS requests through Node and passes on what happens to them as events. An
 * answer with a status from 300 to 399 and a location header comes out as 'redirect' with the full
 * target, other answers as 'response'. Redirects are reported but not followed, so a caller that
 * wants the target has to make a new request.
 */
import { EventEmitter } from 'node:events';
import { type ClientRequest, request as httpRequest, type IncomingMessage } from 'node:http';
import { request as httpsRequest } from 'node:https';

/** The requests of the updater's package: Node's own, which also tell of redirects. */
class NetRequest extends EventEmitter {
  readonly #request: ClientRequest;

  constructor(options: { protocol?: string; url?: string } & Record<string, unknown>) {
    super();
    const url = options.url ? new URL(options.url) : null;
    const isSecure = (url?.protocol ?? options.protocol) === 'https:';
    const send = isSecure ? httpsRequest : httpRequest;
    this.#request = url ? send(url, options) : send(options);
    this.#request.on('response', (response: IncomingMessage) => {
      const { statusCode = 0, headers } = response;
      if (statusCode < 300 || statusCode > 399 || !headers.location) {
        this.emit('response', response);
        return;
      }
      const { protocol, path } = this.#request;
      // The location may be relative, so it is resolved against this request: '../b' in answer to
      // the path /v1/a gives /b on the same host.
      const target = new URL(
        headers.location,
        `${protocol}//${this.#request.getHeader('host')}${path}`,
      );
      // Nobody gets this body, and left unread it would hold the socket.
      response.resume();
      this.emit('redirect', statusCode, this.#request.method, target.href, headers);
    });
    for (const event of ['error', 'close', 'finish', 'abort']) {
      this.#request.on(event, (...values: unknown[]) => this.emit(event, ...values));
    }
  }

  setHeader(name: string, value: string) {
    this.#request.setHeader(name, value);
  }

  write(chunk: string | Buffer) {
    return this.#request.write(chunk);
  }

  end(chunk?: string | Buffer) {
    this.#request.end(chunk);
    return this;
  }

  abort() {
    this.#request.destroy();
  }
}

export const net = {
  request: (options: string | Record<string, unknown>) =>
    new NetRequest(typeof options === 'string' ? { url: options } : options),
};
