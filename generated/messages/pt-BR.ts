/*
 * Supplies the Brazilian Portuguese interface text as one flat object that maps message keys to
 * strings. Most entries are plain strings, some with named slots in braces, and two hold an object
 * of plural forms for a counted noun. Nothing is filled in or chosen here: the slots and plural
 * forms leave the function as they are, for the calling side to resolve. The import is type-only,
 * so it is erased on compilation and the module loads nothing at run time. The key prefixes group
 * the text by screen: skill views, trade board, character sheet, soft reserves and shared
 * controls.
 */
import type { Translation } from './message';

/**
 * Each call builds a new object, so changing one result leaves the next untouched. Slot names such
 * as {count} are lookup names: move them within a sentence, but keep their spelling. Some texts
 * quote other labels and must change with them: market_nointerest2 repeats market_interested1,
 * market_pricerequired2 repeats the trade and gift labels, and wowcharactersheet_unavailable3
 * repeats "Atualizar". The whisper texts must begin with "/w {name} ", or WoW won't read them as
 * whispers. "Golpes extras" counts repeats per 100 events, so 150 repeats over 100 events read
 * 150%. Under standard Brazilian Portuguese plural rules, 0 and 1 both take the "one" form.
 */
export const ptBR = (): Translation => ({
  // Column headings that both skill views share
  rezoziradudu_detail_columnskill4: 'Habilidade',
  rezoziradudu_experimental_observation3: 'Observação',
  rezoziradudu_experimental_time3: 'Tempo',
  rezoziradudu_history_damage3: 'Dano',

  // Skills of one player beside the party
  rezoziradudu_skillperformance_breakdownhelp5:
    'Luta inteira. As taxas contam eventos de dano, incluindo DoT, agrupado sob sua habilidade. As médias do grupo reúnem eventos de todos os jogadores. As diferenças são pontos percentuais. Golpes múltiplos conta eventos com repetições; Golpes extras conta repetições por 100 eventos e pode passar de 100%. Os indicadores são provisórios.',
  rezoziradudu_skillperformance_comparison4:
    'Dano de habilidades e comparação dos modificadores do grupo',
  rezoziradudu_skillperformance_nodamage5: 'Nenhum dano de habilidade foi registrado.',
  rezoziradudu_skillperformance_share4: 'Participação',
  rezoziradudu_skillperformance_partyshare5: 'Participação no grupo',
  rezoziradudu_skillperformance_hits4: 'Golpes',
  rezoziradudu_skillperformance_events4: 'Eventos',
  rezoziradudu_skillperformance_crit4: 'Crítico',
  rezoziradudu_skillperformance_perfect4: 'Perfeito',
  rezoziradudu_skillperformance_double4: 'Duplo',
  rezoziradudu_skillperformance_back4: 'Pelas costas',
  rezoziradudu_skillperformance_multi4: 'Golpes múltiplos',
  rezoziradudu_skillperformance_extra4: 'Golpes extras',
  rezoziradudu_skillperformance_sortby5: 'Ordenar por {label}',
  rezoziradudu_skillperformance_deltahelp5:
    '{modifier} menos a média do grupo ponderada por eventos',
  rezoziradudu_skillperformance_nocomparison5: 'Sem comparação',
  rezoziradudu_skillperformance_partytotal5: 'Total do grupo / taxas',
  rezoziradudu_skillperformance_direct4: 'Direto',
  rezoziradudu_skillperformance_show4: 'Mostrar',
  rezoziradudu_skillperformance_hide4: 'Ocultar',
  rezoziradudu_skillperformance_toggleparts5: '{action} dano direto e DoT de {name}',

  // Skill cast timeline
  rezoziradudu_skillperformance_timeline4: 'Linha do tempo de habilidades',
  rezoziradudu_skillperformance_activations4: 'Ativações de habilidades e intervalos de recarga',
  rezoziradudu_skillperformance_timelinehelp5:
    'Mensagens de habilidades ativas, sem ticks de dano. Algumas enviam estágios secundários. Linhas cinzas mostram intervalos; faixas âmbar mostram o tempo disponível antes do próximo uso ou fim da luta. Atualizações de recarga substituem os tempos anteriores. Sem temporizador, a disponibilidade é desconhecida.',
  rezoziradudu_skillperformance_cooldownonly5: 'Só inícios de recarga',
  rezoziradudu_skillperformance_incomplete4:
    'A captura está incompleta. Os totais de recargas perdidas estão indisponíveis.',
  rezoziradudu_skillperformance_provisionalhelp5:
    'Os tempos são provisórios; atualizações da barra local confirmam reinícios e reduções. Variantes conhecidas compartilham recargas. Cargas, acesso ao alvo e esperas deliberadas são desconhecidos.',
  rezoziradudu_skillperformance_notiming5:
    'Nenhum tempo de uso foi registrado. Lutas antigas podem ser anteriores a essa captura.',
  rezoziradudu_skillperformance_nocasts5: 'Nenhuma mensagem de uso ou recarga foi registrada.',
  rezoziradudu_skillperformance_activationcount5: {
    one: '{count} ativação · {rate}/s após o pull',
    other: '{count} ativações · {rate}/s após o pull',
  },
  rezoziradudu_skillperformance_cooldowncount5: {
    one: '{count} início de recarga · {rate}/s após o pull',
    other: '{count} inícios de recarga · {rate}/s após o pull',
  },
  rezoziradudu_skillperformance_unusedready5: 'Tempo disponível sem uso: {time}',
  rezoziradudu_skillperformance_provisionaltime5: '{time} · provisório',
  rezoziradudu_skillperformance_castgap5: 'Intervalo de uso {time}',
  rezoziradudu_skillperformance_readyinterval5: 'Disponível sem uso de {start} a {end}',
  rezoziradudu_skillperformance_castat5: '{name}: {type} em {time}',
  rezoziradudu_skillperformance_activation4: 'ativação',
  rezoziradudu_skillperformance_cooldownstart5: 'início de recarga',
  rezoziradudu_skillperformance_casttooltip5: '{time} · {detail}',
  rezoziradudu_skillperformance_gaptime5: 'intervalo {time}',
  rezoziradudu_skillperformance_firstcast5: 'primeiro uso',
  rezoziradudu_skillperformance_selectedcast5: 'Ativação de {name} em {time}.',
  rezoziradudu_skillperformance_previousgap5: 'Intervalo desde a ativação anterior: {time}.',
  rezoziradudu_skillperformance_firstactivation5: 'Primeira ativação registrada.',
  rezoziradudu_skillperformance_allgaps5:
    'Todos os intervalos de ativação e atualizações de recarga',
  rezoziradudu_skillperformance_duration4: 'Duração',
  rezoziradudu_skillperformance_gap4: 'Intervalo de ativação',
  rezoziradudu_skillperformance_interval4: '{start} a {end}',
  rezoziradudu_skillperformance_update4: 'Atualização de recarga',
  rezoziradudu_skillperformance_remaining4: '{time} restante',

  // Trade board: tabs, search and list
  market_available1: 'Disponível',
  market_mine1: 'Minhas ofertas',
  market_offers1: 'Ofertas',
  market_newoffer2: 'Nova oferta',
  market_search1: 'Buscar itens…',
  market_loading1: 'Carregando ofertas…',
  market_loadfailed2: 'Não foi possível carregar as ofertas.',
  market_retry1: 'Tentar novamente',
  market_emptytitle2: 'Nenhuma oferta ainda',
  market_empty1: 'Nenhuma oferta ainda. Compartilhe algo útil para sua guilda.',
  market_nomatches2: 'Nenhum item encontrado',
  market_clear1: 'Limpar busca',

  // Trade board: state of an offer
  market_daysleft2: '{count} d restantes',
  market_hoursleft2: '{count} h restantes',
  market_delivered1: 'Entregue',
  market_withdrawn1: 'Retirado',
  market_expired1: 'Expirado',
  market_interestedcount2: '{count} interessados',
  market_interesteddone2: 'Interessado',

  // Trade board: item code on the clipboard
  market_copiedfromwow3: 'Copiado do WoW',
  market_reviewoffer2: 'Revisar oferta',
  market_dismiss1: 'Dispensar',

  // Trade board: terms of an offer
  market_offertype2: 'Oferta',
  market_sale1: 'Vender',
  market_trade1: 'Troca',
  market_gift1: 'Grátis para a guilda',
  market_quantity1: 'Quantidade',
  market_price1: 'Preço por unidade',
  market_stacktotallabel3: 'Total por {quantity}',
  market_peritem2: 'cada',
  market_stacktotal2: 'no total',
  market_wantinreturn3: 'Quer em troca',
  market_notelabel2: 'Nota',
  market_note1: 'Nota (opcional)',
  market_noteplaceholdertrade3: 'O que você quer em troca?',

  // Trade board: money
  market_goldamount2: '{count} de ouro',
  market_silveramount2: '{count} de prata',
  market_copperamount2: '{count} de cobre',
  market_gold1: 'Ouro',
  market_silver1: 'Prata',

  // Trade board: new offer
  market_codelabel2: 'Código do item',
  market_codeplaceholder2: 'Cole o código aqui (Ctrl+V)',
  market_paste1: 'Colar da área de transferência',
  market_clipboardunavailable2:
    'Não foi possível ler a área de transferência. Clique no campo e aperte Ctrl+V.',
  market_nothingcopied2:
    'Sua área de transferência não tem um código de item. No WoW, dê Alt+clique no item das suas bolsas e aperte Ctrl+C.',
  market_invalidcode2:
    'Esse não é um código de item do Brevane. No WoW, dê Alt+clique no item das suas bolsas de novo.',
  market_wrongcharacter2: 'Use {name} no WoW ou mude seu personagem ativo antes de importar.',
  market_fromcharacter2: 'De {name} · até {quantity}',
  market_changeitem2: 'Trocar item',
  market_publishhelp2: 'Sua guilda vê por 7 dias. A troca é combinada no WoW.',
  market_publish1: 'Publicar oferta',
  market_publishing1: 'Publicando…',

  // Trade board: publishing
  market_importfirst2: 'Importe um item primeiro',
  market_quantityrange2: 'Escolha uma quantidade inteira entre 1 e {maximum}.',
  market_pricerequired2: 'Informe um preço ou escolha Troca ou Grátis para a guilda.',
  market_pricetoohigh3:
    'Esse total passa do ouro que o WoW permite. Diminua o preço ou a quantidade.',
  market_publishfailed2:
    'Não foi possível publicar sua oferta. Seu rascunho continua aqui, tente de novo.',
  market_published1: 'Oferta publicada. Sua guilda já pode vê-la.',

  // Trade board: interest and whispers
  market_interested1: 'Tenho interesse',
  market_interesthelp2:
    '{name} verá você na lista de interessados e poderá sussurrar no WoW. Nada fica reservado.',
  market_removeinterest2: 'Remover interesse',
  market_interestnote2: '{name} pode sussurrar para você no WoW. Nada fica reservado.',
  market_interestedheading2: 'Interessados',
  market_nointerest2: 'Ninguém ainda. Quem clicar em Tenho interesse aparece aqui.',
  market_contacthelp2:
    'Sussurre para eles no WoW para combinar a troca. O interesse não reserva o item.',
  market_copywhisper2: 'Copiar sussurro',
  market_copied1: 'Copiado',
  market_copyfailed2: 'Não foi possível copiar. Sussurre para {name} no WoW.',
  market_whispertoseller3: '/w {name} Oi! Tenho interesse no seu {item} do mural de trocas.',
  market_whispertobuyer3: '/w {name} Oi! Sobre meu {item} no mural de trocas.',

  // Trade board: delivery and withdrawal
  market_markdelivered2: 'Marcar como entregue',
  market_deliverednotice2: 'Marcado como entregue.',
  market_withdrawconfirm2: 'Retirar {item} de {name}? A guilda não verá mais.',
  market_withdrawnnotice2: 'Oferta retirada.',
  market_actionfailed2: 'Não foi possível salvar. Tente de novo.',

  // Character sheet: gear and its updates
  wowcharactersheet_title3: 'Equipamento',
  wowcharactersheet_refresh3: 'Atualizar',
  wowcharactersheet_refreshing3: 'Atualizando pelo Battle.net…',
  wowcharactersheet_updated3: 'Atualizado {time}',
  wowcharactersheet_retryat4: 'Você pode verificar de novo {time}.',
  wowcharactersheet_fetching3: 'Buscando o equipamento no Battle.net…',
  wowcharactersheet_refreshfailed4:
    'O Battle.net não respondeu à última atualização. Mostrando o equipamento anterior.',
  wowcharactersheet_unavailable3:
    'O Battle.net não está respondendo agora. Tente Atualizar em alguns minutos.',
  wowcharactersheet_notfound4:
    'O Battle.net não tem nenhum personagem chamado {name} nesta região. O nome precisa ser igual ao do jogo, sobrenome incluído.',
  wowcharactersheet_notfoundothers5: 'Só o jogador pode renomear o personagem.',
  wowcharactersheet_noregion4:
    'Defina a região da guilda nas configurações para o Battle.net saber onde encontrar este personagem.',
  wowcharactersheet_nocharacterregion5:
    'Escolha a região deste personagem para obter seu equipamento do Battle.net.',

  // Character sheet: facts
  wowcharactersheet_identity3: '{race} {className} de nível {level}',
  wowcharactersheet_talentstitle4: 'Talentos no jogo',
  wowcharactersheet_itemlevel4: 'nv. médio',
  wowcharactersheet_enchants3: 'Encantamentos',

  // Character sheet: equipment slots
  wowcharactersheet_slothead4: 'Cabeça',
  wowcharactersheet_slotneck4: 'Pescoço',
  wowcharactersheet_slotshoulder4: 'Ombros',
  wowcharactersheet_slotback4: 'Costas',
  wowcharactersheet_slotchest4: 'Peito',
  wowcharactersheet_slotshirt4: 'Camisa',
  wowcharactersheet_slottabard4: 'Tabardo',
  wowcharactersheet_slotwrist4: 'Pulsos',
  wowcharactersheet_slothands4: 'Mãos',
  wowcharactersheet_slotwaist4: 'Cintura',
  wowcharactersheet_slotlegs4: 'Pernas',
  wowcharactersheet_slotfeet4: 'Pés',
  wowcharactersheet_slotfinger4: 'Dedo',
  wowcharactersheet_slottrinket4: 'Berloque',
  wowcharactersheet_slotmainhand5: 'Mão principal',
  wowcharactersheet_slotoffhand5: 'Mão secundária',
  wowcharactersheet_slotranged4: 'À distância',
  wowcharactersheet_slotammo4: 'Munição',
  wowcharactersheet_itemlevelshort5: 'nv. {level}',
  wowcharactersheet_renderalt4: '{name} no jogo',

  // Character sheet: main statistics
  wowcharactersheet_stathealth4: 'Vida',
  wowcharactersheet_statpower4: 'Poder',
  wowcharactersheet_statstrength4: 'Força',
  wowcharactersheet_statagility4: 'Agilidade',
  wowcharactersheet_statstamina4: 'Vigor',
  wowcharactersheet_statintellect4: 'Intelecto',
  wowcharactersheet_statspirit4: 'Espírito',
  wowcharactersheet_statarmor4: 'Armadura',

  // Character sheet: statistics by group
  wowcharactersheet_statsmelee4: 'Corpo a corpo',
  wowcharactersheet_statsranged4: 'À distância',
  wowcharactersheet_statsspell4: 'Feitiços',
  wowcharactersheet_statsdefense4: 'Defesa',
  wowcharactersheet_statsresistances4: 'Resistências',
  wowcharactersheet_statdamage4: 'Dano',
  wowcharactersheet_statspeed4: 'Velocidade',
  wowcharactersheet_statattackpower5: 'Poder de ataque',
  wowcharactersheet_statcrit4: 'Chance de crítico',
  wowcharactersheet_stathit4: 'Chance de acerto',
  wowcharactersheet_statspellpower5: 'Poder mágico',
  wowcharactersheet_stathealing4: 'Cura',
  wowcharactersheet_statmanaregen5: 'Regen. de mana',
  wowcharactersheet_statdefense4: 'Defesa',
  wowcharactersheet_statdodge4: 'Esquiva',
  wowcharactersheet_statparry4: 'Aparo',
  wowcharactersheet_statblock4: 'Bloqueio',
  wowcharactersheet_statfire4: 'Fogo',
  wowcharactersheet_statfrost4: 'Gélido',
  wowcharactersheet_statshadow4: 'Sombra',
  wowcharactersheet_statnature4: 'Natureza',
  wowcharactersheet_statarcane4: 'Arcano',

  // Character sheet: item tooltip
  wowcharactersheet_itemlevelline5: 'Nível do item {level}',
  wowcharactersheet_armorline4: '{armor} de Armadura',
  wowcharactersheet_requireslevel4: 'Requer nível {level}',
  wowcharactersheet_sellprice4: 'Preço de venda:',
  wowcharactersheet_goldshort4: 'o',
  wowcharactersheet_silvershort4: 'p',
  wowcharactersheet_coppershort4: 'c',

  // Character sheet: 3D viewer
  wowcharactersheet_viewer3d3: 'Ver em 3D',
  wowcharactersheet_viewerretry4: 'Tentar 3D de novo',
  wowcharactersheet_viewerfailed4: 'Não foi possível carregar o modelo 3D.',
  wowcharactersheet_viewerloading4: 'Carregando o modelo 3D…',
  wowcharactersheet_viewercancel4: 'Cancelar',
  wowcharactersheet_viewerframe4: 'Modelo 3D de {name}',
  wowcharactersheet_viewercontrols4: 'Controles da visualização 3D',
  wowcharactersheet_viewerrotateleft5: 'Girar para a esquerda',
  wowcharactersheet_viewerplay4: 'Reproduzir animação',
  wowcharactersheet_viewerpause4: 'Pausar animação',
  wowcharactersheet_viewerrotateright5: 'Girar para a direita',
  wowcharactersheet_viewerzoomout5: 'Afastar',
  wowcharactersheet_viewerzoomin5: 'Aproximar',
  wowcharactersheet_viewerface4: 'Enquadrar o rosto',
  wowcharactersheet_viewerreset4: 'Redefinir visualização',
  wowcharactersheet_viewerclose4: 'Fechar visualização 3D',
  wowcharactersheet_viewerhint4:
    'Arraste para girar. Role para aproximar onde você aponta. Arraste com o botão direito ou Shift para mover.',

  // Soft reserves of the addon screen
  vantorreservations_title2: 'Reservas flexíveis',
  vantorreservations_loadhelp3: 'Carregar reservas flexíveis',
  vantorreservations_unconfirmed2:
    'Confira a raide e a revisão em /bv → Raid antes de distribuir o saque.',
  vantorreservations_manualimport3:
    'Exporte a raide bloqueada no site em formato Brevane. Cole o código em /bv import e escolha Import locally.',
  vantorreservations_stagingfailed3: 'Não foi possível preparar as reservas. {message}',
  vantorreservations_revision2: 'Revisão {revision}',
  vantorreservations_unconfirmedstatus3: 'Sem confirmação no WoW',
  vantorreservations_staged2: 'Use /reload no WoW',

  // Shared controls
  common_controls_clear1: 'Limpar',
  common_unknown1: 'Desconhecido',
  ui_dialog_close2: 'Fechar',
  ui_slider_value2: 'Valor',
  datatable_workspace_clearsearch3: 'Limpar busca',
});
