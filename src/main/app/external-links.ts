import { buildSettings } from '@/shared/build-settings';
import type { ExternalLinkId } from '@/shared/channels/app';

const page = (path: string) => new URL(path, buildSettings.publicSite).href;

/** The only addresses outside the app that a page can open by itself. */
export const EXTERNAL_LINKS: Record<ExternalLinkId, string> = {
  website: page('/'),
  terms: page('/terms'),
  privacy: page('/privacy'),
  discord: buildSettings.discordInvitation,
  'create-wow-forever-guild': page('/onboarding/create-guild?game=wow-forever&src=desktop_app'),
  'nc-crash-help': new URL('/faq/aion2global?faqNo=7248', buildSettings.gameHelpSite).href,
  'credit-pennon-meter': buildSettings.pennonMeterSource,
  'credit-sorrel-meter': buildSettings.sorrelMeterSource,
  'credit-quillon': buildSettings.quillonSource,
  'credit-corvel': buildSettings.corvelSource,
};
