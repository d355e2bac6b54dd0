import type { Session } from 'electron';

/** What a browser lets every page do without asking its user. */
const USUAL_PERMISSIONS = ['clipboard-sanitized-write', 'fullscreen', 'pointerLock'];

/**
 * Left to itself, the shell grants everything to everybody: the microphone, and other programs for
 * the links of any frame in a page. The web app's own pages may also take what the player has copied,
 * such as a build.
 */
export function limitPermissions(session: Session, webOrigin: string): void {
  const isOwnSite = (asker: string) => URL.canParse(asker) && new URL(asker).origin === webOrigin;
  const isGranted = (permission: string, asker: string) =>
    USUAL_PERMISSIONS.includes(permission) || (permission === 'clipboard-read' && isOwnSite(asker));
  session.setPermissionCheckHandler((_page, permission, asker) => isGranted(permission, asker));
  session.setPermissionRequestHandler((_page, permission, answer, { requestingUrl }) =>
    answer(isGranted(permission, requestingUrl)),
  );
}
