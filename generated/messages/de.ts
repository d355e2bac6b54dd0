/*
 * Supplies the German interface texts as one flat table, keyed by the same message names as the
 * English one. Nothing is formatted here: the values are plain strings with named slots in braces,
 * or a pair of singular and plural strings where a count changes the wording. The table sits
 * behind a function, so the object is built when that function is called and each call yields a
 * new one, unlike the English table, which is a constant built on load. The import is type-only
 * and vanishes at run time, leaving this module with no run-time dependency.
 */
import type { Translation } from './message';

/**
 * The return type checks the literal against Translation, so keys must follow the English table.
 * Slots may move within a sentence, but their names must stay. In toggleparts5 the action comes
 * last, which is why show4 and hide4 are lower case: {name} = Feuerball and {action} = anzeigen
 * give "Direkten und DoT-Schaden von Feuerball anzeigen". Some texts quote other labels and must
 * change with them: pricerequired2 repeats trade1 and gift1, and nointerest2 repeats interested1.
 * Commands such as /w, /reload and /bv stay untranslated, as does "Import locally". With a count
 * of 1, the "one" form reads "1 Aktivierung", while "other" reads "2 Aktivierungen".
 */
export const de = (): Translation => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Skill',
  rezoziradudu_experimental_observation3: 'Beobachtung',
  rezoziradudu_experimental_time3: 'Zeit',
  rezoziradudu_history_damage3: 'Schaden',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Gesamter Kampf. Raten zählen Schadensereignisse einschließlich DoT unter der jeweiligen Fertigkeit. Gruppendurchschnitte bündeln die Ereignisse aller Spieler. Abweichungen sind Prozentpunkte. Mehrfachtreffer zählt Ereignisse mit Wiederholungen; Zusatztreffer zählt Wiederholungen pro 100 Ereignisse und kann 100 % übersteigen. Die Kennzeichnungen sind vorläufig.',
  rezoziradudu_skillperformance_comparison4:
    'Fertigkeitsschaden und Vergleich der Gruppenmodifikatoren',
  rezoziradudu_skillperformance_nodamage5: 'Es wurde kein Fertigkeitsschaden aufgezeichnet.',
  rezoziradudu_skillperformance_share4: 'Anteil',
  rezoziradudu_skillperformance_partyshare5: 'Gruppenanteil',
  rezoziradudu_skillperformance_hits4: 'Treffer',
  rezoziradudu_skillperformance_events4: 'Ereignisse',
  rezoziradudu_skillperformance_crit4: 'Kritisch',
  rezoziradudu_skillperformance_perfect4: 'Perfekt',
  rezoziradudu_skillperformance_double4: 'Doppelt',
  rezoziradudu_skillperformance_back4: 'Von hinten',
  rezoziradudu_skillperformance_multi4: 'Mehrfachtreffer',
  rezoziradudu_skillperformance_extra4: 'Zusatztreffer',
  rezoziradudu_skillperformance_sortby5: 'Nach {label} sortieren',
  rezoziradudu_skillperformance_deltahelp5:
    '{modifier} abzüglich des ereignisgewichteten Gruppendurchschnitts',
  rezoziradudu_skillperformance_nocomparison5: 'Kein Vergleich',
  rezoziradudu_skillperformance_partytotal5: 'Gruppensumme / Raten',
  rezoziradudu_skillperformance_direct4: 'Direkt',
  rezoziradudu_skillperformance_show4: 'anzeigen',
  rezoziradudu_skillperformance_hide4: 'ausblenden',
  rezoziradudu_skillperformance_toggleparts5: 'Direkten und DoT-Schaden von {name} {action}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Fertigkeitszeitleiste',
  rezoziradudu_skillperformance_activations4: 'Fertigkeitsaktivierungen und Abklinglücken',
  rezoziradudu_skillperformance_timelinehelp5:
    'Meldungen aktiver Fertigkeiten, keine Schadensticks. Manche Fertigkeiten senden weitere Phasen. Graue Linien zeigen Lücken; bernsteinfarbene Abschnitte zeigen die Bereitschaft vor dem nächsten Einsatz oder Kampfende. Abklingupdates ersetzen frühere Timer. Ohne Timer ist die Bereitschaft unbekannt.',
  rezoziradudu_skillperformance_cooldownonly5: 'Nur Abklingstarts',
  rezoziradudu_skillperformance_incomplete4:
    'Die Aufzeichnung ist unvollständig. Summen verpasster Abklingzeiten sind nicht verfügbar.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Wirktimer sind vorläufig; lokale Aktionsleistenupdates bestätigen Resets und Verkürzungen. Bekannte Varianten teilen sich Abklingzeiten. Verfügbare Aufladungen, Erreichbarkeit des Ziels und bewusstes Zurückhalten bleiben unbekannt.',
  rezoziradudu_skillperformance_notiming5:
    'Es wurden keine Wirkzeiten aufgezeichnet. Ältere Kämpfe können aus der Zeit vor dieser Erfassung stammen.',
  rezoziradudu_skillperformance_nocasts5:
    'Es wurden keine Wirk- oder Abklingmeldungen aufgezeichnet.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} Aktivierung · {rate}/s nach Pull',
    other: '{count} Aktivierungen · {rate}/s nach Pull',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} Abklingstart · {rate}/s nach Pull',
    other: '{count} Abklingstarts · {rate}/s nach Pull',
  },
  rezoziradudu_skillperformance_unusedready5: 'Ungenutzte Bereitschaft: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · vorläufig',
  rezoziradudu_skillperformance_castgap5: 'Wirklücke {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Ungenutzt bereit von {start} bis {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} bei {time}',
  rezoziradudu_skillperformance_activation4: 'Aktivierung',
  rezoziradudu_skillperformance_cooldownstart5: 'Abklingstart',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'Lücke {time}',
  rezoziradudu_skillperformance_firstcast5: 'erster Einsatz',
  rezoziradudu_skillperformance_selectedcast5: 'Aktivierung von {name} bei {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Lücke seit letzter Aktivierung: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Erste aufgezeichnete Aktivierung.',
  rezoziradudu_skillperformance_allgaps5: 'Alle Aktivierungslücken und Abklingupdates',
  rezoziradudu_skillperformance_duration4: 'Dauer',
  rezoziradudu_skillperformance_gap4: 'Aktivierungslücke',
  rezoziradudu_skillperformance_interval4: '{start} bis {end}',
  rezoziradudu_skillperformance_update4: 'Abklingupdate',
  rezoziradudu_skillperformance_remaining4: '{time} verbleibend',

  // Trade board: tabs, search and list
  market_available1: 'Verfügbar',
  market_mine1: 'Meine Angebote',
  market_offers1: 'Angebote',
  market_newoffer2: 'Neues Angebot',
  market_search1: 'Gegenstände suchen…',
  market_loading1: 'Angebote werden geladen…',
  market_loadfailed2: 'Angebote konnten nicht geladen werden.',
  market_retry1: 'Erneut versuchen',
  market_emptytitle2: 'Noch keine Angebote',
  market_empty1: 'Noch keine Angebote. Teile etwas, das deine Gilde gebrauchen kann.',
  market_nomatches2: 'Keine passenden Gegenstände',
  market_clear1: 'Suche leeren',

  // Trade board: state of an offer
  market_daysleft2: 'Noch {count} T',
  market_hoursleft2: 'Noch {count} h',
  market_delivered1: 'Übergeben',
  market_withdrawn1: 'Zurückgezogen',
  market_expired1: 'Abgelaufen',
  market_interestedcount2: '{count} interessiert',
  market_interesteddone2: 'Interessiert',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Aus WoW kopiert',
  market_reviewoffer2: 'Angebot prüfen',
  market_dismiss1: 'Verwerfen',

  // Trade board: terms of an offer
  market_offertype2: 'Angebot',
  market_sale1: 'Verkaufen',
  market_trade1: 'Tauschen',
  market_gift1: 'Kostenlos für die Gilde',
  market_quantity1: 'Menge',
  market_price1: 'Preis pro Gegenstand',
  market_stacktotallabel3: 'Gesamtpreis für {quantity}',
  market_peritem2: 'pro Stück',
  market_stacktotal2: 'gesamt',
  market_wantinreturn3: 'Gewünschte Gegenleistung',
  market_notelabel2: 'Notiz',
  market_note1: 'Notiz (optional)',
  market_noteplaceholdertrade3: 'Was möchtest du dafür?',

  // Trade board: money
  market_goldamount2: '{count} Gold',
  market_silveramount2: '{count} Silber',
  market_copperamount2: '{count} Kupfer',
  market_gold1: 'Gold',
  market_silver1: 'Silber',

  // Trade board: new offer
  market_codelabel2: 'Gegenstandscode',
  market_codeplaceholder2: 'Code hier einfügen (Ctrl+V)',
  market_paste1: 'Aus der Zwischenablage einfügen',
  market_clipboardunavailable2:
    'Die Zwischenablage konnte nicht gelesen werden. Klicke in das Feld und drücke Ctrl+V.',
  market_nothingcopied2:
    'Deine Zwischenablage enthält keinen Gegenstandscode. Klicke in WoW mit Alt+Klick auf den Gegenstand in deinen Taschen und drücke Ctrl+C.',
  market_invalidcode2:
    'Das ist kein Gegenstandscode von Brevane. Klicke in WoW erneut mit Alt+Klick auf den Gegenstand in deinen Taschen.',
  market_wrongcharacter2:
    'Folge {name} in WoW oder wechsle vor dem Import deinen aktiven Charakter.',
  market_fromcharacter2: 'Von {name} · bis zu {quantity}',
  market_changeitem2: 'Wechseln',
  market_publishhelp2: 'Deine Gilde sieht es 7 Tage lang. Den Handel vereinbarst du in WoW.',
  market_publish1: 'Angebot veröffentlichen',
  market_publishing1: 'Wird veröffentlicht…',

  // Trade board: publishing
  market_importfirst2: 'Importiere zuerst einen Gegenstand',
  market_quantityrange2: 'Wähle eine ganze Menge zwischen 1 und {maximum}.',
  market_pricerequired2: 'Gib einen Preis ein oder wähle Tauschen oder Kostenlos für die Gilde.',
  market_pricetoohigh3:
    'Die Gesamtsumme übersteigt das Goldlimit von WoW. Senke den Preis oder die Menge.',
  market_publishfailed2:
    'Dein Angebot konnte nicht veröffentlicht werden. Dein Entwurf ist noch da, versuche es erneut.',
  market_published1: 'Angebot veröffentlicht. Deine Gilde kann es jetzt sehen.',

  // Trade board: interest and whispers
  market_interested1: 'Ich bin interessiert',
  market_interesthelp2:
    '{name} sieht dich in der Interessentenliste und kann dich in WoW anflüstern. Nichts ist reserviert.',
  market_removeinterest2: 'Interesse zurückziehen',
  market_interestnote2: '{name} kann dich in WoW anflüstern. Nichts ist reserviert.',
  market_interestedheading2: 'Interessenten',
  market_nointerest2:
    'Noch niemand. Gildenmitglieder, die auf Ich bin interessiert klicken, erscheinen hier.',
  market_contacthelp2:
    'Flüstere ihnen in WoW, um den Handel zu vereinbaren. Interesse reserviert den Gegenstand nicht.',
  market_copywhisper2: 'Flüsternachricht kopieren',
  market_copied1: 'Kopiert',
  market_copyfailed2: 'Kopieren fehlgeschlagen. Flüstere {name} in WoW an.',
  market_whispertoseller3:
    '/w {name} Hi! Ich interessiere mich für deinen Gegenstand {item} auf dem Handelsbrett.',
  market_whispertobuyer3: '/w {name} Hi! Es geht um meinen Gegenstand {item} auf dem Handelsbrett.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Als übergeben markieren',
  market_deliverednotice2: 'Als übergeben markiert.',
  market_withdrawconfirm2:
    '{item} von {name} zurückziehen? Gildenmitglieder sehen es dann nicht mehr.',
  market_withdrawnnotice2: 'Angebot zurückgezogen.',
  market_actionfailed2: 'Das konnte nicht gespeichert werden. Versuche es erneut.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Ausrüstung',
  wowcharactersheet_refresh3: 'Aktualisieren',
  wowcharactersheet_refreshing3: 'Wird über Battle.net aktualisiert…',
  wowcharactersheet_updated3: '{time} aktualisiert',
  wowcharactersheet_retryat4: 'Du kannst {time} erneut nachsehen.',
  wowcharactersheet_fetching3: 'Ausrüstung wird von Battle.net abgerufen…',
  wowcharactersheet_refreshfailed4:
    'Battle.net hat bei der letzten Aktualisierung nicht geantwortet. Die vorherige Ausrüstung wird angezeigt.',
  wowcharactersheet_unavailable3:
    'Battle.net antwortet gerade nicht. Versuche in ein paar Minuten erneut zu aktualisieren.',
  wowcharactersheet_notfound4:
    'Battle.net hat keinen Charakter namens {name} in dieser Region. Der Name muss mit dem im Spiel übereinstimmen, einschließlich Nachnamen.',
  wowcharactersheet_notfoundothers5: 'Nur der Spieler kann den Charakter umbenennen.',
  wowcharactersheet_noregion4:
    'Lege die Region der Gilde in ihren Einstellungen fest, damit Battle.net weiß, wo dieser Charakter zu finden ist.',
  wowcharactersheet_nocharacterregion5:
    'Wähle die Region dieses Charakters, um seine Ausrüstung von Battle.net zu laden.',

  // Character sheet: facts
  wowcharactersheet_identity3: 'Stufe {level} · {race} · {className}',
  wowcharactersheet_talentstitle4: 'Talente im Spiel',
  wowcharactersheet_itemlevel4: 'Durchschn. ilvl',
  wowcharactersheet_enchants3: 'Verzauberungen',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Kopf',
  wowcharactersheet_slotneck4: 'Hals',
  wowcharactersheet_slotshoulder4: 'Schulter',
  wowcharactersheet_slotback4: 'Rücken',
  wowcharactersheet_slotchest4: 'Brust',
  wowcharactersheet_slotshirt4: 'Hemd',
  wowcharactersheet_slottabard4: 'Wappenrock',
  wowcharactersheet_slotwrist4: 'Handgelenke',
  wowcharactersheet_slothands4: 'Hände',
  wowcharactersheet_slotwaist4: 'Taille',
  wowcharactersheet_slotlegs4: 'Beine',
  wowcharactersheet_slotfeet4: 'Füße',
  wowcharactersheet_slotfinger4: 'Finger',
  wowcharactersheet_slottrinket4: 'Schmuckstück',
  wowcharactersheet_slotmainhand5: 'Waffenhand',
  wowcharactersheet_slotoffhand5: 'Schildhand',
  wowcharactersheet_slotranged4: 'Fernkampf',
  wowcharactersheet_slotammo4: 'Munition',
  wowcharactersheet_itemlevelshort5: 'ilvl {level}',
  wowcharactersheet_renderalt4: '{name} im Spiel',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Gesundheit',
  wowcharactersheet_statpower4: 'Kraft',
  wowcharactersheet_statstrength4: 'Stärke',
  wowcharactersheet_statagility4: 'Beweglichkeit',
  wowcharactersheet_statstamina4: 'Ausdauer',
  wowcharactersheet_statintellect4: 'Intelligenz',
  wowcharactersheet_statspirit4: 'Willenskraft',
  wowcharactersheet_statarmor4: 'Rüstung',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Nahkampf',
  wowcharactersheet_statsranged4: 'Fernkampf',
  wowcharactersheet_statsspell4: 'Zauber',
  wowcharactersheet_statsdefense4: 'Verteidigung',
  wowcharactersheet_statsresistances4: 'Widerstände',
  wowcharactersheet_statdamage4: 'Schaden',
  wowcharactersheet_statspeed4: 'Tempo',
  wowcharactersheet_statattackpower5: 'Angriffskraft',
  wowcharactersheet_statcrit4: 'Kritische Trefferchance',
  wowcharactersheet_stathit4: 'Trefferchance',
  wowcharactersheet_statspellpower5: 'Zaubermacht',
  wowcharactersheet_stathealing4: 'Heilung',
  wowcharactersheet_statmanaregen5: 'Manaregeneration',
  wowcharactersheet_statdefense4: 'Verteidigung',
  wowcharactersheet_statdodge4: 'Ausweichen',
  wowcharactersheet_statparry4: 'Parieren',
  wowcharactersheet_statblock4: 'Blocken',
  wowcharactersheet_statfire4: 'Feuer',
  wowcharactersheet_statfrost4: 'Frost',
  wowcharactersheet_statshadow4: 'Schatten',
  wowcharactersheet_statnature4: 'Natur',
  wowcharactersheet_statarcane4: 'Arkan',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Gegenstandsstufe {level}',
  wowcharactersheet_armorline4: '{armor} Rüstung',
  wowcharactersheet_requireslevel4: 'Benötigt Stufe {level}',
  wowcharactersheet_sellprice4: 'Verkaufspreis:',
  wowcharactersheet_goldshort4: 'g',
  wowcharactersheet_silvershort4: 's',
  wowcharactersheet_coppershort4: 'k',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'In 3D ansehen',
  wowcharactersheet_viewerretry4: '3D erneut versuchen',
  wowcharactersheet_viewerfailed4: 'Das 3D-Modell konnte nicht geladen werden.',
  wowcharactersheet_viewerloading4: '3D-Modell wird geladen…',
  wowcharactersheet_viewercancel4: 'Abbrechen',
  wowcharactersheet_viewerframe4: '3D-Modell von {name}',
  wowcharactersheet_viewercontrols4: 'Steuerung der 3D-Ansicht',
  wowcharactersheet_viewerrotateleft5: 'Nach links drehen',
  wowcharactersheet_viewerplay4: 'Animation abspielen',
  wowcharactersheet_viewerpause4: 'Animation pausieren',
  wowcharactersheet_viewerrotateright5: 'Nach rechts drehen',
  wowcharactersheet_viewerzoomout5: 'Herauszoomen',
  wowcharactersheet_viewerzoomin5: 'Heranzoomen',
  wowcharactersheet_viewerface4: 'Auf das Gesicht fokussieren',
  wowcharactersheet_viewerreset4: 'Ansicht zurücksetzen',
  wowcharactersheet_viewerclose4: '3D-Ansicht schließen',
  wowcharactersheet_viewerhint4:
    'Ziehen zum Drehen. Scrollen zoomt zum Zeiger. Mit Rechtsklick oder Umschalt ziehen zum Verschieben.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Soft-Reserves',
  vantorreservations_loadhelp3: 'Softres laden',
  vantorreservations_unconfirmed2:
    'Vergleiche Raid und Revision in /bv → Raid vor der Beutevergabe.',
  vantorreservations_manualimport3:
    'Exportiere den gesperrten Raid im Brevane-Format. Füge den Code in /bv import ein und wähle „Import locally“.',
  vantorreservations_stagingfailed3:
    'Die Reservierungen konnten nicht bereitgestellt werden. {message}',
  vantorreservations_revision2: 'Revision {revision}',
  vantorreservations_unconfirmedstatus3: 'In WoW unbestätigt',
  vantorreservations_staged2: '/reload in WoW ausführen',

  // Shared controls
  common_controls_clear1: 'Leeren',
  common_unknown1: 'Unbekannt',
  ui_dialog_close2: 'Schließen',
  ui_slider_value2: 'Wert',
  datatable_workspace_clearsearch3: 'Suche leeren',
});
