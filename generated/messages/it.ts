/*
 * Supplies the Italian interface wording as one object of message keys and texts, returned by a
 * function that takes no input and reads no shared state. Each call creates a new object, so
 * changing one result does not affect the next. Values are strings, apart from the activation and
 * cooldown-start counters, which hold "one" and "other" forms for the consumer to choose between.
 * Placeholders in braces are returned unfilled, and a misspelt one would still compile as long as
 * the value is typed as a plain string. The imported type serves only compile-time checking.
 */
import type { Translation } from './message';

/**
 * Word order is free around placeholders, but their names are not: "{race} {className} di livello
 * {level}" puts the level last and still needs all three values. Fragments are cased for their
 * position, so Mostra and Nascondi suit the start of "{action} danni diretti e DoT di {name}",
 * while attivazione and inizio ricarica are lowercase to follow the colon in "{name}: {type} a
 * {time}". Renaming a button means updating texts that quote it, such as Mi interessa, Aggiorna,
 * Scambia and Gratis alla gilda. The skill help likewise explains Colpi extra by name: 120 repeats
 * over 100 events give 120%, so values above 100% are valid.
 */
export const it = (): Translation => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Abilità',
  rezoziradudu_experimental_observation3: 'Osservazione',
  rezoziradudu_experimental_time3: 'Tempo',
  rezoziradudu_history_damage3: 'Danni',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Intero scontro. Le percentuali contano gli eventi di danno, inclusi i DoT sotto la relativa abilità. Le medie del gruppo uniscono gli eventi di tutti i giocatori. Le differenze sono punti percentuali. Colpi multipli conta eventi con ripetizioni; Colpi extra conta ripetizioni ogni 100 eventi e può superare il 100%. Gli indicatori restano provvisori.',
  rezoziradudu_skillperformance_comparison4:
    'Danni delle abilità e confronto dei modificatori del gruppo',
  rezoziradudu_skillperformance_nodamage5: 'Nessun danno da abilità registrato.',
  rezoziradudu_skillperformance_share4: 'Quota',
  rezoziradudu_skillperformance_partyshare5: 'Quota del gruppo',
  rezoziradudu_skillperformance_hits4: 'Colpi',
  rezoziradudu_skillperformance_events4: 'Eventi',
  rezoziradudu_skillperformance_crit4: 'Critico',
  rezoziradudu_skillperformance_perfect4: 'Perfetto',
  rezoziradudu_skillperformance_double4: 'Doppio',
  rezoziradudu_skillperformance_back4: 'Alle spalle',
  rezoziradudu_skillperformance_multi4: 'Colpi multipli',
  rezoziradudu_skillperformance_extra4: 'Colpi extra',
  rezoziradudu_skillperformance_sortby5: 'Ordina per {label}',
  rezoziradudu_skillperformance_deltahelp5:
    '{modifier} meno la media del gruppo ponderata per eventi',
  rezoziradudu_skillperformance_nocomparison5: 'Nessun confronto',
  rezoziradudu_skillperformance_partytotal5: 'Totale gruppo / percentuali',
  rezoziradudu_skillperformance_direct4: 'Diretti',
  rezoziradudu_skillperformance_show4: 'Mostra',
  rezoziradudu_skillperformance_hide4: 'Nascondi',
  rezoziradudu_skillperformance_toggleparts5: '{action} danni diretti e DoT di {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Cronologia dei lanci delle abilità',
  rezoziradudu_skillperformance_activations4: 'Attivazioni delle abilità e intervalli di ricarica',
  rezoziradudu_skillperformance_timelinehelp5:
    'Messaggi di abilità attive, non tick di danno. Alcune inviano fasi secondarie. Le linee grigie mostrano gli intervalli; le fasce ambra mostrano il tempo disponibile prima del prossimo uso o della fine dello scontro. Gli aggiornamenti di ricarica sostituiscono i timer precedenti. Senza timer la disponibilità è sconosciuta.',
  rezoziradudu_skillperformance_cooldownonly5: 'Solo inizi di ricarica',
  rezoziradudu_skillperformance_incomplete4:
    'La cattura è incompleta. I totali delle ricariche non sfruttate non sono disponibili.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'I timer sono provvisori; gli aggiornamenti della barra locale confermano azzeramenti e riduzioni. Le varianti note condividono le ricariche. Cariche disponibili, accesso al bersaglio e attese volontarie restano sconosciuti.',
  rezoziradudu_skillperformance_notiming5:
    'Nessun tempo di lancio registrato. Gli scontri meno recenti possono precedere questa cattura.',
  rezoziradudu_skillperformance_nocasts5: 'Nessun messaggio di lancio o ricarica registrato.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} attivazione · {rate}/s dopo il pull',
    other: '{count} attivazioni · {rate}/s dopo il pull',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} inizio ricarica · {rate}/s dopo il pull',
    other: '{count} inizi ricarica · {rate}/s dopo il pull',
  },
  rezoziradudu_skillperformance_unusedready5: 'Tempo disponibile inutilizzato: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · provvisorio',
  rezoziradudu_skillperformance_castgap5: 'Intervallo di lancio {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Disponibile inutilizzato da {start} a {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} a {time}',
  rezoziradudu_skillperformance_activation4: 'attivazione',
  rezoziradudu_skillperformance_cooldownstart5: 'inizio ricarica',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'intervallo {time}',
  rezoziradudu_skillperformance_firstcast5: 'primo lancio',
  rezoziradudu_skillperformance_selectedcast5: 'Attivazione di {name} a {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Intervallo dall’attivazione precedente: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Prima attivazione registrata.',
  rezoziradudu_skillperformance_allgaps5:
    'Tutti gli intervalli di attivazione e gli aggiornamenti di ricarica',
  rezoziradudu_skillperformance_duration4: 'Durata',
  rezoziradudu_skillperformance_gap4: 'Intervallo di attivazione',
  rezoziradudu_skillperformance_interval4: '{start} a {end}',
  rezoziradudu_skillperformance_update4: 'Aggiornamento ricarica',
  rezoziradudu_skillperformance_remaining4: '{time} rimanente',

  // Trade board: tabs, search and list
  market_available1: 'Disponibile',
  market_mine1: 'Le mie offerte',
  market_offers1: 'Offerte',
  market_newoffer2: 'Nuova offerta',
  market_search1: 'Cerca oggetti…',
  market_loading1: 'Caricamento offerte…',
  market_loadfailed2: 'Impossibile caricare le offerte.',
  market_retry1: 'Riprova',
  market_emptytitle2: 'Ancora nessuna offerta',
  market_empty1: 'Ancora nessuna offerta. Condividi qualcosa di utile per la tua gilda.',
  market_nomatches2: 'Nessun oggetto corrispondente',
  market_clear1: 'Cancella ricerca',

  // Trade board: state of an offer
  market_daysleft2: '{count} g rimanenti',
  market_hoursleft2: '{count} h rimanenti',
  market_delivered1: 'Consegnato',
  market_withdrawn1: 'Ritirato',
  market_expired1: 'Scaduto',
  market_interestedcount2: '{count} interessati',
  market_interesteddone2: 'Interessato',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Copiato da WoW',
  market_reviewoffer2: 'Controlla offerta',
  market_dismiss1: 'Chiudi',

  // Trade board: terms of an offer
  market_offertype2: 'Offerta',
  market_sale1: 'Vendi',
  market_trade1: 'Scambia',
  market_gift1: 'Gratis alla gilda',
  market_quantity1: 'Quantità',
  market_price1: 'Prezzo per oggetto',
  market_stacktotallabel3: 'Totale per {quantity}',
  market_peritem2: 'ciascuno',
  market_stacktotal2: 'totale',
  market_wantinreturn3: 'Richiesto in cambio',
  market_notelabel2: 'Nota',
  market_note1: 'Nota (facoltativa)',
  market_noteplaceholdertrade3: 'Cosa vuoi in cambio?',

  // Trade board: money
  market_goldamount2: '{count} oro',
  market_silveramount2: '{count} argento',
  market_copperamount2: '{count} rame',
  market_gold1: 'Oro',
  market_silver1: 'Argento',

  // Trade board: new offer
  market_codelabel2: 'Codice oggetto',
  market_codeplaceholder2: 'Incolla il codice qui (Ctrl+V)',
  market_paste1: 'Incolla dagli appunti',
  market_clipboardunavailable2:
    'Impossibile leggere gli appunti. Fai clic sul campo e premi Ctrl+V.',
  market_nothingcopied2:
    "Negli appunti non c'è un codice oggetto. In WoW, fai Alt+clic sull'oggetto nelle tue borse e premi Ctrl+C.",
  market_invalidcode2:
    "Non è un codice oggetto di Brevane. In WoW, fai di nuovo Alt+clic sull'oggetto nelle tue borse.",
  market_wrongcharacter2: 'Segui {name} in WoW o cambia il personaggio attivo prima di importare.',
  market_fromcharacter2: 'Da {name} · fino a {quantity}',
  market_changeitem2: 'Cambia oggetto',
  market_publishhelp2: 'La tua gilda la vede per 7 giorni. Organizza lo scambio in WoW.',
  market_publish1: 'Pubblica offerta',
  market_publishing1: 'Pubblicazione…',

  // Trade board: publishing
  market_importfirst2: 'Importa prima un oggetto',
  market_quantityrange2: 'Scegli una quantità intera tra 1 e {maximum}.',
  market_pricerequired2: 'Inserisci un prezzo o scegli Scambia o Gratis alla gilda.',
  market_pricetoohigh3: "Il totale supera l'oro consentito da WoW. Riduci il prezzo o la quantità.",
  market_publishfailed2: "Impossibile pubblicare l'offerta. La bozza è ancora qui, riprova.",
  market_published1: 'Offerta pubblicata. Ora la tua gilda può vederla.',

  // Trade board: interest and whispers
  market_interested1: 'Mi interessa',
  market_interesthelp2:
    "{name} ti vede nell'elenco degli interessati e può scriverti in privato in WoW. Nulla è riservato.",
  market_removeinterest2: 'Rimuovi interesse',
  market_interestnote2: '{name} può scriverti in privato in WoW. Nulla è riservato.',
  market_interestedheading2: 'Interessati',
  market_nointerest2:
    'Ancora nessuno. I compagni di gilda che cliccano su Mi interessa appariranno qui.',
  market_contacthelp2:
    "Scrivi loro in privato in WoW per organizzare lo scambio. L'interesse non riserva l'oggetto.",
  market_copywhisper2: 'Copia messaggio privato',
  market_copied1: 'Copiato',
  market_copyfailed2: 'Impossibile copiare. Scrivi a {name} in privato in WoW.',
  market_whispertoseller3: '/w {name} Ciao! Mi interessa il tuo {item} sulla bacheca scambi.',
  market_whispertobuyer3: '/w {name} Ciao! A proposito del mio {item} sulla bacheca scambi.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Segna come consegnato',
  market_deliverednotice2: 'Segnato come consegnato.',
  market_withdrawconfirm2: 'Ritirare {item} di {name}? I compagni di gilda non lo vedranno più.',
  market_withdrawnnotice2: 'Offerta ritirata.',
  market_actionfailed2: 'Impossibile salvare. Riprova.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Equipaggiamento',
  wowcharactersheet_refresh3: 'Aggiorna',
  wowcharactersheet_refreshing3: 'Aggiornamento da Battle.net…',
  wowcharactersheet_updated3: 'Aggiornato {time}',
  wowcharactersheet_retryat4: 'Puoi controllare di nuovo {time}.',
  wowcharactersheet_fetching3: 'Recupero equipaggiamento da Battle.net…',
  wowcharactersheet_refreshfailed4:
    "Battle.net non ha risposto all'ultimo aggiornamento. Viene mostrato l'equipaggiamento precedente.",
  wowcharactersheet_unavailable3:
    'Battle.net non risponde al momento. Riprova con Aggiorna tra qualche minuto.',
  wowcharactersheet_notfound4:
    'Battle.net non ha personaggi chiamati {name} in questa regione. Il nome deve corrispondere a quello nel gioco, cognome incluso.',
  wowcharactersheet_notfoundothers5: 'Solo il giocatore può rinominare il personaggio.',
  wowcharactersheet_noregion4:
    'Imposta la regione della gilda nelle sue impostazioni, così Battle.net saprà dove trovare questo personaggio.',
  wowcharactersheet_nocharacterregion5:
    'Scegli la regione di questo personaggio per ottenere il suo equipaggiamento da Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: '{race} {className} di livello {level}',
  wowcharactersheet_talentstitle4: 'Talenti in gioco',
  wowcharactersheet_itemlevel4: 'ilvl medio',
  wowcharactersheet_enchants3: 'Incantamenti',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Testa',
  wowcharactersheet_slotneck4: 'Collo',
  wowcharactersheet_slotshoulder4: 'Spalle',
  wowcharactersheet_slotback4: 'Schiena',
  wowcharactersheet_slotchest4: 'Torso',
  wowcharactersheet_slotshirt4: 'Camicia',
  wowcharactersheet_slottabard4: 'Insegna',
  wowcharactersheet_slotwrist4: 'Polsi',
  wowcharactersheet_slothands4: 'Mani',
  wowcharactersheet_slotwaist4: 'Vita',
  wowcharactersheet_slotlegs4: 'Gambe',
  wowcharactersheet_slotfeet4: 'Piedi',
  wowcharactersheet_slotfinger4: 'Dito',
  wowcharactersheet_slottrinket4: 'Monile',
  wowcharactersheet_slotmainhand5: 'Mano primaria',
  wowcharactersheet_slotoffhand5: 'Mano secondaria',
  wowcharactersheet_slotranged4: 'A distanza',
  wowcharactersheet_slotammo4: 'Munizioni',
  wowcharactersheet_itemlevelshort5: 'ilvl {level}',
  wowcharactersheet_renderalt4: '{name} nel gioco',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Salute',
  wowcharactersheet_statpower4: 'Potenza',
  wowcharactersheet_statstrength4: 'Forza',
  wowcharactersheet_statagility4: 'Agilità',
  wowcharactersheet_statstamina4: 'Tempra',
  wowcharactersheet_statintellect4: 'Intelletto',
  wowcharactersheet_statspirit4: 'Spirito',
  wowcharactersheet_statarmor4: 'Armatura',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Mischia',
  wowcharactersheet_statsranged4: 'A distanza',
  wowcharactersheet_statsspell4: 'Magie',
  wowcharactersheet_statsdefense4: 'Difesa',
  wowcharactersheet_statsresistances4: 'Resistenze',
  wowcharactersheet_statdamage4: 'Danni',
  wowcharactersheet_statspeed4: 'Velocità',
  wowcharactersheet_statattackpower5: "Potenza d'attacco",
  wowcharactersheet_statcrit4: 'Probabilità di critico',
  wowcharactersheet_stathit4: 'Probabilità di colpire',
  wowcharactersheet_statspellpower5: 'Potenza magica',
  wowcharactersheet_stathealing4: 'Cure',
  wowcharactersheet_statmanaregen5: 'Rigenerazione mana',
  wowcharactersheet_statdefense4: 'Difesa',
  wowcharactersheet_statdodge4: 'Schivata',
  wowcharactersheet_statparry4: 'Parata',
  wowcharactersheet_statblock4: 'Blocco',
  wowcharactersheet_statfire4: 'Fuoco',
  wowcharactersheet_statfrost4: 'Gelo',
  wowcharactersheet_statshadow4: 'Ombra',
  wowcharactersheet_statnature4: 'Natura',
  wowcharactersheet_statarcane4: 'Arcano',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Livello oggetto {level}',
  wowcharactersheet_armorline4: '{armor} armatura',
  wowcharactersheet_requireslevel4: 'Richiede livello {level}',
  wowcharactersheet_sellprice4: 'Prezzo di vendita:',
  wowcharactersheet_goldshort4: 'o',
  wowcharactersheet_silvershort4: 'a',
  wowcharactersheet_coppershort4: 'r',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Vedi in 3D',
  wowcharactersheet_viewerretry4: 'Riprova in 3D',
  wowcharactersheet_viewerfailed4: 'Impossibile caricare il modello 3D.',
  wowcharactersheet_viewerloading4: 'Caricamento del modello 3D…',
  wowcharactersheet_viewercancel4: 'Annulla',
  wowcharactersheet_viewerframe4: 'Modello 3D di {name}',
  wowcharactersheet_viewercontrols4: 'Controlli della vista 3D',
  wowcharactersheet_viewerrotateleft5: 'Ruota a sinistra',
  wowcharactersheet_viewerplay4: "Riproduci l'animazione",
  wowcharactersheet_viewerpause4: "Metti in pausa l'animazione",
  wowcharactersheet_viewerrotateright5: 'Ruota a destra',
  wowcharactersheet_viewerzoomout5: 'Riduci',
  wowcharactersheet_viewerzoomin5: 'Ingrandisci',
  wowcharactersheet_viewerface4: 'Inquadra il volto',
  wowcharactersheet_viewerreset4: 'Ripristina vista',
  wowcharactersheet_viewerclose4: 'Chiudi vista 3D',
  wowcharactersheet_viewerhint4:
    'Trascina per ruotare. Scorri per ingrandire dove punti. Trascina con il tasto destro o Maiusc per spostare.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Prenotazioni flessibili',
  vantorreservations_loadhelp3: 'Carica prenotazioni',
  vantorreservations_unconfirmed2:
    'Controlla incursione e revisione in /bv → Raid prima di assegnare il bottino.',
  vantorreservations_manualimport3:
    'Esporta l’incursione bloccata dal sito in formato Brevane. Incolla il codice in /bv import e scegli Import locally.',
  vantorreservations_stagingfailed3: 'Impossibile preparare le prenotazioni. {message}',
  vantorreservations_revision2: 'Revisione {revision}',
  vantorreservations_unconfirmedstatus3: 'Da confermare in WoW',
  vantorreservations_staged2: 'Digita /reload in WoW',

  // Shared controls
  common_controls_clear1: 'Cancella',
  common_unknown1: 'Sconosciuto',
  ui_dialog_close2: 'Chiudi',
  ui_slider_value2: 'Valore',
  datatable_workspace_clearsearch3: 'Cancella ricerca',
});
