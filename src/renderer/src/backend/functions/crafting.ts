import { order } from '../door';

/** The request's own id; a character may be named by whoever acts for another than the followed one. */
type OfRequest = { guildId: string; characterId?: string; requestId: string };

/** What the guild's panel then shows of the requests. */
export const crafting = {
  create: order<{
    guildId: string;
    characterId?: string;
    itemName: string;
    itemId?: string;
    quantity: number;
    requiredProfession?: string;
    notes?: string;
    askedCrafterId?: string;
    materialsSuppliedBy?: 'requester' | 'crafter';
  }>('craftingRequests:createRequest'),

  claim: order<OfRequest>('craftingRequests:claimRequest'),
  unclaim: order<OfRequest>('craftingRequests:unclaimRequest'),
  cancel: order<OfRequest>('craftingRequests:cancelRequest'),
  updateStatus: order<OfRequest & { status: 'in_progress' }>(
    'craftingRequests:updateClaimedRequestStatus',
  ),
  complete: order<OfRequest>('craftingRequests:completeRequest'),
  markReady: order<OfRequest>('craftingRequests:markReadyToCollect'),
  confirmCollection: order<OfRequest>('craftingRequests:confirmCollection'),
};
