import { downloadPage } from './update-feed';

type UpdateFailureCause =
  | 'dns'
  | 'offline'
  | 'timeout'
  | 'connection_refused'
  | 'connection_reset'
  | 'network'
  | 'rate_limited'
  | 'http_server'
  | 'proxy'
  | 'tls'
  | 'http_client'
  | 'invalid_feed'
  | 'file_locked'
  | 'file_permission'
  | 'disk_full'
  | 'cancelled'
  | 'unknown'
  | 'no_release'
  | 'checksum'
  | 'signature';

type UpdateFailureReason = 'network' | 'no_release' | 'checksum' | 'signature' | 'other';

export interface UpdateFailure {
  reason: UpdateFailureReason;
  cause: UpdateFailureCause;
  httpStatus: number | null;
}

const RETRY_BASE_MS = 10_000;
const MAX_RETRIES = 2;

/** These pass on their own more often than not. */
const TRANSIENT: readonly UpdateFailureCause[] = [
  'dns',
  'offline',
  'timeout',
  'connection_refused',
  'connection_reset',
  'network',
  'rate_limited',
  'http_server',
];

/** Tried in this order: a certificate's "signature" is a matter of the connection, not the file. */
const PATTERNS: [UpdateFailureCause, RegExp][] = [
  ['checksum', /checksum|sha2 mismatch/i],
  ['signature', /not signed by the application owner|code signature|did not pass validation/i],
  [
    'tls',
    /ERR_CERT_|ERR_SSL_|ERR_TLS|CERT_HAS_EXPIRED|CERT_NOT_YET_VALID|UNABLE_TO_VERIFY_LEAF_SIGNATURE|UNABLE_TO_GET_ISSUER_CERT|SELF_SIGNED_CERT|certificate/i,
  ],
  ['signature', /signature/i],
  [
    'no_release',
    /ERR_UPDATER_CHANNEL_FILE_NOT_FOUND|ERR_UPDATER_LATEST_VERSION_NOT_FOUND|ERR_UPDATER_ZIP_FILE_NOT_FOUND/,
  ],
  ['dns', /ENOTFOUND|EAI_AGAIN|ERR_NAME_NOT_RESOLVED|ERR_NAME_RESOLUTION_FAILED/],
  [
    'offline',
    /ERR_INTERNET_DISCONNECTED|ERR_NETWORK_CHANGED|ERR_ADDRESS_UNREACHABLE|ENETUNREACH|EHOSTUNREACH|ENETDOWN/,
  ],
  [
    'timeout',
    /ETIMEDOUT|ESOCKETTIMEDOUT|ERR_TIMED_OUT|ERR_CONNECTION_TIMED_OUT|\b(?:timeout|time out|timed out|timedout)\b/i,
  ],
  ['connection_refused', /ECONNREFUSED|ERR_CONNECTION_REFUSED/],
  [
    'connection_reset',
    /ECONNRESET|ECONNABORTED|EPIPE|ERR_CONNECTION_RESET|ERR_CONNECTION_CLOSED|ERR_CONNECTION_ABORTED|ERR_CONNECTION_FAILED|ERR_EMPTY_RESPONSE|ERR_HTTP2_|ERR_CONTENT_LENGTH_MISMATCH|ERR_INCOMPLETE_CHUNKED_ENCODING|socket hang up/i,
  ],
  ['proxy', /ERR_PROXY_|ERR_TUNNEL_CONNECTION_FAILED|ERR_MANDATORY_PROXY/],
  ['network', /ERR_INTERNET|ERR_NETWORK|net::ERR_/],
  ['disk_full', /ENOSPC|not enough space|disk full/i],
  ['file_locked', /EBUSY|EPERM|ETXTBSY|being used by another process/i],
  ['file_permission', /EACCES|EROFS|permission denied/i],
  [
    'invalid_feed',
    /ERR_UPDATER_INVALID_UPDATE_INFO|ERR_UPDATER_INVALID_RELEASE_FEED|Cannot parse update info|YAMLException/,
  ],
];

export function httpStatus(error: unknown, message: string): number | null {
  const { statusCode } = Object(error) as { statusCode?: unknown };
  if (typeof statusCode === 'number' && statusCode >= 100 && statusCode <= 599) return statusCode;
  const named =
    /HttpError: (\d{3})(?!\d)/.exec(message) ??
    /status(?: ?code)?(?:\s*[:=]\s*|\s+)(\d{3})(?!\d)/i.exec(message);
  const status = Number(named?.[1]);
  return status >= 100 ? status : null;
}

function causeOfStatus(status: number | null): UpdateFailureCause | null {
  if (status === null) return null;
  if (status === 403 || status === 404) return 'no_release';
  if (status === 429) return 'rate_limited';
  if (status >= 500) return 'http_server';
  return status >= 400 ? 'http_client' : null;
}

function reasonOf(cause: UpdateFailureCause): UpdateFailureReason {
  if (cause === 'no_release' || cause === 'checksum' || cause === 'signature') return cause;
  if (cause === 'proxy' || cause === 'tls' || TRANSIENT.includes(cause)) return 'network';
  return 'other';
}

export function updateFailure(error: unknown): UpdateFailure {
  if (!(error instanceof Error)) return { reason: 'other', cause: 'unknown', httpStatus: null };
  const { code } = error as { code?: unknown };
  const text = typeof code === 'string' ? `${code} ${error.message}` : error.message;
  const status = httpStatus(error, error.message);
  const cancelled = error.name === 'CancellationError' || /^cancell?ed$/i.test(error.message);
  const cause = cancelled
    ? 'cancelled'
    : (causeOfStatus(status) ??
      PATTERNS.find(([, pattern]) => pattern.test(text))?.[0] ??
      'unknown');
  return { reason: reasonOf(cause), cause, httpStatus: status };
}

export function updateFailureMessage({ cause, reason }: UpdateFailure): string {
  if (cause === 'tls' || cause === 'proxy')
    return "Couldn't make a secure connection to the update server. A proxy, VPN or antivirus may be blocking it.";
  if (cause === 'file_locked')
    return 'Another program, often antivirus, was using the update file. Brevane will try again later.';
  if (cause === 'file_permission')
    return `Brevane couldn't save the update. Download the latest version from ${downloadPage()}.`;
  if (cause === 'disk_full') return "There isn't enough disk space to download the update.";
  return {
    no_release: 'The update server has no release information right now.',
    network: "Couldn't reach the update server. Check your connection.",
    checksum: 'The downloaded update was damaged. Brevane will try again later.',
    signature: "The update's signature didn't match this app, so it wasn't installed.",
    other: 'Something went wrong while updating. Brevane will try again later.',
  }[reason];
}

/** How long to wait before trying again; null when trying again would not help. */
export function updateRetryDelayMs(
  { cause }: UpdateFailure,
  retriesMade: number,
  random: number,
): number | null {
  if (!TRANSIENT.includes(cause) || retriesMade >= MAX_RETRIES) return null;
  const spread = 1 + Math.min(Math.max(random, 0), 1);
  return Math.round(RETRY_BASE_MS * 2 ** retriesMade * spread);
}
