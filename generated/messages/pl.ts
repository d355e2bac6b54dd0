/*
 * Supplies the Polish texts of the catalogue, from the skill views and trade board to the
 * character sheet and shared controls. It exports a function and not a table: the lookup in
 * `message.ts` calls it when the first Polish text is shown and keeps the result for later calls.
 * The English table sets the shape, so a missing key, or a placeholder that English has and the
 * Polish text lacks, is a type error. Names in braces are filled in at run time and must stay
 * untranslated, each used once in a text.
 */
import type { Translation } from './message';

/**
 * The four forms are required wherever English has plural forms, here the two counts of
 * activations and cooldown starts. For activations, 1 gives "użycie", 2 and 22 "użycia", 0, 5, 12
 * and 21 "użyć", and 1.5 the `other` form "użycia". Other texts with a count are plain strings,
 * worded to suit any number. Some texts depend on each other: `market_nointerest2` quotes
 * `market_interested1`, and `market_pricerequired2` quotes the trade and gift labels, so change
 * them together. Both whispers must keep `/w {name} ` at the start and stay on one line.
 */
export const pl = (): Translation<'one' | 'few' | 'many' | 'other'> => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Umiejętność',
  rezoziradudu_experimental_observation3: 'Obserwacja',
  rezoziradudu_experimental_time3: 'Czas',
  rezoziradudu_history_damage3: 'Obrażenia',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Cała walka. Wskaźniki liczą zdarzenia obrażeń, w tym DoT przypisany do umiejętności. Średnie grupy łączą zdarzenia wszystkich graczy. Różnice są w punktach procentowych. Wielokrotne trafienia liczą zdarzenia z powtórzeniami; Dodatkowe trafienia liczą powtórzenia na 100 zdarzeń i mogą przekraczać 100%. Oznaczenia są wstępne.',
  rezoziradudu_skillperformance_comparison4:
    'Obrażenia umiejętności i porównanie modyfikatorów grupy',
  rezoziradudu_skillperformance_nodamage5: 'Nie zapisano obrażeń umiejętności.',
  rezoziradudu_skillperformance_share4: 'Udział',
  rezoziradudu_skillperformance_partyshare5: 'Udział w grupie',
  rezoziradudu_skillperformance_hits4: 'Trafienia',
  rezoziradudu_skillperformance_events4: 'Zdarzenia',
  rezoziradudu_skillperformance_crit4: 'Kryt.',
  rezoziradudu_skillperformance_perfect4: 'Perfekcyjne',
  rezoziradudu_skillperformance_double4: 'Podwójne',
  rezoziradudu_skillperformance_back4: 'Od tyłu',
  rezoziradudu_skillperformance_multi4: 'Wielokrotne trafienia',
  rezoziradudu_skillperformance_extra4: 'Dodatkowe trafienia',
  rezoziradudu_skillperformance_sortby5: 'Sortuj według {label}',
  rezoziradudu_skillperformance_deltahelp5: '{modifier} minus średnia grupy ważona zdarzeniami',
  rezoziradudu_skillperformance_nocomparison5: 'Brak porównania',
  rezoziradudu_skillperformance_partytotal5: 'Suma grupy / wskaźniki',
  rezoziradudu_skillperformance_direct4: 'Bezpośrednie',
  rezoziradudu_skillperformance_show4: 'Pokaż',
  rezoziradudu_skillperformance_hide4: 'Ukryj',
  rezoziradudu_skillperformance_toggleparts5: '{action} obrażenia bezpośrednie i DoT: {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Oś czasu umiejętności',
  rezoziradudu_skillperformance_activations4: 'Użycia umiejętności i przerwy odnowienia',
  rezoziradudu_skillperformance_timelinehelp5:
    'Komunikaty aktywnych umiejętności, bez ticków obrażeń. Niektóre wysyłają dodatkowe etapy. Szare linie pokazują przerwy; bursztynowe odcinki pokazują czas gotowości przed następnym użyciem lub końcem walki. Aktualizacje zastępują wcześniejsze timery. Brak timera oznacza nieznaną gotowość.',
  rezoziradudu_skillperformance_cooldownonly5: 'Tylko początki odnowienia',
  rezoziradudu_skillperformance_incomplete4:
    'Zapis jest niepełny. Sumy niewykorzystanych odnowień są niedostępne.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Timery użyć są wstępne; aktualizacje lokalnego paska potwierdzają resety i skrócenia. Znane warianty mają wspólne odnowienie. Dostępność ładunków, dostęp do celu i celowe wstrzymywanie pozostają nieznane.',
  rezoziradudu_skillperformance_notiming5:
    'Nie zarejestrowano czasów użycia. Starsze walki mogą pochodzić sprzed wprowadzenia tego zapisu.',
  rezoziradudu_skillperformance_nocasts5: 'Nie zapisano komunikatów o użyciu ani odnowieniu.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} użycie · {rate}/s po pullu',
    few: '{count} użycia · {rate}/s po pullu',
    many: '{count} użyć · {rate}/s po pullu',
    other: '{count} użycia · {rate}/s po pullu',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} początek odnowienia · {rate}/s po pullu',
    few: '{count} początki odnowienia · {rate}/s po pullu',
    many: '{count} początków odnowienia · {rate}/s po pullu',
    other: '{count} początku odnowienia · {rate}/s po pullu',
  },
  rezoziradudu_skillperformance_unusedready5: 'Niewykorzystana gotowość: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · wstępnie',
  rezoziradudu_skillperformance_castgap5: 'Przerwa między użyciami {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Niewykorzystana gotowość od {start} do {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} o {time}',
  rezoziradudu_skillperformance_activation4: 'użycie',
  rezoziradudu_skillperformance_cooldownstart5: 'początek odnowienia',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'przerwa {time}',
  rezoziradudu_skillperformance_firstcast5: 'pierwsze użycie',
  rezoziradudu_skillperformance_selectedcast5: 'Użycie {name} o {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Przerwa od poprzedniego użycia: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Pierwsze zapisane użycie.',
  rezoziradudu_skillperformance_allgaps5:
    'Wszystkie przerwy między użyciami i aktualizacje odnowienia',
  rezoziradudu_skillperformance_duration4: 'Czas trwania',
  rezoziradudu_skillperformance_gap4: 'Przerwa między użyciami',
  rezoziradudu_skillperformance_interval4: '{start} do {end}',
  rezoziradudu_skillperformance_update4: 'Aktualizacja odnowienia',
  rezoziradudu_skillperformance_remaining4: 'Pozostało {time}',

  // Trade board: tabs, search and list
  market_available1: 'Dostępne',
  market_mine1: 'Moje oferty',
  market_offers1: 'Oferty',
  market_newoffer2: 'Nowa oferta',
  market_search1: 'Szukaj przedmiotów…',
  market_loading1: 'Wczytywanie ofert…',
  market_loadfailed2: 'Nie udało się wczytać ofert.',
  market_retry1: 'Spróbuj ponownie',
  market_emptytitle2: 'Nie ma jeszcze ofert',
  market_empty1: 'Nie ma jeszcze ofert. Udostępnij coś, co przyda się gildii.',
  market_nomatches2: 'Brak pasujących przedmiotów',
  market_clear1: 'Wyczyść wyszukiwanie',

  // Trade board: state of an offer
  market_daysleft2: 'Pozostało {count} d',
  market_hoursleft2: 'Pozostało {count} h',
  market_delivered1: 'Przekazano',
  market_withdrawn1: 'Wycofano',
  market_expired1: 'Wygasła',
  market_interestedcount2: 'Zainteresowani: {count}',
  market_interesteddone2: 'Interesuje cię',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Skopiowano z WoW',
  market_reviewoffer2: 'Przejrzyj',
  market_dismiss1: 'Odrzuć',

  // Trade board: terms of an offer
  market_offertype2: 'Oferta',
  market_sale1: 'Sprzedaż',
  market_trade1: 'Wymiana',
  market_gift1: 'Za darmo dla gildii',
  market_quantity1: 'Ilość',
  market_price1: 'Cena za sztukę',
  market_stacktotallabel3: 'Suma za {quantity}',
  market_peritem2: 'za sztukę',
  market_stacktotal2: 'łącznie',
  market_wantinreturn3: 'Oczekiwane w zamian',
  market_notelabel2: 'Notatka',
  market_note1: 'Notatka (opcjonalnie)',
  market_noteplaceholdertrade3: 'Co chcesz w zamian?',

  // Trade board: money
  market_goldamount2: '{count} złota',
  market_silveramount2: '{count} srebra',
  market_copperamount2: '{count} miedzi',
  market_gold1: 'Złoto',
  market_silver1: 'Srebro',

  // Trade board: new offer
  market_codelabel2: 'Kod przedmiotu',
  market_codeplaceholder2: 'Wklej kod tutaj (Ctrl+V)',
  market_paste1: 'Wklej ze schowka',
  market_clipboardunavailable2: 'Nie udało się odczytać schowka. Kliknij pole i naciśnij Ctrl+V.',
  market_nothingcopied2:
    'W schowku nie ma kodu przedmiotu. W WoW kliknij przedmiot w torbach z Alt i naciśnij Ctrl+C.',
  market_invalidcode2:
    'To nie jest kod przedmiotu Brevane. W WoW ponownie kliknij przedmiot w torbach z Alt.',
  market_wrongcharacter2: 'Śledź postać {name} w WoW lub zmień aktywną postać przed importem.',
  market_fromcharacter2: 'Od {name} · do {quantity}',
  market_changeitem2: 'Zmień przedmiot',
  market_publishhelp2: 'Gildia widzi ofertę przez 7 dni. Wymianę ustalacie w WoW.',
  market_publish1: 'Opublikuj ofertę',
  market_publishing1: 'Publikowanie…',

  // Trade board: publishing
  market_importfirst2: 'Najpierw zaimportuj przedmiot',
  market_quantityrange2: 'Wybierz całkowitą ilość od 1 do {maximum}.',
  market_pricerequired2: 'Podaj cenę lub wybierz Wymiana albo Za darmo dla gildii.',
  market_pricetoohigh3: 'Suma przekracza limit złota w WoW. Zmniejsz cenę lub ilość.',
  market_publishfailed2: 'Nie udało się opublikować oferty. Szkic nadal tu jest, spróbuj ponownie.',
  market_published1: 'Opublikowano ofertę. Gildia już ją widzi.',

  // Trade board: interest and whispers
  market_interested1: 'Jestem zainteresowany',
  market_interesthelp2:
    '{name} zobaczy cię na liście zainteresowanych i może napisać do ciebie szeptem w WoW. Nic nie jest zarezerwowane.',
  market_removeinterest2: 'Cofnij zainteresowanie',
  market_interestnote2: '{name} może napisać do ciebie szeptem w WoW. Nic nie jest zarezerwowane.',
  market_interestedheading2: 'Zainteresowani',
  market_nointerest2:
    'Jeszcze nikt. Tutaj pojawią się członkowie gildii, którzy klikną Jestem zainteresowany.',
  market_contacthelp2:
    'Napisz do nich szeptem w WoW, aby ustalić wymianę. Zainteresowanie nie rezerwuje przedmiotu.',
  market_copywhisper2: 'Kopiuj szept',
  market_copied1: 'Skopiowano',
  market_copyfailed2: 'Nie udało się skopiować. Napisz szeptem do {name} w WoW.',
  market_whispertoseller3:
    '/w {name} Cześć! Interesuje mnie twój przedmiot {item} z tablicy handlowej.',
  market_whispertobuyer3:
    '/w {name} Cześć! Piszę w sprawie mojego przedmiotu {item} z tablicy handlowej.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Oznacz jako przekazane',
  market_deliverednotice2: 'Oznaczono jako przekazane.',
  market_withdrawconfirm2: 'Wycofać {item} od {name}? Członkowie gildii przestaną widzieć ofertę.',
  market_withdrawnnotice2: 'Wycofano ofertę.',
  market_actionfailed2: 'Nie udało się zapisać. Spróbuj ponownie.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Ekwipunek',
  wowcharactersheet_refresh3: 'Odśwież',
  wowcharactersheet_refreshing3: 'Aktualizowanie z Battle.net…',
  wowcharactersheet_updated3: 'Zaktualizowano {time}',
  wowcharactersheet_retryat4: 'Możesz sprawdzić ponownie {time}.',
  wowcharactersheet_fetching3: 'Pobieranie ekwipunku z Battle.net…',
  wowcharactersheet_refreshfailed4:
    'Battle.net nie odpowiedział na ostatnią aktualizację. Wyświetlany jest poprzedni ekwipunek.',
  wowcharactersheet_unavailable3:
    'Battle.net teraz nie odpowiada. Spróbuj odświeżyć za kilka minut.',
  wowcharactersheet_notfound4:
    'Battle.net nie ma postaci o nazwie {name} w tym regionie. Nazwa musi być zgodna z grą, łącznie z nazwiskiem.',
  wowcharactersheet_notfoundothers5: 'Tylko gracz może zmienić nazwę postaci.',
  wowcharactersheet_noregion4:
    'Ustaw region gildii w jej ustawieniach, aby Battle.net wiedział, gdzie szukać tej postaci.',
  wowcharactersheet_nocharacterregion5:
    'Wybierz region tej postaci, aby pobrać jej ekwipunek z Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: 'Poziom {level} · {race} · {className}',
  wowcharactersheet_talentstitle4: 'Talenty w grze',
  wowcharactersheet_itemlevel4: 'Średni ilvl',
  wowcharactersheet_enchants3: 'Enchanty',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Głowa',
  wowcharactersheet_slotneck4: 'Szyja',
  wowcharactersheet_slotshoulder4: 'Ramiona',
  wowcharactersheet_slotback4: 'Plecy',
  wowcharactersheet_slotchest4: 'Klatka piersiowa',
  wowcharactersheet_slotshirt4: 'Koszula',
  wowcharactersheet_slottabard4: 'Tabard',
  wowcharactersheet_slotwrist4: 'Nadgarstki',
  wowcharactersheet_slothands4: 'Dłonie',
  wowcharactersheet_slotwaist4: 'Pas',
  wowcharactersheet_slotlegs4: 'Nogi',
  wowcharactersheet_slotfeet4: 'Stopy',
  wowcharactersheet_slotfinger4: 'Palec',
  wowcharactersheet_slottrinket4: 'Trinket',
  wowcharactersheet_slotmainhand5: 'Główna ręka',
  wowcharactersheet_slotoffhand5: 'Druga ręka',
  wowcharactersheet_slotranged4: 'Broń dystansowa',
  wowcharactersheet_slotammo4: 'Amunicja',
  wowcharactersheet_itemlevelshort5: 'ilvl {level}',
  wowcharactersheet_renderalt4: '{name} w grze',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Zdrowie',
  wowcharactersheet_statpower4: 'Moc',
  wowcharactersheet_statstrength4: 'Siła',
  wowcharactersheet_statagility4: 'Zwinność',
  wowcharactersheet_statstamina4: 'Wytrzymałość',
  wowcharactersheet_statintellect4: 'Intelekt',
  wowcharactersheet_statspirit4: 'Duch',
  wowcharactersheet_statarmor4: 'Pancerz',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Walka wręcz',
  wowcharactersheet_statsranged4: 'Walka dystansowa',
  wowcharactersheet_statsspell4: 'Zaklęcia',
  wowcharactersheet_statsdefense4: 'Obrona',
  wowcharactersheet_statsresistances4: 'Odporności',
  wowcharactersheet_statdamage4: 'Obrażenia',
  wowcharactersheet_statspeed4: 'Szybkość',
  wowcharactersheet_statattackpower5: 'Siła ataku',
  wowcharactersheet_statcrit4: 'Szansa na krytyk',
  wowcharactersheet_stathit4: 'Szansa trafienia',
  wowcharactersheet_statspellpower5: 'Moc zaklęć',
  wowcharactersheet_stathealing4: 'Leczenie',
  wowcharactersheet_statmanaregen5: 'Regeneracja many',
  wowcharactersheet_statdefense4: 'Obrona',
  wowcharactersheet_statdodge4: 'Unik',
  wowcharactersheet_statparry4: 'Parowanie',
  wowcharactersheet_statblock4: 'Blok',
  wowcharactersheet_statfire4: 'Ogień',
  wowcharactersheet_statfrost4: 'Mróz',
  wowcharactersheet_statshadow4: 'Cień',
  wowcharactersheet_statnature4: 'Natura',
  wowcharactersheet_statarcane4: 'Magia tajemna',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Poziom przedmiotu {level}',
  wowcharactersheet_armorline4: 'Pancerz: {armor}',
  wowcharactersheet_requireslevel4: 'Wymaga poziomu {level}',
  wowcharactersheet_sellprice4: 'Cena sprzedaży:',
  wowcharactersheet_goldshort4: 'g',
  wowcharactersheet_silvershort4: 's',
  wowcharactersheet_coppershort4: 'c',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Zobacz w 3D',
  wowcharactersheet_viewerretry4: 'Spróbuj 3D ponownie',
  wowcharactersheet_viewerfailed4: 'Nie udało się wczytać modelu 3D.',
  wowcharactersheet_viewerloading4: 'Wczytywanie modelu 3D…',
  wowcharactersheet_viewercancel4: 'Anuluj',
  wowcharactersheet_viewerframe4: 'Model 3D postaci {name}',
  wowcharactersheet_viewercontrols4: 'Sterowanie widokiem 3D',
  wowcharactersheet_viewerrotateleft5: 'Obróć w lewo',
  wowcharactersheet_viewerplay4: 'Odtwórz animację',
  wowcharactersheet_viewerpause4: 'Wstrzymaj animację',
  wowcharactersheet_viewerrotateright5: 'Obróć w prawo',
  wowcharactersheet_viewerzoomout5: 'Oddal',
  wowcharactersheet_viewerzoomin5: 'Przybliż',
  wowcharactersheet_viewerface4: 'Przybliż twarz',
  wowcharactersheet_viewerreset4: 'Resetuj widok',
  wowcharactersheet_viewerclose4: 'Zamknij widok 3D',
  wowcharactersheet_viewerhint4:
    'Przeciągnij, aby obrócić. Przewiń, aby przybliżyć w miejscu kursora. Przeciągnij prawym przyciskiem lub z Shift, aby przesunąć.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Miękkie rezerwacje',
  vantorreservations_loadhelp3: 'Wczytaj miękkie rezerwacje',
  vantorreservations_unconfirmed2: 'Przed rozdaniem łupów sprawdź rajd i jego wersję w /bv → Raid.',
  vantorreservations_manualimport3:
    'Wyeksportuj zablokowany rajd ze strony w formacie Brevane. Wklej kod w /bv import i wybierz Import locally.',
  vantorreservations_stagingfailed3: 'Nie udało się przygotować rezerwacji. {message}',
  vantorreservations_revision2: 'Wersja {revision}',
  vantorreservations_unconfirmedstatus3: 'Niepotwierdzone w WoW',
  vantorreservations_staged2: 'Wpisz /reload w WoW',

  // Shared controls
  common_controls_clear1: 'Wyczyść',
  common_unknown1: 'Nieznane',
  ui_dialog_close2: 'Zamknij',
  ui_slider_value2: 'Wartość',
  datatable_workspace_clearsearch3: 'Wyczyść wyszukiwanie',
});
