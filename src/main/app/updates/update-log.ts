const MAX_ERROR_LENGTH = 600;
const MAX_LINE_LENGTH = 2000;
/** What the redaction may shorten to a line. It takes far longer for more. */
const MAX_READ_LENGTH = 5000;

/** Takes out what names the user or opens a signed address: logs end up in support reports. */
function redacted(text: string): string {
  return text
    .slice(0, MAX_READ_LENGTH)
    .replace(/([a-z]:[\\/]+Users[\\/]+)[^\\/\r\n"]+/gi, '$1…')
    .replace(/((?:^|[^\w.…])\/(?:Users|home)\/)[^/\s"]+/g, '$1…')
    .replace(/(https?:\/\/[^\s?"'<>]+)\?[^\s"'<>]*/gi, '$1?…');
}

export function errorText(error: unknown): string {
  if (!(error instanceof Error)) return redacted(String(error)).slice(0, MAX_ERROR_LENGTH);
  const { code } = error as { code?: unknown };
  const name = typeof code === 'string' ? `${error.name} ${code}` : error.name;
  return redacted(`${name}: ${error.message}`).slice(0, MAX_ERROR_LENGTH);
}

function line(message: unknown) {
  const text = message instanceof Error ? (message.stack ?? message.message) : String(message);
  return `[updates] ${redacted(text).slice(0, MAX_LINE_LENGTH)}`;
}

export const updaterLogger = {
  info: (message?: unknown) => console.info(line(message)),
  warn: (message?: unknown) => console.warn(line(message)),
  error: (message?: unknown) => console.error(line(message)),
  debug: (message?: unknown) => console.debug(line(message)),
};
