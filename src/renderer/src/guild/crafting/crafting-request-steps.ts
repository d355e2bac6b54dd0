import type { CraftingRequest } from '../../backend/functions/guild-panel';
import { isClaimable } from './crafting-guild';
import type { ViewerPart } from './crafting-request-status';

export interface ProgressAction {
  label: string;
  /** The label while it runs. */
  busy: string;
  mutation: 'start' | 'review' | 'ready' | 'collect';
}

const START: ProgressAction = {
  label: 'Start crafting',
  busy: 'Starting…',
  mutation: 'start',
};
const REVIEW: ProgressAction = {
  label: 'Send for review',
  busy: 'Sending…',
  mutation: 'review',
};
const READY: ProgressAction = {
  label: 'Ready to collect',
  busy: 'Marking…',
  mutation: 'ready',
};
const COLLECT: ProgressAction = {
  label: 'Mark collected',
  busy: 'Marking…',
  mutation: 'collect',
};

/** How the viewer moves a request on, when it is their turn. */
export function progressAction(request: CraftingRequest, part: ViewerPart): ProgressAction | null {
  const { status, finishStep, finishesOnWeb } = request;
  if (finishesOnWeb) return null;
  if (part === 'requester') return status === 'ready_to_collect' ? COLLECT : null;
  if (part !== 'crafter') return null;
  if (status === 'waiting_materials' || status === 'materials_ready') return START;
  if (status !== 'in_progress') return null;
  return finishStep === 'review' ? REVIEW : READY;
}

/** What happens next with a request, told to the viewer. */
export function nextStep(
  request: CraftingRequest,
  part: ViewerPart,
  profession: string | null,
): string | null {
  if (isClaimable(request)) return claimStep(request, part, profession);
  if (part === 'crafter') return crafterStep(request);
  return part === 'requester' ? requesterStep(request) : null;
}

function claimStep(
  { requester, askedCrafter }: CraftingRequest,
  part: ViewerPart,
  profession: string | null,
) {
  if (part === 'requester') {
    return askedCrafter
      ? `Waiting for ${askedCrafter} or another crafter to pick it up.`
      : 'Waiting for a crafter to pick it up.';
  }
  if (part === 'asked') {
    return `${requester || 'A guildmate'} asked you by name. Claim it if you can make it.`;
  }
  return `A crafter with ${profession ?? 'the right profession'} can pick this up.`;
}

function crafterStep({ status, requester, finishStep, finishesOnWeb }: CraftingRequest) {
  switch (status) {
    case 'in_progress':
      if (finishesOnWeb) {
        return 'Finish it in the web app. Your guild needs completion notes or confirmed materials first.';
      }
      return finishStep === 'review'
        ? "Send it for review when it's made."
        : "Mark it ready when it's made.";
    case 'pending_review':
      return `Waiting for ${requester || 'them'} to review it.`;
    case 'ready_to_collect':
      return `Waiting for ${requester || 'them'} to collect it.`;
    default:
      return 'Start crafting when you have the materials.';
  }
}

function requesterStep({ status, crafter, finishesOnWeb }: CraftingRequest) {
  if (status === 'pending_review') {
    return "It's ready for your review. Open the web app to approve it or ask for changes.";
  }
  if (status !== 'ready_to_collect') {
    return `${crafter || 'Your crafter'} is on it. You'll get a notification when it's ready.`;
  }
  return finishesOnWeb
    ? 'The crafter still needs to add completion notes or confirm the materials. Ask an officer to reopen it.'
    : `It's made. Get it from ${crafter || 'your crafter'} in game, then mark it collected.`;
}
