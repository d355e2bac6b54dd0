import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import type { OwnIdentity } from '../capture/aion2-collector-protocol';
import type { GuideHandoff } from '../guide-handoff';
import { flag } from '../readers';
import type { AccountSession, SignInOutcome } from '../sign-in';
import { appWindows, asGiven, mainWindow, request } from './channel';

interface GuideDisplay {
  id: string;
  width: number;
  height: number;
  scaleFactor: number;
  /** The display that the mouse is on. */
  current: boolean;
}

/** The own character as it was last seen in the game. */
export interface CharacterObservation {
  identity: OwnIdentity;
  source: 'entry' | 'remembered';
  playSessionId: string;
  observedAt: number;
}

const ownWindows = 'Authentication belongs to the local Brevane windows.';

export const accountRequests = {
  'auth:get-session': request<[], AccountSession>(appWindows(ownWindows), []),
  /** The same without asking the web app, which may be away. */
  'auth:known-session': request<[], AccountSession>(appWindows(ownWindows), []),
  'auth:sign-in': request<[], SignInOutcome>(mainWindow(ownWindows), []),
  'auth:cancel-sign-in': request<[], void>(mainWindow(ownWindows), []),
  'auth:sign-out': request<[], void>(mainWindow(ownWindows), []),
  'auth:get-convex-token': request<[fresh: boolean], string | null>(appWindows(ownWindows), [flag]),
  /** By how much the computer's clock is ahead of the backend's, which new tokens tell. */
  'auth:clock-ahead': request<[], number>(appWindows(ownWindows), []),

  'guide:displays': request<[], GuideDisplay[]>(
    appWindows('Guide displays belong to Brevane.'),
    [],
  ),
  'guide:armory': request<[request: unknown], unknown>(
    appWindows('Armory setup belongs to Brevane.'),
    [asGiven],
  ),
  'guide:preview': request<[drawing: unknown], void>(
    appWindows('Guide preview belongs to the main window.'),
    [asGiven],
  ),
  'guide:character-observation': request<[], CharacterObservation | null>(appWindows(), []),
  'guide:pending': request<[], GuideHandoff | null>(appWindows(), []),
  'guide:clear-pending': request<[], void>(appWindows(), []),
};

export interface AccountPushes {
  'auth:session-changed': [session: AccountSession];
  'guide:character-observation': [observation: CharacterObservation | null];
  'guide:handoff': [guide: GuideHandoff];
  'guide:preview': [drawing: GuideDrawing | null];
}
