/*
 * Supplies the Russian interface text as one flat object of message keys, covering the skill
 * views, the trade board, the character sheet, soft reserves and shared controls. Control simply
 * passes through one function that returns the literal, with brace slots still unfilled. The two
 * counted entries, for activations and cooldown starts, carry four plural forms where a plain
 * string would give the wrong noun ending. Other counts avoid agreement through abbreviations or
 * by placing the number after a label, as market_interestedcount2 does. The type-only import
 * disappears on compilation, so loading this module runs no other one.
 */
import type { Translation } from './message';

/**
 * The type argument names the plural categories used by the two counted entries, so keep all four
 * forms in both. Under standard Russian rules 1 and 21 take "one" (1 применение), 2 to 4 and 22
 * take "few" (3 применения), 0, 5 to 20 and 11 take "many" (5 применений), and fractions take
 * "other" (1,5 применения). That is why "few" and "other" share their wording yet both stay.
 * Labels quoted in «» must match their buttons: «Обновить», «Мне интересно», «Обмен» and
 * «Бесплатно для гильдии». Commands such as /reload and /bv import are typed in the game, so they
 * stay untranslated.
 */
export const ru = (): Translation<'one' | 'few' | 'many' | 'other'> => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Навык',
  rezoziradudu_experimental_observation3: 'Наблюдение',
  rezoziradudu_experimental_time3: 'Время',
  rezoziradudu_history_damage3: 'Урон',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Весь бой. Частоты учитывают события урона, включая DoT в составе умения. Средние группы объединяют события всех игроков. Разницы указаны в процентных пунктах. Мультиудар считает события с повторами, а дополнительные удары считают повторы на 100 событий и могут превышать 100%. Флаги предварительные.',
  rezoziradudu_skillperformance_comparison4: 'Урон умений и сравнение модификаторов группы',
  rezoziradudu_skillperformance_nodamage5: 'Урон умений не записан.',
  rezoziradudu_skillperformance_share4: 'Доля',
  rezoziradudu_skillperformance_partyshare5: 'Доля группы',
  rezoziradudu_skillperformance_hits4: 'Удары',
  rezoziradudu_skillperformance_events4: 'События',
  rezoziradudu_skillperformance_crit4: 'Крит',
  rezoziradudu_skillperformance_perfect4: 'Идеальный',
  rezoziradudu_skillperformance_double4: 'Двойной',
  rezoziradudu_skillperformance_back4: 'В спину',
  rezoziradudu_skillperformance_multi4: 'Мультиудар',
  rezoziradudu_skillperformance_extra4: 'Дополнительные удары',
  rezoziradudu_skillperformance_sortby5: 'Сортировать по {label}',
  rezoziradudu_skillperformance_deltahelp5: '{modifier} минус среднее группы с весом по событиям',
  rezoziradudu_skillperformance_nocomparison5: 'Нет сравнения',
  rezoziradudu_skillperformance_partytotal5: 'Итог группы / частоты',
  rezoziradudu_skillperformance_direct4: 'Прямой',
  rezoziradudu_skillperformance_show4: 'Показать',
  rezoziradudu_skillperformance_hide4: 'Скрыть',
  rezoziradudu_skillperformance_toggleparts5: '{action} прямой урон и DoT умения {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Шкала применения умений',
  rezoziradudu_skillperformance_activations4: 'Применение умений и промежутки отката',
  rezoziradudu_skillperformance_timelinehelp5:
    'Сообщения активных умений, без тиков урона. Некоторые умения отправляют дополнительные этапы. Серые линии показывают промежутки, янтарные отрезки показывают готовность до следующего применения или конца боя. Обновления отката заменяют прежние таймеры. Без таймера готовность неизвестна.',
  rezoziradudu_skillperformance_cooldownonly5: 'Только начало отката',
  rezoziradudu_skillperformance_incomplete4:
    'Запись неполная. Итоги пропущенных откатов недоступны.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Таймеры применения предварительные; обновления локальной панели подтверждают сбросы и сокращения. У известных вариантов общие откаты. Наличие зарядов, доступность цели и намеренные задержки неизвестны.',
  rezoziradudu_skillperformance_notiming5:
    'Время применения не записано. Старые бои могли пройти до появления этой записи.',
  rezoziradudu_skillperformance_nocasts5: 'Сообщения о применении и откате не записаны.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} применение · {rate}/с после пула',
    few: '{count} применения · {rate}/с после пула',
    many: '{count} применений · {rate}/с после пула',
    other: '{count} применения · {rate}/с после пула',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} начало отката · {rate}/с после пула',
    few: '{count} начала отката · {rate}/с после пула',
    many: '{count} начал отката · {rate}/с после пула',
    other: '{count} начала отката · {rate}/с после пула',
  },
  rezoziradudu_skillperformance_unusedready5: 'Неиспользованная готовность: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · предварительно',
  rezoziradudu_skillperformance_castgap5: 'Промежуток применения {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Готовность без применения: {start} – {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} в {time}',
  rezoziradudu_skillperformance_activation4: 'применение',
  rezoziradudu_skillperformance_cooldownstart5: 'начало отката',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'промежуток {time}',
  rezoziradudu_skillperformance_firstcast5: 'первое применение',
  rezoziradudu_skillperformance_selectedcast5: 'Применение {name} в {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Промежуток с прошлого применения: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Первое записанное применение.',
  rezoziradudu_skillperformance_allgaps5: 'Все промежутки применения и обновления отката',
  rezoziradudu_skillperformance_duration4: 'Длительность',
  rezoziradudu_skillperformance_gap4: 'Промежуток применения',
  rezoziradudu_skillperformance_interval4: '{start} – {end}',
  rezoziradudu_skillperformance_update4: 'Обновление отката',
  rezoziradudu_skillperformance_remaining4: 'Осталось {time}',

  // Trade board: tabs, search and list
  market_available1: 'Доступно',
  market_mine1: 'Мои предложения',
  market_offers1: 'Предложения',
  market_newoffer2: 'Новое предложение',
  market_search1: 'Поиск предметов…',
  market_loading1: 'Загрузка предложений…',
  market_loadfailed2: 'Не удалось загрузить предложения.',
  market_retry1: 'Повторить',
  market_emptytitle2: 'Предложений пока нет',
  market_empty1: 'Предложений пока нет. Поделитесь чем-нибудь полезным для гильдии.',
  market_nomatches2: 'Предметы не найдены',
  market_clear1: 'Очистить поиск',

  // Trade board: state of an offer
  market_daysleft2: 'осталось {count} д',
  market_hoursleft2: 'осталось {count} ч',
  market_delivered1: 'Передано',
  market_withdrawn1: 'Снято',
  market_expired1: 'Истекло',
  market_interestedcount2: 'Интересуются: {count}',
  market_interesteddone2: 'Вы откликнулись',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Скопировано из WoW',
  market_reviewoffer2: 'Проверить',
  market_dismiss1: 'Скрыть',

  // Trade board: terms of an offer
  market_offertype2: 'Предложение',
  market_sale1: 'Продать',
  market_trade1: 'Обмен',
  market_gift1: 'Бесплатно для гильдии',
  market_quantity1: 'Количество',
  market_price1: 'Цена за штуку',
  market_stacktotallabel3: 'Всего за {quantity}',
  market_peritem2: 'за шт.',
  market_stacktotal2: 'всего',
  market_wantinreturn3: 'Нужно взамен',
  market_notelabel2: 'Примечание',
  market_note1: 'Примечание (необязательно)',
  market_noteplaceholdertrade3: 'Что хотите взамен?',

  // Trade board: money
  market_goldamount2: '{count} золота',
  market_silveramount2: '{count} серебра',
  market_copperamount2: '{count} меди',
  market_gold1: 'Золото',
  market_silver1: 'Серебро',

  // Trade board: new offer
  market_codelabel2: 'Код предмета',
  market_codeplaceholder2: 'Вставьте код сюда (Ctrl+V)',
  market_paste1: 'Вставить из буфера обмена',
  market_clipboardunavailable2:
    'Не удалось прочитать буфер обмена. Щёлкните по полю и нажмите Ctrl+V.',
  market_nothingcopied2:
    'В буфере обмена нет кода предмета. В WoW щёлкните по предмету в сумке с Alt и нажмите Ctrl+C.',
  market_invalidcode2:
    'Это не код предмета Brevane. В WoW снова щёлкните по предмету в сумке с Alt.',
  market_wrongcharacter2:
    'Используйте {name} в WoW или смените активного персонажа перед импортом.',
  market_fromcharacter2: 'От {name} · до {quantity}',
  market_changeitem2: 'Сменить предмет',
  market_publishhelp2: 'Гильдия видит его 7 дней. О передаче договариваетесь в WoW.',
  market_publish1: 'Опубликовать',
  market_publishing1: 'Публикация…',

  // Trade board: publishing
  market_importfirst2: 'Сначала импортируйте предмет',
  market_quantityrange2: 'Выберите целое количество от 1 до {maximum}.',
  market_pricerequired2: 'Укажите цену или выберите «Обмен» или «Бесплатно для гильдии».',
  market_pricetoohigh3: 'Эта сумма больше, чем позволяет WoW. Уменьшите цену или количество.',
  market_publishfailed2:
    'Не удалось опубликовать предложение. Черновик остался здесь, попробуйте ещё раз.',
  market_published1: 'Предложение опубликовано. Гильдия уже видит его.',

  // Trade board: interest and whispers
  market_interested1: 'Мне интересно',
  market_interesthelp2:
    '{name} увидит вас среди откликнувшихся и сможет написать шёпотом в WoW. Ничего не резервируется.',
  market_removeinterest2: 'Отменить отклик',
  market_interestnote2: '{name} может написать вам шёпотом в WoW. Ничего не резервируется.',
  market_interestedheading2: 'Откликнулись',
  market_nointerest2: 'Пока никого. Здесь появятся те, кто нажмёт «Мне интересно».',
  market_contacthelp2:
    'Напишите им шёпотом в WoW, чтобы договориться. Отклик не резервирует предмет.',
  market_copywhisper2: 'Копировать шёпот',
  market_copied1: 'Скопировано',
  market_copyfailed2: 'Не удалось скопировать. Напишите {name} шёпотом в WoW.',
  market_whispertoseller3: '/w {name} Привет! Меня интересует твой {item} с доски обмена.',
  market_whispertobuyer3: '/w {name} Привет! По поводу моего {item} на доске обмена.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Отметить переданным',
  market_deliverednotice2: 'Отмечено как переданное.',
  market_withdrawconfirm2: 'Снять {item} игрока {name}? Гильдия больше не увидит это предложение.',
  market_withdrawnnotice2: 'Предложение снято.',
  market_actionfailed2: 'Не удалось сохранить. Попробуйте ещё раз.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Снаряжение',
  wowcharactersheet_refresh3: 'Обновить',
  wowcharactersheet_refreshing3: 'Обновление из Battle.net…',
  wowcharactersheet_updated3: 'Обновлено {time}',
  wowcharactersheet_retryat4: 'Проверить снова можно {time}.',
  wowcharactersheet_fetching3: 'Загрузка снаряжения из Battle.net…',
  wowcharactersheet_refreshfailed4:
    'Battle.net не ответил при последнем обновлении. Показано прежнее снаряжение.',
  wowcharactersheet_unavailable3:
    'Battle.net сейчас не отвечает. Нажмите «Обновить» через несколько минут.',
  wowcharactersheet_notfound4:
    'В Battle.net нет персонажа {name} в этом регионе. Имя должно совпадать с игровым, вместе с фамилией.',
  wowcharactersheet_notfoundothers5: 'Только игрок может переименовать персонажа.',
  wowcharactersheet_noregion4:
    'Укажите регион гильдии в её настройках, чтобы Battle.net знал, где искать этого персонажа.',
  wowcharactersheet_nocharacterregion5:
    'Выберите регион этого персонажа, чтобы загрузить его экипировку из Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: '{race} {className}, уровень {level}',
  wowcharactersheet_talentstitle4: 'Таланты в игре',
  wowcharactersheet_itemlevel4: 'Средний ур.',
  wowcharactersheet_enchants3: 'Чары',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Голова',
  wowcharactersheet_slotneck4: 'Шея',
  wowcharactersheet_slotshoulder4: 'Плечи',
  wowcharactersheet_slotback4: 'Спина',
  wowcharactersheet_slotchest4: 'Грудь',
  wowcharactersheet_slotshirt4: 'Рубашка',
  wowcharactersheet_slottabard4: 'Гербовая накидка',
  wowcharactersheet_slotwrist4: 'Запястья',
  wowcharactersheet_slothands4: 'Кисти рук',
  wowcharactersheet_slotwaist4: 'Пояс',
  wowcharactersheet_slotlegs4: 'Ноги',
  wowcharactersheet_slotfeet4: 'Ступни',
  wowcharactersheet_slotfinger4: 'Палец',
  wowcharactersheet_slottrinket4: 'Аксессуар',
  wowcharactersheet_slotmainhand5: 'Правая рука',
  wowcharactersheet_slotoffhand5: 'Левая рука',
  wowcharactersheet_slotranged4: 'Дальний бой',
  wowcharactersheet_slotammo4: 'Боеприпасы',
  wowcharactersheet_itemlevelshort5: 'ур. {level}',
  wowcharactersheet_renderalt4: '{name} в игре',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Здоровье',
  wowcharactersheet_statpower4: 'Энергия',
  wowcharactersheet_statstrength4: 'Сила',
  wowcharactersheet_statagility4: 'Ловкость',
  wowcharactersheet_statstamina4: 'Выносливость',
  wowcharactersheet_statintellect4: 'Интеллект',
  wowcharactersheet_statspirit4: 'Дух',
  wowcharactersheet_statarmor4: 'Броня',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Ближний бой',
  wowcharactersheet_statsranged4: 'Дальний бой',
  wowcharactersheet_statsspell4: 'Заклинания',
  wowcharactersheet_statsdefense4: 'Защита',
  wowcharactersheet_statsresistances4: 'Сопротивления',
  wowcharactersheet_statdamage4: 'Урон',
  wowcharactersheet_statspeed4: 'Скорость',
  wowcharactersheet_statattackpower5: 'Сила атаки',
  wowcharactersheet_statcrit4: 'Шанс крит. удара',
  wowcharactersheet_stathit4: 'Меткость',
  wowcharactersheet_statspellpower5: 'Сила заклинаний',
  wowcharactersheet_stathealing4: 'Исцеление',
  wowcharactersheet_statmanaregen5: 'Восполнение маны',
  wowcharactersheet_statdefense4: 'Защита',
  wowcharactersheet_statdodge4: 'Уклонение',
  wowcharactersheet_statparry4: 'Парирование',
  wowcharactersheet_statblock4: 'Блок',
  wowcharactersheet_statfire4: 'Огонь',
  wowcharactersheet_statfrost4: 'Лёд',
  wowcharactersheet_statshadow4: 'Тьма',
  wowcharactersheet_statnature4: 'Природа',
  wowcharactersheet_statarcane4: 'Тайная магия',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Уровень предмета: {level}',
  wowcharactersheet_armorline4: 'Броня: {armor}',
  wowcharactersheet_requireslevel4: 'Требуется уровень {level}',
  wowcharactersheet_sellprice4: 'Цена продажи:',
  wowcharactersheet_goldshort4: 'з',
  wowcharactersheet_silvershort4: 'с',
  wowcharactersheet_coppershort4: 'м',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Смотреть в 3D',
  wowcharactersheet_viewerretry4: 'Повторить 3D',
  wowcharactersheet_viewerfailed4: 'Не удалось загрузить 3D-модель.',
  wowcharactersheet_viewerloading4: 'Загрузка 3D-модели…',
  wowcharactersheet_viewercancel4: 'Отменить',
  wowcharactersheet_viewerframe4: '3D-модель: {name}',
  wowcharactersheet_viewercontrols4: 'Управление 3D-видом',
  wowcharactersheet_viewerrotateleft5: 'Повернуть влево',
  wowcharactersheet_viewerplay4: 'Воспроизвести анимацию',
  wowcharactersheet_viewerpause4: 'Приостановить анимацию',
  wowcharactersheet_viewerrotateright5: 'Повернуть вправо',
  wowcharactersheet_viewerzoomout5: 'Отдалить',
  wowcharactersheet_viewerzoomin5: 'Приблизить',
  wowcharactersheet_viewerface4: 'Показать лицо',
  wowcharactersheet_viewerreset4: 'Сбросить вид',
  wowcharactersheet_viewerclose4: 'Закрыть 3D-вид',
  wowcharactersheet_viewerhint4:
    'Перетащите, чтобы вращать. Прокрутка приближает к курсору. Перетащите правой кнопкой или с Shift, чтобы сдвинуть.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Мягкие резервы',
  vantorreservations_loadhelp3: 'Загрузить резервы',
  vantorreservations_unconfirmed2: 'Перед раздачей добычи сверьте рейд и версию в /bv → Raid.',
  vantorreservations_manualimport3:
    'Экспортируйте закрытый рейд на сайте в формате Brevane. Вставьте код в /bv import и выберите Import locally.',
  vantorreservations_stagingfailed3: 'Не удалось подготовить резервы. {message}',
  vantorreservations_revision2: 'Версия {revision}',
  vantorreservations_unconfirmedstatus3: 'Не подтверждено в WoW',
  vantorreservations_staged2: 'Введите /reload в WoW',

  // Shared controls
  common_controls_clear1: 'Очистить',
  common_unknown1: 'Неизвестно',
  ui_dialog_close2: 'Закрыть',
  ui_slider_value2: 'Значение',
  datatable_workspace_clearsearch3: 'Очистить поиск',
});
