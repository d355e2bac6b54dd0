import { join } from 'node:path';
import type { BrowserWindow, Tray } from 'electron';
import type { Aion2Collector } from '@/main/capture/aion2-collector';
import type { FrameRecording } from '@/main/capture/aion2-frame-recording';
import type { Aion2Replay } from '@/main/capture/aion2-replay';
import type { EncounterControls } from '@/main/fights/meter/aion2-meter-controls';
import type { Overlay } from '@/main/overlay/overlay';
import type { Readings } from '@/main/readings/aion2-reading-followers';
import { type AppPages, appPages } from '@/main/system/app-pages';
import type { CaptureAccess } from '@/shared/capture/meter-setup';
import type { CharacterObservation } from '@/shared/channels/account';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { GuideHandoff } from '@/shared/guide-handoff';

/** Names the app to Windows: its notifications, its taskbar button and its login item. */
export const windowsAppId = 'app.brevane.vantor';

export interface AppState {
  /** Names this play session in character observations. */
  observationSession: string;
  characterObservation: CharacterObservation | null;
  pendingGuide: GuideHandoff | null;
  mainWindow: BrowserWindow | null;
  overlay: Overlay | null;
  tray: Tray | null;
  runsAsAdministrator: boolean;
  /** A recorded game that a developer plays in place of a running one. */
  replay: Aion2Replay | null;
  /** How this machine captures the game's traffic; null where the damage meter can't work. */
  meterAccess: CaptureAccess | null;
  aion2Collector: Aion2Collector | null;
  frameRecording: FrameRecording | null;
  encounterControls: EncounterControls | null;
  /** What the collector reads of the player's character besides its fights. */
  readings: Readings | null;
  latestCombatCatalog: CombatCatalog | null;
  /** Where the pages of all windows lie. */
  vantorPages: AppPages;
  mainPageShown: boolean;
}

export const appState: AppState = {
  observationSession: String(Date.now()),
  characterObservation: null,
  pendingGuide: null,
  mainWindow: null,
  overlay: null,
  tray: null,
  runsAsAdministrator: false,
  replay: null,
  meterAccess: null,
  aion2Collector: null,
  frameRecording: null,
  encounterControls: null,
  readings: null,
  latestCombatCatalog: null,
  vantorPages: appPages(null, join(import.meta.dirname, '../renderer')),
  mainPageShown: true,
};
