import { mkdtemp, open, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { boundedBody } from '@/main/system/bounded-reads';
import { type Powershell, powershell, quotedText } from '@/main/system/powershell';
import { buildSettings } from '@/shared/build-settings';
import type { CaptureInstallState, InstallFailure } from '@/shared/capture/meter-setup';
import { maybe, named, or, type Read, record, text } from '@/shared/readers';
import { type CaptureInstaller, captureInstaller } from './capture-installer';

const NPCAP_SITE = buildSettings.npcapSite;
const NPCAP_SIGNERS = buildSettings.npcapSigners;
const FALLBACK_NPCAP_VERSION = '1.89';
/** 20 MiB. */
const MAX_INSTALLER_BYTES = 20_971_520;
const SITE_TIMEOUT_MS = 10_000;
const MAX_PAGE_BYTES = 2_000_000;
/** For the whole file. */
const DOWNLOAD_TIMEOUT_MS = 120_000;
const SIGNATURE_LIMITS = { timeout: 20_000, maxBuffer: 16_384 };

const fileSignature = record({
  status: or(text, ''),
  /** Who signed, as the certificate names them. */
  subject: or(text, ''),
});
export type FileSignature = Read<typeof fileSignature>;

/** What the installation needs of the player's machine. */
export interface InstallMachine {
  platform: NodeJS.Platform;
  request: typeof fetch;
  /** Keeps everybody from changing a file until the returned function is called. */
  hold(path: string): () => void;
  signature(path: string): Promise<FileSignature>;
  /** Opens a file as a double click would; answers what went wrong, or nothing. */
  open(path: string): Promise<string>;
  /** Each download gets a new folder in here. */
  directory: string;
}

export function playerMachine(files: Pick<InstallMachine, 'hold' | 'open'>): InstallMachine {
  return {
    platform: process.platform,
    request: fetch,
    ...files,
    signature: (path) => authenticodeSignature(path),
    directory: tmpdir(),
  };
}

export async function currentNpcapVersion(request: typeof fetch): Promise<string> {
  try {
    const response = await request(NPCAP_SITE, { signal: AbortSignal.timeout(SITE_TIMEOUT_MS) });
    const page = response.ok ? await boundedBody(response, MAX_PAGE_BYTES) : null;
    return page?.toString().match(/dist\/npcap-(\d+\.\d+)\.exe/)?.[1] ?? FALLBACK_NPCAP_VERSION;
  } catch {
    return FALLBACK_NPCAP_VERSION;
  }
}

/**
 * Downloads an installer and answers its path. It has a folder to itself, since it would load what
 * somebody else has put beside it.
 */
export async function downloadInstaller(
  version: string,
  { request, directory }: Pick<InstallMachine, 'request' | 'directory'>,
  report: (percent: number | null) => void,
): Promise<string> {
  const response = await request(`${NPCAP_SITE}dist/npcap-${version}.exe`, {
    signal: AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS),
  });
  const length = Number(response.headers.get('content-length')) || null;
  if (!response.ok || !response.body || (length ?? 0) > MAX_INSTALLER_BYTES) {
    await response.body?.cancel();
    throw new Error('download-failed');
  }
  const folder = await mkdtemp(join(directory, 'brevane-npcap-'));
  const path = join(folder, `npcap-${version}.exe`);
  const file = await open(path, 'w');
  try {
    let received = 0;
    for await (const chunk of response.body) {
      received += chunk.length;
      if (received > MAX_INSTALLER_BYTES) throw new Error('download-failed');
      await file.writeFile(chunk);
      report(length && Math.round((received * 100) / length));
    }
  } catch (error) {
    await file.close();
    await rm(folder, { recursive: true, force: true });
    throw error;
  }
  await file.close();
  return path;
}

export async function authenticodeSignature(
  path: string,
  run: Powershell = powershell,
): Promise<FileSignature> {
  const script = `
$signature = Get-AuthenticodeSignature -LiteralPath ${quotedText(path)}
@{ status = [string]$signature.Status; subject = [string]$signature.SignerCertificate.Subject } | ConvertTo-Json -Compress
`;
  const signed = JSON.parse(await run(script, SIGNATURE_LIMITS));
  const signature = maybe(named('signature', fileSignature))(signed);
  if (!signature) throw new Error('No signature was read.');
  return signature;
}

const SUBJECT_PART = /\s*([\w.]+)=(?:"((?:[^"]|"")*)"|([^,]*))(?:,|$)/gy;

/** The signer's own name in a certificate's subject, never one that stands inside another part. */
function signerName(subject: string) {
  for (const [, part, quoted, plain] of subject.matchAll(SUBJECT_PART)) {
    if (part === 'CN') return (quoted ?? plain)?.trim();
  }
  return null;
}

/** Fails for an installer that the driver's maker didn't sign. */
export async function requireNpcapSignature(
  path: string,
  signature: InstallMachine['signature'],
): Promise<void> {
  const { status, subject } = await signature(path).catch((cause) => {
    throw new Error('signature-check-failed', { cause });
  });
  const signer = signerName(subject);
  if (status === 'Valid' && NPCAP_SIGNERS.some((known) => known === signer)) return;
  throw new Error('signature-invalid');
}

const NAMED_FAILURES: InstallFailure[] = [
  'signature-check-failed',
  'signature-invalid',
  'launch-failed',
];

function failureReason(error: unknown): InstallFailure {
  const message = error instanceof Error ? error.message : '';
  return NAMED_FAILURES.find((known) => known === message) ?? 'download-failed';
}

/** Fetches the current installer of the capture driver, checks who made it, and starts it. */
export function installNpcapSetup(
  publish: (state: CaptureInstallState) => void,
  machine: InstallMachine,
): CaptureInstaller {
  async function install(report: typeof publish): Promise<CaptureInstallState> {
    report({ phase: 'downloading', percent: null, version: null });
    const version = await currentNpcapVersion(machine.request);
    let shown: number | null = 0;
    report({ phase: 'downloading', percent: shown, version });
    const path = await downloadInstaller(version, machine, (percent) => {
      if (percent === shown) return;
      shown = percent;
      report({ phase: 'downloading', percent, version });
    });
    report({ phase: 'verifying', version });
    let letGo = () => {};
    try {
      // What is started has to be what was checked. The system may start it only after it has
      // answered, so the app holds it for as long as it runs.
      letGo = machine.hold(path);
      await requireNpcapSignature(path, machine.signature);
      report({ phase: 'opening', version });
      if (await machine.open(path)) throw new Error('launch-failed');
    } catch (error) {
      letGo();
      await rm(dirname(path), { recursive: true, force: true }).catch(() => {});
      throw error;
    }
    return { phase: 'launched', version };
  }

  return captureInstaller(publish, async (report) => {
    if (machine.platform !== 'win32') return { phase: 'failed', reason: 'windows-only' };
    return install(report).catch((error) => {
      console.warn('[npcap] could not install', error);
      return { phase: 'failed', reason: failureReason(error) };
    });
  });
}
