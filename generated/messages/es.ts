/*
 * Supplies the Spanish interface texts under the same message names as the English and German
 * tables, so a lookup by key works alike in each language. Sentences keep their named slots in
 * braces for the caller to fill, and the two counted messages hold a singular and a plural form
 * instead of a single string. A call to the exported function builds and returns a fresh object,
 * with no state shared between calls. Only a type is imported, so loading this module pulls in no
 * other code.
 */
import type { Translation } from './message';

/**
 * Slot order follows Spanish grammar, not English: identity3 puts the level last, so level 60,
 * race Humano and class Mago give "Humano Mago de nivel 60". In toggleparts5 the action opens the
 * sentence, so show4 and hide4 are capitalised here, unlike in German. Keep quoted labels in step:
 * pricerequired2 repeats trade1 and gift1, nointerest2 repeats interested1, and unavailable3 names
 * the refresh3 button. In both whisper texts "/w {name} " must stay at the very start, since WoW
 * reads a chat command only there. The coin letters are translated too: o, p and c stand for oro,
 * plata and cobre.
 */
export const es = (): Translation => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Habilidad',
  rezoziradudu_experimental_observation3: 'Observación',
  rezoziradudu_experimental_time3: 'Tiempo',
  rezoziradudu_history_damage3: 'Daño',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Combate completo. Las tasas cuentan eventos de daño, incluido DoT, agrupado bajo su habilidad. Las medias del grupo reúnen eventos de todos los jugadores. Las diferencias son puntos porcentuales. Multigolpe cuenta eventos con repeticiones; Golpes extra cuenta repeticiones por cada 100 eventos y puede superar el 100%. Los indicadores son provisionales.',
  rezoziradudu_skillperformance_comparison4:
    'Daño de habilidades y comparación de modificadores del grupo',
  rezoziradudu_skillperformance_nodamage5: 'No se registró daño de habilidades.',
  rezoziradudu_skillperformance_share4: 'Proporción',
  rezoziradudu_skillperformance_partyshare5: 'Proporción del grupo',
  rezoziradudu_skillperformance_hits4: 'Golpes',
  rezoziradudu_skillperformance_events4: 'Eventos',
  rezoziradudu_skillperformance_crit4: 'Crítico',
  rezoziradudu_skillperformance_perfect4: 'Perfecto',
  rezoziradudu_skillperformance_double4: 'Doble',
  rezoziradudu_skillperformance_back4: 'Por la espalda',
  rezoziradudu_skillperformance_multi4: 'Multigolpe',
  rezoziradudu_skillperformance_extra4: 'Golpes extra',
  rezoziradudu_skillperformance_sortby5: 'Ordenar por {label}',
  rezoziradudu_skillperformance_deltahelp5:
    '{modifier} menos la media del grupo ponderada por eventos',
  rezoziradudu_skillperformance_nocomparison5: 'Sin comparación',
  rezoziradudu_skillperformance_partytotal5: 'Total del grupo / tasas',
  rezoziradudu_skillperformance_direct4: 'Directo',
  rezoziradudu_skillperformance_show4: 'Mostrar',
  rezoziradudu_skillperformance_hide4: 'Ocultar',
  rezoziradudu_skillperformance_toggleparts5: '{action} daño directo y DoT de {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Cronología de lanzamientos de habilidades',
  rezoziradudu_skillperformance_activations4: 'Activaciones de habilidades e intervalos de recarga',
  rezoziradudu_skillperformance_timelinehelp5:
    'Mensajes de habilidades activas, no ticks de daño. Algunas envían fases secundarias. Las líneas grises muestran intervalos; las franjas ámbar, el tiempo disponible antes del siguiente uso o del fin del combate. Las actualizaciones de recarga sustituyen los tiempos anteriores. Sin temporizador, la disponibilidad es desconocida.',
  rezoziradudu_skillperformance_cooldownonly5: 'Solo inicios de recarga',
  rezoziradudu_skillperformance_incomplete4:
    'La captura está incompleta. Los totales de recargas desaprovechadas no están disponibles.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Los tiempos de lanzamiento son provisionales; las actualizaciones de la barra local confirman reinicios y reducciones. Las variantes conocidas comparten recarga. Las cargas disponibles, el acceso al objetivo y las esperas deliberadas son desconocidos.',
  rezoziradudu_skillperformance_notiming5:
    'No se registraron tiempos de lanzamiento. Los combates antiguos pueden ser anteriores a esta captura.',
  rezoziradudu_skillperformance_nocasts5:
    'No se registraron mensajes de lanzamiento ni de recarga.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} activación · {rate}/s tras el pull',
    other: '{count} activaciones · {rate}/s tras el pull',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} inicio de recarga · {rate}/s tras el pull',
    other: '{count} inicios de recarga · {rate}/s tras el pull',
  },
  rezoziradudu_skillperformance_unusedready5: 'Tiempo disponible sin usar: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · estimado',
  rezoziradudu_skillperformance_castgap5: 'Intervalo de lanzamiento {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Disponible sin usar de {start} a {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} en {time}',
  rezoziradudu_skillperformance_activation4: 'activación',
  rezoziradudu_skillperformance_cooldownstart5: 'inicio de recarga',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'intervalo {time}',
  rezoziradudu_skillperformance_firstcast5: 'primer lanzamiento',
  rezoziradudu_skillperformance_selectedcast5: 'Activación de {name} en {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Intervalo desde la activación anterior: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Primera activación registrada.',
  rezoziradudu_skillperformance_allgaps5:
    'Todos los intervalos de activación y actualizaciones de recarga',
  rezoziradudu_skillperformance_duration4: 'Duración',
  rezoziradudu_skillperformance_gap4: 'Intervalo de activación',
  rezoziradudu_skillperformance_interval4: '{start} a {end}',
  rezoziradudu_skillperformance_update4: 'Actualización de recarga',
  rezoziradudu_skillperformance_remaining4: '{time} restante',

  // Trade board: tabs, search and list
  market_available1: 'Disponible',
  market_mine1: 'Mis ofertas',
  market_offers1: 'Ofertas',
  market_newoffer2: 'Nueva oferta',
  market_search1: 'Buscar objetos…',
  market_loading1: 'Cargando ofertas…',
  market_loadfailed2: 'No se pudieron cargar las ofertas.',
  market_retry1: 'Reintentar',
  market_emptytitle2: 'Todavía no hay ofertas',
  market_empty1: 'Todavía no hay ofertas. Comparte algo útil para tu guild.',
  market_nomatches2: 'Ningún objeto coincide',
  market_clear1: 'Limpiar búsqueda',

  // Trade board: state of an offer
  market_daysleft2: 'quedan {count} d',
  market_hoursleft2: 'quedan {count} h',
  market_delivered1: 'Entregado',
  market_withdrawn1: 'Retirado',
  market_expired1: 'Caducado',
  market_interestedcount2: '{count} interesados',
  market_interesteddone2: 'Te interesa',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Copiado de WoW',
  market_reviewoffer2: 'Revisar oferta',
  market_dismiss1: 'Descartar',

  // Trade board: terms of an offer
  market_offertype2: 'Oferta',
  market_sale1: 'Vender',
  market_trade1: 'Cambio',
  market_gift1: 'Gratis para la guild',
  market_quantity1: 'Cantidad',
  market_price1: 'Precio por unidad',
  market_stacktotallabel3: 'Total por {quantity}',
  market_peritem2: 'c/u',
  market_stacktotal2: 'en total',
  market_wantinreturn3: 'Se pide a cambio',
  market_notelabel2: 'Nota',
  market_note1: 'Nota (opcional)',
  market_noteplaceholdertrade3: '¿Qué quieres a cambio?',

  // Trade board: money
  market_goldamount2: '{count} de oro',
  market_silveramount2: '{count} de plata',
  market_copperamount2: '{count} de cobre',
  market_gold1: 'Oro',
  market_silver1: 'Plata',

  // Trade board: new offer
  market_codelabel2: 'Código del objeto',
  market_codeplaceholder2: 'Pega el código aquí (Ctrl+V)',
  market_paste1: 'Pegar desde el portapapeles',
  market_clipboardunavailable2:
    'No se pudo leer el portapapeles. Haz clic en el campo y pulsa Ctrl+V.',
  market_nothingcopied2:
    'Tu portapapeles no tiene un código de objeto. En WoW, haz Alt+clic en el objeto de tus bolsas y pulsa Ctrl+C.',
  market_invalidcode2:
    'Ese no es un código de objeto de Brevane. En WoW, vuelve a hacer Alt+clic en el objeto de tus bolsas.',
  market_wrongcharacter2: 'Usa {name} en WoW o cambia tu personaje activo antes de importar.',
  market_fromcharacter2: 'De {name} · hasta {quantity}',
  market_changeitem2: 'Cambiar objeto',
  market_publishhelp2: 'Tu guild la verá durante 7 días. El intercambio lo acuerdas en WoW.',
  market_publish1: 'Publicar oferta',
  market_publishing1: 'Publicando…',

  // Trade board: publishing
  market_importfirst2: 'Importa primero un objeto',
  market_quantityrange2: 'Elige una cantidad entera entre 1 y {maximum}.',
  market_pricerequired2: 'Pon un precio o elige Cambio o Gratis para la guild.',
  market_pricetoohigh3: 'Ese total supera el oro que permite WoW. Baja el precio o la cantidad.',
  market_publishfailed2:
    'No se pudo publicar tu oferta. Tu borrador sigue aquí, inténtalo de nuevo.',
  market_published1: 'Oferta publicada. Tu guild ya puede verla.',

  // Trade board: interest and whispers
  market_interested1: 'Me interesa',
  market_interesthelp2:
    '{name} te verá en su lista de interesados y podrá susurrarte en WoW. No se reserva nada.',
  market_removeinterest2: 'Quitar interés',
  market_interestnote2: '{name} puede susurrarte en WoW. No se reserva nada.',
  market_interestedheading2: 'Interesados',
  market_nointerest2: 'Nadie todavía. Aquí aparecerán quienes pulsen Me interesa.',
  market_contacthelp2:
    'Susúrrales en WoW para acordar el intercambio. El interés no reserva el objeto.',
  market_copywhisper2: 'Copiar susurro',
  market_copied1: 'Copiado',
  market_copyfailed2: 'No se pudo copiar. Susurra a {name} en WoW.',
  market_whispertoseller3: '/w {name} ¡Hola! Me interesa tu {item} del tablón de intercambio.',
  market_whispertobuyer3: '/w {name} ¡Hola! Sobre mi {item} del tablón de intercambio.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Marcar entregado',
  market_deliverednotice2: 'Marcado como entregado.',
  market_withdrawconfirm2: '¿Retirar {item} de {name}? Tu guild dejará de verlo.',
  market_withdrawnnotice2: 'Oferta retirada.',
  market_actionfailed2: 'No se pudo guardar. Inténtalo de nuevo.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Equipo',
  wowcharactersheet_refresh3: 'Actualizar',
  wowcharactersheet_refreshing3: 'Actualizando desde Battle.net…',
  wowcharactersheet_updated3: 'Actualizado {time}',
  wowcharactersheet_retryat4: 'Podrás volver a buscar {time}.',
  wowcharactersheet_fetching3: 'Obteniendo el equipo desde Battle.net…',
  wowcharactersheet_refreshfailed4:
    'Battle.net no respondió a la última actualización. Se muestra el equipo anterior.',
  wowcharactersheet_unavailable3:
    'Battle.net no responde ahora. Prueba Actualizar en unos minutos.',
  wowcharactersheet_notfound4:
    'Battle.net no tiene ningún personaje llamado {name} en esta región. El nombre debe coincidir con el del juego, apellido incluido.',
  wowcharactersheet_notfoundothers5: 'Solo el jugador puede renombrar al personaje.',
  wowcharactersheet_noregion4:
    'Define la región de la hermandad en sus ajustes para que Battle.net sepa dónde buscar a este personaje.',
  wowcharactersheet_nocharacterregion5:
    'Elige la región de este personaje para obtener su equipo de Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: '{race} {className} de nivel {level}',
  wowcharactersheet_talentstitle4: 'Talentos del juego',
  wowcharactersheet_itemlevel4: 'nvl medio',
  wowcharactersheet_enchants3: 'Encantamientos',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Cabeza',
  wowcharactersheet_slotneck4: 'Cuello',
  wowcharactersheet_slotshoulder4: 'Hombros',
  wowcharactersheet_slotback4: 'Espalda',
  wowcharactersheet_slotchest4: 'Pecho',
  wowcharactersheet_slotshirt4: 'Camisa',
  wowcharactersheet_slottabard4: 'Tabardo',
  wowcharactersheet_slotwrist4: 'Muñeca',
  wowcharactersheet_slothands4: 'Manos',
  wowcharactersheet_slotwaist4: 'Cintura',
  wowcharactersheet_slotlegs4: 'Piernas',
  wowcharactersheet_slotfeet4: 'Pies',
  wowcharactersheet_slotfinger4: 'Dedo',
  wowcharactersheet_slottrinket4: 'Abalorio',
  wowcharactersheet_slotmainhand5: 'Mano derecha',
  wowcharactersheet_slotoffhand5: 'Mano izquierda',
  wowcharactersheet_slotranged4: 'A distancia',
  wowcharactersheet_slotammo4: 'Munición',
  wowcharactersheet_itemlevelshort5: 'nvl {level}',
  wowcharactersheet_renderalt4: '{name} en el juego',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Salud',
  wowcharactersheet_statpower4: 'Poder',
  wowcharactersheet_statstrength4: 'Fuerza',
  wowcharactersheet_statagility4: 'Agilidad',
  wowcharactersheet_statstamina4: 'Aguante',
  wowcharactersheet_statintellect4: 'Intelecto',
  wowcharactersheet_statspirit4: 'Espíritu',
  wowcharactersheet_statarmor4: 'Armadura',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Cuerpo a cuerpo',
  wowcharactersheet_statsranged4: 'A distancia',
  wowcharactersheet_statsspell4: 'Hechizos',
  wowcharactersheet_statsdefense4: 'Defensa',
  wowcharactersheet_statsresistances4: 'Resistencias',
  wowcharactersheet_statdamage4: 'Daño',
  wowcharactersheet_statspeed4: 'Velocidad',
  wowcharactersheet_statattackpower5: 'Poder de ataque',
  wowcharactersheet_statcrit4: 'Prob. de crítico',
  wowcharactersheet_stathit4: 'Prob. de golpe',
  wowcharactersheet_statspellpower5: 'Poder con hechizos',
  wowcharactersheet_stathealing4: 'Sanación',
  wowcharactersheet_statmanaregen5: 'Regen. de maná',
  wowcharactersheet_statdefense4: 'Defensa',
  wowcharactersheet_statdodge4: 'Esquivar',
  wowcharactersheet_statparry4: 'Parada',
  wowcharactersheet_statblock4: 'Bloqueo',
  wowcharactersheet_statfire4: 'Fuego',
  wowcharactersheet_statfrost4: 'Escarcha',
  wowcharactersheet_statshadow4: 'Sombras',
  wowcharactersheet_statnature4: 'Naturaleza',
  wowcharactersheet_statarcane4: 'Arcano',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Nivel de objeto {level}',
  wowcharactersheet_armorline4: '{armor} de armadura',
  wowcharactersheet_requireslevel4: 'Requiere nivel {level}',
  wowcharactersheet_sellprice4: 'Precio de venta:',
  wowcharactersheet_goldshort4: 'o',
  wowcharactersheet_silvershort4: 'p',
  wowcharactersheet_coppershort4: 'c',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Ver en 3D',
  wowcharactersheet_viewerretry4: 'Probar 3D de nuevo',
  wowcharactersheet_viewerfailed4: 'No se pudo cargar el modelo 3D.',
  wowcharactersheet_viewerloading4: 'Cargando el modelo 3D…',
  wowcharactersheet_viewercancel4: 'Cancelar',
  wowcharactersheet_viewerframe4: 'Modelo 3D de {name}',
  wowcharactersheet_viewercontrols4: 'Controles de la vista 3D',
  wowcharactersheet_viewerrotateleft5: 'Girar a la izquierda',
  wowcharactersheet_viewerplay4: 'Reproducir animación',
  wowcharactersheet_viewerpause4: 'Pausar animación',
  wowcharactersheet_viewerrotateright5: 'Girar a la derecha',
  wowcharactersheet_viewerzoomout5: 'Alejar',
  wowcharactersheet_viewerzoomin5: 'Acercar',
  wowcharactersheet_viewerface4: 'Enfocar la cara',
  wowcharactersheet_viewerreset4: 'Restablecer vista',
  wowcharactersheet_viewerclose4: 'Cerrar vista 3D',
  wowcharactersheet_viewerhint4:
    'Arrastra para girar. Usa la rueda para acercar donde apuntas. Arrastra con clic derecho o Shift para desplazar.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Reservas blandas',
  vantorreservations_loadhelp3: 'Cargar reservas suaves',
  vantorreservations_unconfirmed2:
    'Comprueba la banda y la revisión en /bv → Raid antes de repartir el botín.',
  vantorreservations_manualimport3:
    'Exporta la banda bloqueada en formato Brevane desde la web. Pega el código en /bv import y elige Import locally.',
  vantorreservations_stagingfailed3: 'No se pudieron preparar las reservas. {message}',
  vantorreservations_revision2: 'Revisión {revision}',
  vantorreservations_unconfirmedstatus3: 'Sin confirmar en WoW',
  vantorreservations_staged2: 'Ejecuta /reload en WoW',

  // Shared controls
  common_controls_clear1: 'Borrar',
  common_unknown1: 'Desconocido',
  ui_dialog_close2: 'Cerrar',
  ui_slider_value2: 'Valor',
  datatable_workspace_clearsearch3: 'Borrar búsqueda',
});
