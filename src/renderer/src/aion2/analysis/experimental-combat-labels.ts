export const experimentalCombatLabels = {
  enabled: 'Enabled for testing · Awaiting game-log validation',
  legacy: 'This fight predates experimental capture. Record a new fight to populate this view.',
  partial:
    'The observation limit was reached. These figures are partial. Use the raw combat log for the complete recorded interval.',
  empty: 'No matching observations were captured in this fight.',
  observations: 'observations',
  sent: 'sent',
  incoming: 'incoming amount',
  received: 'restoration received',
  own: 'You',
  party: 'Party member',
  player: 'Player',
  npc: 'NPC',
  unknown: 'Unknown',
  time: 'Time',
  direction: 'Source → recipient',
  observation: 'Observation',
  code: 'Code',
  amount: 'Amount / HP',
  duration: 'Duration / flags',
  restoration: 'Restoration',
  reset: 'HP reset · not counted',
  periodic: 'Periodic amount',
  direct: 'Direct amount',
  effect: 'Effect applied',
  hp: 'Remaining HP',
  death: 'Death signal',
  combat: 'Combat signal',
  healing:
    'Amounts between members of your party, experimental. Heals, regeneration and shield capacity are not yet told apart. Effective healing and overheal are unknown.',
  defense:
    'Incoming amounts and HP, experimental. Restoration may include shields. Mitigation, absorbed damage and shield consumption are not yet distinguished.',
  support:
    'Observed effect applications, experimental. Codes and durations are retained. Buff, debuff, cleanse and interrupt meanings need game logs.',
  pvp: 'Player-directed amounts, experimental. Direction is observed; hostility, faction and PvP mode are unverified. Restoration stays in Healing.',
};

export type ExperimentalCombatLabels = typeof experimentalCombatLabels;
