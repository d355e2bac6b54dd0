import { buildSettings } from '@/shared/build-settings';

/** One kind of data that leaves this PC. */
interface LeavingData {
  what: string;
  to: string;
  when: string;
  detail: string;
}

const ANALYTICS_HOST = new URL(buildSettings.analyticsOrigin).host;

export const LEAVES: readonly LeavingData[] = [
  {
    what: 'Fights you back up',
    to: 'Your Brevane account',
    when: 'When you press Back up',
    detail:
      "Skill totals and timings, buffs, the target's HP over time and, in a party, everyone's names and servers. Only you can see them. While Publish boss fights is on, boss fights also back up on their own and go to the public leaderboard.",
  },
  {
    what: 'Boss fights you publish',
    to: 'Public Armory leaderboard',
    when: 'When you publish, off by default',
    detail:
      'When you press Publish on a fight, or after each dungeon while Publish boss fights is on.',
  },
  {
    what: 'Field boss kills and map times',
    to: 'Brevane',
    when: 'Each kill, and each time you open the map, on by default',
    detail: 'Only the boss, the server and the time, so that your server gets respawn timers.',
  },
  {
    what: 'Your name and server',
    to: "Brevane's Armory",
    when: 'When you fight in a party, or the meter lacks your combat power',
    detail:
      'Only your own character, to show its combat power on a Global server. The answer stays on this PC for 6 hours.',
  },
  {
    what: 'Your character',
    to: 'Brevane',
    when: 'At sign-in and when the game identifies you',
    detail:
      'Name, server and class, so that fights published from the Armory character linked to your account carry a desktop app mark. It is a hint, not proof that the character is yours, and is sent at most once an hour per account and character.',
  },
  {
    what: 'Your characters and what is limited',
    to: 'Your Brevane account',
    when: 'While Track AION 2 damage is on',
    detail:
      'Name, server, class, level, item level and last time online of your AION 2 characters. Of those you play, also what the game limits, such as tickets, Kinah and Abyss Points earned and shop purchases, and when your membership ends. Today shows them to you, and to nobody else.',
  },
  {
    what: 'PvP sessions you share',
    to: 'Your guild',
    when: 'When you press Share',
    detail: 'The map, times and your four totals, never players or HP, until you stop sharing.',
  },
  {
    what: 'Items you loot',
    to: "Brevane's Item Database",
    when: 'The first time Farming shows an item',
    detail:
      "Only the item's number, to show its name and icon. The answer stays on this PC, and so do your farming sessions.",
  },
  {
    what: 'Usage data',
    to: `${ANALYTICS_HOST}, our analytics`,
    when: 'On by default',
    detail:
      'Which screens and features you use, linked to your account. Never fights or character names.',
  },
  {
    what: 'Bug reports',
    to: 'Only where you send them',
    when: 'When you save and send one',
    detail:
      'You save them in Debug and send them yourself. They hold recent game traffic, including character names and in-game text.',
  },
];
