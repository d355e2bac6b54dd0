/*
 * Supplies the French interface wording as a single object that maps message keys to text, built
 * afresh on each call of the exported function. The entries are plain data: nothing here looks up
 * a key, picks a plural form or fills a placeholder, so names in braces such as {name} or {time}
 * leave this code as literal text for the consumer to replace. Most values are single strings,
 * while the two counters of the cast timeline are objects with a singular and a plural form. The
 * import is type-only, so it disappears at compile time and adds no runtime dependency.
 */
import type { Translation } from './message';

/**
 * The return type makes the compiler check this literal against Translation. Brace names are part
 * of the contract and stay untranslated, though they may move within a sentence: with count 3 and
 * rate 0.2, the "other" form reads "3 activations · 0.2/s après le pull". Some texts quote labels
 * defined elsewhere in the object, so both must change together: the price error names Troc and
 * Gratuit pour la guilde, the empty interest list names Ça m’intéresse, and the Battle.net outage
 * text names Actualiser. Commands such as /w, /bv import and /reload must stay verbatim, with /w
 * first in its whisper.
 */
export const fr = (): Translation => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Compétence',
  rezoziradudu_experimental_observation3: 'Observation',
  rezoziradudu_experimental_time3: 'Temps',
  rezoziradudu_history_damage3: 'Dégâts',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Combat entier. Les taux comptent les événements de dégâts, dont les DoT regroupés sous leur compétence. Les moyennes du groupe regroupent tous les joueurs. Les écarts sont en points de pourcentage. Coups multiples compte les événements répétés ; Coups supplémentaires compte les répétitions pour 100 événements et peut dépasser 100 %. Les indicateurs restent provisoires.',
  rezoziradudu_skillperformance_comparison4:
    'Dégâts des compétences et comparaison des modificateurs du groupe',
  rezoziradudu_skillperformance_nodamage5: 'Aucun dégât de compétence enregistré.',
  rezoziradudu_skillperformance_share4: 'Part',
  rezoziradudu_skillperformance_partyshare5: 'Part du groupe',
  rezoziradudu_skillperformance_hits4: 'Coups',
  rezoziradudu_skillperformance_events4: 'Événements',
  rezoziradudu_skillperformance_crit4: 'Critique',
  rezoziradudu_skillperformance_perfect4: 'Parfait',
  rezoziradudu_skillperformance_double4: 'Double',
  rezoziradudu_skillperformance_back4: 'De dos',
  rezoziradudu_skillperformance_multi4: 'Coups multiples',
  rezoziradudu_skillperformance_extra4: 'Coups supplémentaires',
  rezoziradudu_skillperformance_sortby5: 'Trier par {label}',
  rezoziradudu_skillperformance_deltahelp5:
    '{modifier} moins la moyenne du groupe pondérée par événements',
  rezoziradudu_skillperformance_nocomparison5: 'Aucune comparaison',
  rezoziradudu_skillperformance_partytotal5: 'Total du groupe / taux',
  rezoziradudu_skillperformance_direct4: 'Direct',
  rezoziradudu_skillperformance_show4: 'Afficher',
  rezoziradudu_skillperformance_hide4: 'Masquer',
  rezoziradudu_skillperformance_toggleparts5: '{action} les dégâts directs et DoT de {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Chronologie des compétences',
  rezoziradudu_skillperformance_activations4:
    'Activations de compétences et intervalles de recharge',
  rezoziradudu_skillperformance_timelinehelp5:
    'Messages de compétences actives, hors ticks de dégâts. Certaines envoient des étapes secondaires. Les lignes grises montrent les intervalles ; les bandes ambre, le temps disponible avant le prochain usage ou la fin du combat. Les mises à jour de recharge remplacent les délais précédents. Sans délai, la disponibilité est inconnue.',
  rezoziradudu_skillperformance_cooldownonly5: 'Débuts de recharge uniquement',
  rezoziradudu_skillperformance_incomplete4:
    'La capture est incomplète. Les totaux de recharges manquées sont indisponibles.',
  rezoziradudu_skillperformance_provisionalhelp5:
    "Les délais sont provisoires ; la barre locale confirme les réinitialisations et réductions. Les variantes connues partagent les recharges. Les charges disponibles, l'accès à la cible et les attentes volontaires restent inconnus.",
  rezoziradudu_skillperformance_notiming5:
    "Aucun temps d'activation enregistré. Les anciens combats peuvent être antérieurs à cette capture.",
  rezoziradudu_skillperformance_nocasts5: "Aucun message d'activation ou de recharge enregistré.",
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} activation · {rate}/s après le pull',
    other: '{count} activations · {rate}/s après le pull',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} début de recharge · {rate}/s après le pull',
    other: '{count} débuts de recharge · {rate}/s après le pull',
  },
  rezoziradudu_skillperformance_unusedready5: 'Temps disponible inutilisé : {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · provisoire',
  rezoziradudu_skillperformance_castgap5: 'Intervalle d’activation {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Disponible sans usage de {start} à {end}',
  rezoziradudu_skillperformance_castat5: '{name} : {type} à {time}',
  rezoziradudu_skillperformance_activation4: 'activation',
  rezoziradudu_skillperformance_cooldownstart5: 'début de recharge',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'intervalle {time}',
  rezoziradudu_skillperformance_firstcast5: 'première activation',
  rezoziradudu_skillperformance_selectedcast5: 'Activation de {name} à {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Intervalle depuis l’activation précédente : {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Première activation enregistrée.',
  rezoziradudu_skillperformance_allgaps5:
    "Tous les intervalles d'activation et toutes les mises à jour de recharge",
  rezoziradudu_skillperformance_duration4: 'Durée',
  rezoziradudu_skillperformance_gap4: "Intervalle d'activation",
  rezoziradudu_skillperformance_interval4: '{start} à {end}',
  rezoziradudu_skillperformance_update4: 'Mise à jour de recharge',
  rezoziradudu_skillperformance_remaining4: '{time} restant',

  // Trade board: tabs, search and list
  market_available1: 'Disponible',
  market_mine1: 'Mes offres',
  market_offers1: 'Offres',
  market_newoffer2: 'Nouvelle offre',
  market_search1: 'Rechercher des objets…',
  market_loading1: 'Chargement des offres…',
  market_loadfailed2: 'Impossible de charger les offres.',
  market_retry1: 'Réessayer',
  market_emptytitle2: 'Aucune offre pour l’instant',
  market_empty1: 'Aucune offre pour l’instant. Partagez quelque chose d’utile à votre guilde.',
  market_nomatches2: 'Aucun objet correspondant',
  market_clear1: 'Effacer la recherche',

  // Trade board: state of an offer
  market_daysleft2: '{count} j restants',
  market_hoursleft2: '{count} h restantes',
  market_delivered1: 'Livré',
  market_withdrawn1: 'Retiré',
  market_expired1: 'Expiré',
  market_interestedcount2: '{count} intéressés',
  market_interesteddone2: 'Intéressé',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Copié depuis WoW',
  market_reviewoffer2: 'Vérifier l’offre',
  market_dismiss1: 'Ignorer',

  // Trade board: terms of an offer
  market_offertype2: 'Offre',
  market_sale1: 'Vendre',
  market_trade1: 'Troc',
  market_gift1: 'Gratuit pour la guilde',
  market_quantity1: 'Quantité',
  market_price1: 'Prix à l’unité',
  market_stacktotallabel3: 'Total pour {quantity}',
  market_peritem2: 'l’unité',
  market_stacktotal2: 'au total',
  market_wantinreturn3: 'Souhaité en échange',
  market_notelabel2: 'Note',
  market_note1: 'Note (facultative)',
  market_noteplaceholdertrade3: 'Que voulez-vous en échange ?',

  // Trade board: money
  market_goldamount2: '{count} or',
  market_silveramount2: '{count} argent',
  market_copperamount2: '{count} cuivre',
  market_gold1: 'Or',
  market_silver1: 'Argent',

  // Trade board: new offer
  market_codelabel2: 'Code de l’objet',
  market_codeplaceholder2: 'Collez le code ici (Ctrl+V)',
  market_paste1: 'Coller depuis le presse-papiers',
  market_clipboardunavailable2:
    'Impossible de lire le presse-papiers. Cliquez dans le champ et faites Ctrl+V.',
  market_nothingcopied2:
    'Votre presse-papiers ne contient aucun code d’objet. Dans WoW, faites Alt+clic sur l’objet dans vos sacs, puis Ctrl+C.',
  market_invalidcode2:
    'Ce n’est pas un code d’objet Brevane. Dans WoW, refaites Alt+clic sur l’objet dans vos sacs.',
  market_wrongcharacter2:
    'Utilisez {name} dans WoW ou changez de personnage actif avant d’importer.',
  market_fromcharacter2: 'De {name} · jusqu’à {quantity}',
  market_changeitem2: 'Changer d’objet',
  market_publishhelp2: 'Votre guilde la voit pendant 7 jours. L’échange se fait dans WoW.',
  market_publish1: 'Publier l’offre',
  market_publishing1: 'Publication…',

  // Trade board: publishing
  market_importfirst2: 'Importez un objet',
  market_quantityrange2: 'Choisissez une quantité entière entre 1 et {maximum}.',
  market_pricerequired2: 'Indiquez un prix, ou choisissez Troc ou Gratuit pour la guilde.',
  market_pricetoohigh3: 'Ce total dépasse l’or autorisé par WoW. Baissez le prix ou la quantité.',
  market_publishfailed2:
    'Impossible de publier votre offre. Votre brouillon est toujours là, réessayez.',
  market_published1: 'Offre publiée. Votre guilde peut maintenant la voir.',

  // Trade board: interest and whispers
  market_interested1: 'Ça m’intéresse',
  market_interesthelp2:
    '{name} vous verra parmi les intéressés et pourra vous chuchoter dans WoW. Rien n’est réservé.',
  market_removeinterest2: 'Retirer mon intérêt',
  market_interestnote2: '{name} peut vous chuchoter dans WoW. Rien n’est réservé.',
  market_interestedheading2: 'Intéressés',
  market_nointerest2:
    'Personne pour l’instant. Les membres qui cliquent sur Ça m’intéresse apparaissent ici.',
  market_contacthelp2:
    'Chuchotez-leur dans WoW pour organiser l’échange. L’intérêt ne réserve pas l’objet.',
  market_copywhisper2: 'Copier le chuchotement',
  market_copied1: 'Copié',
  market_copyfailed2: 'Copie impossible. Chuchotez à {name} dans WoW.',
  market_whispertoseller3: '/w {name} Salut ! Ton {item} du tableau d’échanges m’intéresse.',
  market_whispertobuyer3: '/w {name} Salut ! À propos de mon {item} sur le tableau d’échanges.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Marquer comme livré',
  market_deliverednotice2: 'Marqué comme livré.',
  market_withdrawconfirm2: 'Retirer {item} de {name} ? La guilde ne le verra plus.',
  market_withdrawnnotice2: 'Offre retirée.',
  market_actionfailed2: 'Enregistrement impossible. Réessayez.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Équipement',
  wowcharactersheet_refresh3: 'Actualiser',
  wowcharactersheet_refreshing3: 'Mise à jour depuis Battle.net…',
  wowcharactersheet_updated3: 'Mis à jour {time}',
  wowcharactersheet_retryat4: 'Vous pourrez revérifier {time}.',
  wowcharactersheet_fetching3: "Récupération de l'équipement depuis Battle.net…",
  wowcharactersheet_refreshfailed4:
    "Battle.net n'a pas répondu à la dernière mise à jour. L'équipement précédent est affiché.",
  wowcharactersheet_unavailable3:
    'Battle.net ne répond pas pour le moment. Réessayez Actualiser dans quelques minutes.',
  wowcharactersheet_notfound4:
    "Battle.net n'a aucun personnage nommé {name} dans cette région. Le nom doit correspondre à celui du jeu, nom de famille compris.",
  wowcharactersheet_notfoundothers5: 'Seul le joueur peut renommer le personnage.',
  wowcharactersheet_noregion4:
    'Indiquez la région de la guilde dans ses paramètres pour que Battle.net sache où trouver ce personnage.',
  wowcharactersheet_nocharacterregion5:
    'Choisissez la région de ce personnage pour obtenir son équipement depuis Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: '{race} {className} de niveau {level}',
  wowcharactersheet_talentstitle4: 'Talents en jeu',
  wowcharactersheet_itemlevel4: 'niv. moyen',
  wowcharactersheet_enchants3: 'Enchantements',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Tête',
  wowcharactersheet_slotneck4: 'Cou',
  wowcharactersheet_slotshoulder4: 'Épaules',
  wowcharactersheet_slotback4: 'Dos',
  wowcharactersheet_slotchest4: 'Torse',
  wowcharactersheet_slotshirt4: 'Chemise',
  wowcharactersheet_slottabard4: 'Tabard',
  wowcharactersheet_slotwrist4: 'Poignets',
  wowcharactersheet_slothands4: 'Mains',
  wowcharactersheet_slotwaist4: 'Taille',
  wowcharactersheet_slotlegs4: 'Jambes',
  wowcharactersheet_slotfeet4: 'Pieds',
  wowcharactersheet_slotfinger4: 'Doigt',
  wowcharactersheet_slottrinket4: 'Bijou',
  wowcharactersheet_slotmainhand5: 'Main droite',
  wowcharactersheet_slotoffhand5: 'Main gauche',
  wowcharactersheet_slotranged4: 'À distance',
  wowcharactersheet_slotammo4: 'Munitions',
  wowcharactersheet_itemlevelshort5: 'niv. {level}',
  wowcharactersheet_renderalt4: '{name} en jeu',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Points de vie',
  wowcharactersheet_statpower4: 'Puissance',
  wowcharactersheet_statstrength4: 'Force',
  wowcharactersheet_statagility4: 'Agilité',
  wowcharactersheet_statstamina4: 'Endurance',
  wowcharactersheet_statintellect4: 'Intelligence',
  wowcharactersheet_statspirit4: 'Esprit',
  wowcharactersheet_statarmor4: 'Armure',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Mêlée',
  wowcharactersheet_statsranged4: 'À distance',
  wowcharactersheet_statsspell4: 'Sorts',
  wowcharactersheet_statsdefense4: 'Défense',
  wowcharactersheet_statsresistances4: 'Résistances',
  wowcharactersheet_statdamage4: 'Dégâts',
  wowcharactersheet_statspeed4: 'Vitesse',
  wowcharactersheet_statattackpower5: "Puissance d'attaque",
  wowcharactersheet_statcrit4: 'Chances de critique',
  wowcharactersheet_stathit4: 'Chances de toucher',
  wowcharactersheet_statspellpower5: 'Puissance des sorts',
  wowcharactersheet_stathealing4: 'Soins',
  wowcharactersheet_statmanaregen5: 'Régén. de mana',
  wowcharactersheet_statdefense4: 'Défense',
  wowcharactersheet_statdodge4: 'Esquive',
  wowcharactersheet_statparry4: 'Parade',
  wowcharactersheet_statblock4: 'Blocage',
  wowcharactersheet_statfire4: 'Feu',
  wowcharactersheet_statfrost4: 'Givre',
  wowcharactersheet_statshadow4: 'Ombre',
  wowcharactersheet_statnature4: 'Nature',
  wowcharactersheet_statarcane4: 'Arcanes',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: "Niveau d'objet {level}",
  wowcharactersheet_armorline4: 'Armure : {armor}',
  wowcharactersheet_requireslevel4: 'Niveau {level} requis',
  wowcharactersheet_sellprice4: 'Prix de vente :',
  wowcharactersheet_goldshort4: 'po',
  wowcharactersheet_silvershort4: 'pa',
  wowcharactersheet_coppershort4: 'pc',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Voir en 3D',
  wowcharactersheet_viewerretry4: 'Réessayer la 3D',
  wowcharactersheet_viewerfailed4: 'Impossible de charger le modèle 3D.',
  wowcharactersheet_viewerloading4: 'Chargement du modèle 3D…',
  wowcharactersheet_viewercancel4: 'Annuler',
  wowcharactersheet_viewerframe4: 'Modèle 3D de {name}',
  wowcharactersheet_viewercontrols4: 'Commandes de la vue 3D',
  wowcharactersheet_viewerrotateleft5: 'Tourner à gauche',
  wowcharactersheet_viewerplay4: "Lire l'animation",
  wowcharactersheet_viewerpause4: "Mettre l'animation en pause",
  wowcharactersheet_viewerrotateright5: 'Tourner à droite',
  wowcharactersheet_viewerzoomout5: 'Dézoomer',
  wowcharactersheet_viewerzoomin5: 'Zoomer',
  wowcharactersheet_viewerface4: 'Centrer sur le visage',
  wowcharactersheet_viewerreset4: 'Réinitialiser la vue',
  wowcharactersheet_viewerclose4: 'Fermer la vue 3D',
  wowcharactersheet_viewerhint4:
    'Glissez pour tourner. Faites défiler pour zoomer vers le pointeur. Glissez avec clic droit ou Maj pour déplacer.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Réservations souples',
  vantorreservations_loadhelp3: 'Charger les réservations souples',
  vantorreservations_unconfirmed2:
    'Vérifiez le raid et sa révision dans /bv → Raid avant de distribuer le butin.',
  vantorreservations_manualimport3:
    'Exportez le raid verrouillé depuis le site au format Brevane. Collez le code dans /bv import et choisissez Import locally.',
  vantorreservations_stagingfailed3: 'Impossible de préparer les réservations. {message}',
  vantorreservations_revision2: 'Révision {revision}',
  vantorreservations_unconfirmedstatus3: 'Non confirmé dans WoW',
  vantorreservations_staged2: 'Saisissez /reload dans WoW',

  // Shared controls
  common_controls_clear1: 'Effacer',
  common_unknown1: 'Inconnu',
  ui_dialog_close2: 'Fermer',
  ui_slider_value2: 'Valeur',
  datatable_workspace_clearsearch3: 'Effacer la recherche',
});
