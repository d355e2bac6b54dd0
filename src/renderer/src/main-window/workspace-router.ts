import { externalValue } from '../ui/hooks/external-value';
import {
  FIRST_SECTIONS,
  type Place,
  pageScreen,
  placeScreen,
  type SectionChoice,
  type Sections,
  type WorkspaceLocation,
  type WorkspacePage,
} from './places';
import { pageAddress, placeAddress, workspaceLocation } from './workspace-location';

/** Where one user's workspace stands, and the ways back and forward. Nothing of it outlives it. */
export interface WorkspaceRouter {
  location(): WorkspaceLocation;
  open(address: string): void;
  back(): void;
  forward(): void;
  subscribe(listener: () => void): () => void;
  /** The last section of each place, for coming back to it. */
  sections: Readonly<Sections>;
}

export function createWorkspaceRouter(): WorkspaceRouter {
  const { current: location, set, subscribe } = externalValue(workspaceLocation('/'));
  let addresses = ['/'];
  let current = 0;

  function moveTo(next: number) {
    const address = addresses[next];
    if (address === undefined) return;
    current = next;
    set(workspaceLocation(address));
  }

  return {
    location,
    open(address) {
      if (address === addresses[current]) return;
      addresses = [...addresses.slice(0, current + 1), address];
      moveTo(current + 1);
    },
    back: () => moveTo(current - 1),
    forward: () => moveTo(current + 1),
    subscribe,
    sections: FIRST_SECTIONS,
  };
}

export function rememberedSections(router: WorkspaceRouter): Sections {
  return { ...router.sections, ...router.location().sections };
}

export function rememberSections(router: WorkspaceRouter, sections: Sections) {
  router.sections = sections;
}

export function openWorkspacePlace(router: WorkspaceRouter, place: Place, sections: SectionChoice) {
  router.open(placeAddress(place, sections));
}

export function openWorkspacePage(router: WorkspaceRouter, page: WorkspacePage, from: Place) {
  router.open(pageAddress(page, from));
}

/** Counts the screen that is open and every one that is opened from now on. */
export function recordVisits(router: WorkspaceRouter): () => void {
  function record() {
    const { place, sections, page } = router.location();
    window.bvVantor.recordScreen(page ? pageScreen(page) : placeScreen(place, sections));
  }
  record();
  return router.subscribe(record);
}
