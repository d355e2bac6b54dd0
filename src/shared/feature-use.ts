import { maybe, named, oneOf, record, text, where } from './readers';

/** The places of the main window whose visits are counted. */
export const DESKTOP_SCREENS = [
  'home',
  'today',
  'guides',
  'armory',
  'new-character',
  'activities',
  'loot',
  'character',
  'notifications',
  'activity-history',
  'leave-of-absence',
  'leave-request',
  'loot-history',
  'quests',
  'market',
  'addons',
  'guild:roster',
  'guild:rankings',
  'guild:crafting',
  'guild:groups',
  'guild:map',
  'guild:applications',
  'guild:reports',
  'overlay',
  'raid-report',
  'account',
  'combat',
  'character:attendance',
  'character:rewards',
  'character:history',
  'character:wishlist',
  'character:details',
] as const;

export type DesktopScreen = (typeof DESKTOP_SCREENS)[number];

/** Everything that counts as using a feature. */
export const DESKTOP_FEATURE_ACTIONS = {
  activities: ['responded'],
  overlay_alert: ['activity_responded', 'bid_placed', 'rolled', 'opened_in_app'],
  overlay_panel: ['opened', 'activity_responded'],
  overlay_tool: ['opened'],
  overlay_settings: ['mode_off', 'mode_playing', 'mode_always', 'preview'],
  overlay_game: ['detected'],
  fights_window: ['opened', 'fight_opened', 'backed_up', 'log_copied', 'log_revealed'],
  system_notification: ['shown', 'opened'],
  addon: ['installed', 'install_failed'],
  roster: ['published'],
  raid_report: ['uploaded'],
  account: [
    'signed_in',
    'signed_out',
    'support_info_copied',
    'debug_log_revealed',
    'discord_opened',
  ],
  onboarding: ['tour_started', 'tour_completed', 'tour_skipped', 'overlay_guide_shown'],
  damage_meter: [
    'setup_opened',
    'hud_shown',
    'prompt_dismissed',
    'npcap_install_started',
    'npcap_install_launched',
    'npcap_install_failed',
  ],
  app_updates: ['beta_channel_on', 'beta_channel_off', 'prompt_restarted', 'prompt_dismissed'],
} as const;

const FEATURES = Object.keys(DESKTOP_FEATURE_ACTIONS) as (keyof typeof DESKTOP_FEATURE_ACTIONS)[];

export const validScreen = maybe(named('screen', oneOf(...DESKTOP_SCREENS)));

/** A page's report of a feature use, without anything else that it may carry. */
export const validFeatureUse = maybe(
  named(
    'feature use',
    where(record({ feature: oneOf(...FEATURES), action: text }), ({ feature, action }) =>
      DESKTOP_FEATURE_ACTIONS[feature].some((known) => known === action),
    ),
  ),
);
