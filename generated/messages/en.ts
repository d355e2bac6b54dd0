/** The English texts; their keys and placeholders bind every other language. */
export const en = {
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Skill',
  rezoziradudu_experimental_observation3: 'Observation',
  rezoziradudu_experimental_time3: 'Time',
  rezoziradudu_history_damage3: 'Damage',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    "Whole fight. Rates count damage events, including DoT, which folds under its skill. Party averages pool all players' events. Deltas are percentage points. Multi-hit counts events with repeats; Extra hits counts repeats per 100 events and can exceed 100%. Flags remain provisional.",
  rezoziradudu_skillperformance_comparison4: 'Skill damage and party modifier comparison',
  rezoziradudu_skillperformance_nodamage5: 'No skill damage was recorded.',
  rezoziradudu_skillperformance_share4: 'Share',
  rezoziradudu_skillperformance_partyshare5: 'Party share',
  rezoziradudu_skillperformance_hits4: 'Hits',
  rezoziradudu_skillperformance_events4: 'Events',
  rezoziradudu_skillperformance_crit4: 'Crit',
  rezoziradudu_skillperformance_perfect4: 'Perfect',
  rezoziradudu_skillperformance_double4: 'Double',
  rezoziradudu_skillperformance_back4: 'Back',
  rezoziradudu_skillperformance_multi4: 'Multi-hit',
  rezoziradudu_skillperformance_extra4: 'Extra hits',
  rezoziradudu_skillperformance_sortby5: 'Sort by {label}',
  rezoziradudu_skillperformance_deltahelp5: '{modifier} minus the event-weighted party average',
  rezoziradudu_skillperformance_nocomparison5: 'No comparison',
  rezoziradudu_skillperformance_partytotal5: 'Party total / rates',
  rezoziradudu_skillperformance_direct4: 'Direct',
  rezoziradudu_skillperformance_show4: 'Show',
  rezoziradudu_skillperformance_hide4: 'Hide',
  rezoziradudu_skillperformance_toggleparts5: '{action} direct and DoT damage of {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Skill cast timeline',
  rezoziradudu_skillperformance_activations4: 'Skill activations and cooldown gaps',
  rezoziradudu_skillperformance_timelinehelp5:
    'Active skill messages, not damage ticks. Some skills send secondary stages. Gray lines show gaps; amber spans show time ready before the next cast or fight end. Cooldown updates replace earlier cast timers. No timer means unknown readiness.',
  rezoziradudu_skillperformance_cooldownonly5: 'Cooldown starts only',
  rezoziradudu_skillperformance_incomplete4:
    'Capture is incomplete. Missed-cooldown totals are unavailable.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Cast timers are provisional; local hotbar updates confirm resets and reductions. Known variants share cooldown timers. Charge availability, target access and deliberate holds remain unknown.',
  rezoziradudu_skillperformance_notiming5:
    'No cast timing was recorded. Older fights may predate cast capture.',
  rezoziradudu_skillperformance_nocasts5: 'No cast or cooldown messages were recorded.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} activation · {rate} post-pull/s',
    other: '{count} activations · {rate} post-pull/s',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} cooldown start · {rate} post-pull/s',
    other: '{count} cooldown starts · {rate} post-pull/s',
  },
  rezoziradudu_skillperformance_unusedready5: 'Unused ready: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · provisional',
  rezoziradudu_skillperformance_castgap5: 'Cast gap {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Unused ready {start} to {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} at {time}',
  rezoziradudu_skillperformance_activation4: 'activation',
  rezoziradudu_skillperformance_cooldownstart5: 'cooldown start',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'gap {time}',
  rezoziradudu_skillperformance_firstcast5: 'first cast',
  rezoziradudu_skillperformance_selectedcast5: '{name} activation at {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Gap since previous activation: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'First recorded activation.',
  rezoziradudu_skillperformance_allgaps5: 'All activation gaps and cooldown updates',
  rezoziradudu_skillperformance_duration4: 'Duration',
  rezoziradudu_skillperformance_gap4: 'Activation gap',
  rezoziradudu_skillperformance_interval4: '{start} to {end}',
  rezoziradudu_skillperformance_update4: 'Cooldown update',
  rezoziradudu_skillperformance_remaining4: '{time} remaining',

  // Trade board: tabs, search and list
  market_available1: 'Available',
  market_mine1: 'My offers',
  market_offers1: 'Offers',
  market_newoffer2: 'New offer',
  market_search1: 'Search items…',
  market_loading1: 'Loading offers…',
  market_loadfailed2: 'Couldn’t load offers.',
  market_retry1: 'Retry',
  market_emptytitle2: 'No offers yet',
  market_empty1: 'No offers yet. Share something your guild could use.',
  market_nomatches2: 'No matching items',
  market_clear1: 'Clear search',

  // Trade board: state of an offer
  market_daysleft2: '{count}d left',
  market_hoursleft2: '{count}h left',
  market_delivered1: 'Delivered',
  market_withdrawn1: 'Withdrawn',
  market_expired1: 'Expired',
  market_interestedcount2: '{count} interested',
  market_interesteddone2: 'Interested',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Copied from WoW',
  market_reviewoffer2: 'Review offer',
  market_dismiss1: 'Dismiss',

  // Trade board: terms of an offer
  market_offertype2: 'Offer',
  market_sale1: 'Sell',
  market_trade1: 'Swap',
  market_gift1: 'Free to guild',
  market_quantity1: 'Quantity',
  market_price1: 'Price per item',
  market_stacktotallabel3: 'Total for {quantity}',
  market_peritem2: 'each',
  market_stacktotal2: 'total',
  market_wantinreturn3: 'Wanted in return',
  market_notelabel2: 'Note',
  market_note1: 'Note (optional)',
  market_noteplaceholdertrade3: 'What do you want for it?',

  // Trade board: money
  market_goldamount2: '{count} gold',
  market_silveramount2: '{count} silver',
  market_copperamount2: '{count} copper',
  market_gold1: 'Gold',
  market_silver1: 'Silver',

  // Trade board: new offer
  market_codelabel2: 'Item code',
  market_codeplaceholder2: 'Paste the code here (Ctrl+V)',
  market_paste1: 'Paste from clipboard',
  market_clipboardunavailable2: 'Couldn’t read the clipboard. Click the field and press Ctrl+V.',
  market_nothingcopied2:
    'Your clipboard has no item code. In WoW, Alt+click the item in your bags and press Ctrl+C.',
  market_invalidcode2:
    'That isn’t a Brevane item code. In WoW, Alt+click the item in your bags again.',
  market_wrongcharacter2: 'Follow {name} in WoW or switch your active character before importing.',
  market_fromcharacter2: 'From {name} · up to {quantity}',
  market_changeitem2: 'Change item',
  market_publishhelp2: 'Your guild sees it for 7 days. You arrange the trade in WoW.',
  market_publish1: 'Publish offer',
  market_publishing1: 'Publishing…',

  // Trade board: publishing
  market_importfirst2: 'Import an item first',
  market_quantityrange2: 'Choose a whole quantity between 1 and {maximum}.',
  market_pricerequired2: 'Enter a price, or choose Swap or Free to guild.',
  market_pricetoohigh3: 'That total is more gold than WoW allows. Lower the price or quantity.',
  market_publishfailed2: 'Couldn’t publish your offer. Your draft is still here, try again.',
  market_published1: 'Offer published. Your guild can now see it.',

  // Trade board: interest and whispers
  market_interested1: 'I’m interested',
  market_interesthelp2:
    '{name} sees you in their interested list and can whisper you in WoW. Nothing is reserved.',
  market_removeinterest2: 'Remove interest',
  market_interestnote2: '{name} can whisper you in WoW. Nothing is reserved.',
  market_interestedheading2: 'Interested',
  market_nointerest2: 'Nobody yet. Guildmates who click I’m interested show up here.',
  market_contacthelp2:
    'Whisper them in WoW to arrange the trade. Interest doesn’t reserve the item.',
  market_copywhisper2: 'Copy whisper',
  market_copied1: 'Copied',
  market_copyfailed2: 'Couldn’t copy. Whisper {name} in WoW.',
  market_whispertoseller3: '/w {name} Hi! I’m interested in your {item} on the trade board.',
  market_whispertobuyer3: '/w {name} Hi! About my {item} on the trade board.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Mark delivered',
  market_deliverednotice2: 'Marked delivered.',
  market_withdrawconfirm2: 'Withdraw {name}’s {item}? Guildmates won’t see it anymore.',
  market_withdrawnnotice2: 'Offer withdrawn.',
  market_actionfailed2: 'Couldn’t save that. Try again.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Gear',
  wowcharactersheet_refresh3: 'Refresh',
  wowcharactersheet_refreshing3: 'Updating from Battle.net…',
  wowcharactersheet_updated3: 'Updated {time}',
  wowcharactersheet_retryat4: 'You can check again {time}.',
  wowcharactersheet_fetching3: 'Getting gear from Battle.net…',
  wowcharactersheet_refreshfailed4:
    "Battle.net didn't answer the last update. Showing the gear from before.",
  wowcharactersheet_unavailable3:
    "Battle.net isn't answering right now. Try Refresh in a few minutes.",
  wowcharactersheet_notfound4:
    'Battle.net has no character named {name} in this region. The name has to match the game, surname included.',
  wowcharactersheet_notfoundothers5: 'Only the player can rename the character.',
  wowcharactersheet_noregion4:
    "Set the guild's region in its settings, so Battle.net knows where to find this character.",
  wowcharactersheet_nocharacterregion5:
    "Choose this character's region to get their gear from Battle.net.",

  // Character sheet: facts
  wowcharactersheet_identity3: 'Level {level} {race} {className}',
  wowcharactersheet_talentstitle4: 'In-game talents',
  wowcharactersheet_itemlevel4: 'Average ilvl',
  wowcharactersheet_enchants3: 'Enchants',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Head',
  wowcharactersheet_slotneck4: 'Neck',
  wowcharactersheet_slotshoulder4: 'Shoulder',
  wowcharactersheet_slotback4: 'Back',
  wowcharactersheet_slotchest4: 'Chest',
  wowcharactersheet_slotshirt4: 'Shirt',
  wowcharactersheet_slottabard4: 'Tabard',
  wowcharactersheet_slotwrist4: 'Wrist',
  wowcharactersheet_slothands4: 'Hands',
  wowcharactersheet_slotwaist4: 'Waist',
  wowcharactersheet_slotlegs4: 'Legs',
  wowcharactersheet_slotfeet4: 'Feet',
  wowcharactersheet_slotfinger4: 'Finger',
  wowcharactersheet_slottrinket4: 'Trinket',
  wowcharactersheet_slotmainhand5: 'Main Hand',
  wowcharactersheet_slotoffhand5: 'Off Hand',
  wowcharactersheet_slotranged4: 'Ranged',
  wowcharactersheet_slotammo4: 'Ammo',
  wowcharactersheet_itemlevelshort5: 'ilvl {level}',
  wowcharactersheet_renderalt4: '{name} in game',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Health',
  wowcharactersheet_statpower4: 'Power',
  wowcharactersheet_statstrength4: 'Strength',
  wowcharactersheet_statagility4: 'Agility',
  wowcharactersheet_statstamina4: 'Stamina',
  wowcharactersheet_statintellect4: 'Intellect',
  wowcharactersheet_statspirit4: 'Spirit',
  wowcharactersheet_statarmor4: 'Armor',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Melee',
  wowcharactersheet_statsranged4: 'Ranged',
  wowcharactersheet_statsspell4: 'Spell',
  wowcharactersheet_statsdefense4: 'Defense',
  wowcharactersheet_statsresistances4: 'Resistances',
  wowcharactersheet_statdamage4: 'Damage',
  wowcharactersheet_statspeed4: 'Speed',
  wowcharactersheet_statattackpower5: 'Attack power',
  wowcharactersheet_statcrit4: 'Crit chance',
  wowcharactersheet_stathit4: 'Hit chance',
  wowcharactersheet_statspellpower5: 'Spell power',
  wowcharactersheet_stathealing4: 'Healing',
  wowcharactersheet_statmanaregen5: 'Mana regen',
  wowcharactersheet_statdefense4: 'Defense',
  wowcharactersheet_statdodge4: 'Dodge',
  wowcharactersheet_statparry4: 'Parry',
  wowcharactersheet_statblock4: 'Block',
  wowcharactersheet_statfire4: 'Fire',
  wowcharactersheet_statfrost4: 'Frost',
  wowcharactersheet_statshadow4: 'Shadow',
  wowcharactersheet_statnature4: 'Nature',
  wowcharactersheet_statarcane4: 'Arcane',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Item Level {level}',
  wowcharactersheet_armorline4: '{armor} Armor',
  wowcharactersheet_requireslevel4: 'Requires Level {level}',
  wowcharactersheet_sellprice4: 'Sell Price:',
  wowcharactersheet_goldshort4: 'g',
  wowcharactersheet_silvershort4: 's',
  wowcharactersheet_coppershort4: 'c',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'View in 3D',
  wowcharactersheet_viewerretry4: 'Try 3D again',
  wowcharactersheet_viewerfailed4: "The 3D model couldn't load.",
  wowcharactersheet_viewerloading4: 'Loading the 3D model…',
  wowcharactersheet_viewercancel4: 'Cancel',
  wowcharactersheet_viewerframe4: '3D model of {name}',
  wowcharactersheet_viewercontrols4: '3D view controls',
  wowcharactersheet_viewerrotateleft5: 'Rotate left',
  wowcharactersheet_viewerplay4: 'Play animation',
  wowcharactersheet_viewerpause4: 'Pause animation',
  wowcharactersheet_viewerrotateright5: 'Rotate right',
  wowcharactersheet_viewerzoomout5: 'Zoom out',
  wowcharactersheet_viewerzoomin5: 'Zoom in',
  wowcharactersheet_viewerface4: 'Focus on face',
  wowcharactersheet_viewerreset4: 'Reset view',
  wowcharactersheet_viewerclose4: 'Close 3D view',
  wowcharactersheet_viewerhint4:
    'Drag to rotate. Scroll to zoom where you point. Right-drag or Shift-drag to pan.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Soft reserves',
  vantorreservations_loadhelp3: 'Load soft reserves',
  vantorreservations_unconfirmed2:
    'Match the raid and revision in /bv → Raid before awarding loot.',
  vantorreservations_manualimport3:
    'Export the locked raid on the web in Brevane format. Paste the code in /bv import and choose Import locally.',
  vantorreservations_stagingfailed3: "Couldn't stage reservations. {message}",
  vantorreservations_revision2: 'Revision {revision}',
  vantorreservations_unconfirmedstatus3: 'Unconfirmed in WoW',
  vantorreservations_staged2: 'Run /reload in WoW',

  // Shared controls
  common_controls_clear1: 'Clear',
  common_unknown1: 'Unknown',
  ui_dialog_close2: 'Close',
  ui_slider_value2: 'Value',
  datatable_workspace_clearsearch3: 'Clear search',
} as const;
