import { CDN_ORIGIN } from '@/shared/build-settings';

type AllowanceLocale = 'en' | 'es' | 'fr' | 'pt-BR' | 'ru';

interface AllowanceBase {
  /** Players' choices of what to see are kept by this key. */
  key: string;
  /** The game's name of its picture. */
  icon: string;
  name: Readonly<Record<AllowanceLocale, string>>;
  /** Every character has its own, or all characters of one server share one. */
  scope: 'character' | 'server';
  /** Characters below this level don't have it yet. */
  unlockLevel?: number;
}

/** Entries or keys that the character holds. */
export interface TicketAllowance extends AllowanceBase {
  kind: 'ticket';
  ticketId: number;
  cap: number;
  /** The cap while the account's membership runs. */
  membershipCap?: number;
  /**
   * The game's own clock refills it, or every weekly reset sets it to the amount, or every daily
   * reset adds the amount up to the cap.
   */
  refill: { every: 'timer' } | { every: 'week' | 'day'; amount: number };
}

/** Time left in a zone. */
interface TimeAllowance extends AllowanceBase {
  kind: 'time';
  ticketId: number;
}

/** An amount that counts from zero after each reset. */
export interface EarnedAllowance extends AllowanceBase {
  kind: 'earned';
  source:
    | { reading: 'dailyMissions' | 'kinahToday' | 'abyssPointsWeek' | 'daevaPass' }
    | { reading: 'shopPurchase'; shopId: number };
  goal: number;
  period: 'day' | 'week';
}

export type Aion2Allowance = TicketAllowance | TimeAllowance | EarnedAllowance;

/** What the game limits per day or week, in the order in which players see it. */
export const aion2Allowances: readonly Aion2Allowance[] = [
  {
    key: 'nightmare',
    icon: 'Icon_Ticket_Entrance_BossChallenge_001',
    kind: 'ticket',
    ticketId: 4,
    name: { en: 'Nightmare', es: 'Pesadilla', fr: 'Cauchemar', 'pt-BR': 'Pesadelo', ru: 'Кошмар' },
    scope: 'character',
    cap: 14,
    refill: { every: 'timer' },
    unlockLevel: 45,
  },
  {
    key: 'transcendence',
    icon: 'Icon_Ticket_Entrance_PartyChallenge_001',
    kind: 'ticket',
    ticketId: 60_000_002,
    name: {
      en: 'Transcendence',
      es: 'Trascendencia',
      fr: 'Transcendance',
      'pt-BR': 'Transcendência',
      ru: 'Возвышение',
    },
    scope: 'character',
    cap: 14,
    refill: { every: 'timer' },
  },
  {
    key: 'transcendenceBosses',
    icon: 'Icon_Ticket_Add_PartyChallenge_001',
    kind: 'ticket',
    ticketId: 60_000_008,
    name: {
      en: 'Transcendence bosses',
      es: 'Jefes de Trascendencia',
      fr: 'Boss de Transcendance',
      'pt-BR': 'Chefes da Transcendência',
      ru: 'Боссы Возвышения',
    },
    scope: 'character',
    cap: 28,
    refill: { every: 'week', amount: 28 },
  },
  {
    key: 'conquest',
    icon: 'Icon_Ticket_Entrance_Dungeon_001',
    kind: 'ticket',
    ticketId: 60_000_006,
    name: {
      en: 'Conquest',
      es: 'Conquista',
      fr: 'Conquête',
      'pt-BR': 'Conquista',
      ru: 'Завоевание',
    },
    scope: 'character',
    cap: 21,
    refill: { every: 'timer' },
  },
  {
    key: 'conquestBosses',
    icon: 'Icon_Ticket_Add_Kill_Dungeon_001',
    kind: 'ticket',
    ticketId: 60_000_007,
    name: {
      en: 'Conquest bosses',
      es: 'Jefes de Conquista',
      fr: 'Boss de Conquête',
      'pt-BR': 'Chefes da Conquista',
      ru: 'Боссы Завоевания',
    },
    scope: 'character',
    cap: 35,
    refill: { every: 'week', amount: 35 },
  },
  {
    key: 'ascensionTrial',
    icon: 'Icon_Ticket_Entrance_Awaken_001',
    kind: 'ticket',
    ticketId: 80_000_001,
    name: {
      en: 'Ascension Trial',
      es: 'Prueba de ascenso',
      fr: "Épreuve d'Éveil",
      'pt-BR': 'Rito de Ascensão',
      ru: 'Битва пробуждения',
    },
    scope: 'character',
    cap: 3,
    refill: { every: 'timer' },
    unlockLevel: 45,
  },
  {
    key: 'subjugation',
    icon: 'Icon_Add_Ticket_Dungeon_001',
    kind: 'ticket',
    ticketId: 70_000_001,
    name: {
      en: 'Subjugation',
      es: 'Subyugación',
      fr: 'Neutralisation',
      'pt-BR': 'Caçada',
      ru: 'Покорение',
    },
    scope: 'character',
    cap: 3,
    refill: { every: 'timer' },
  },
  {
    key: 'abyssalForge',
    icon: 'Icon_Ticket_Entrance_Raid_001',
    kind: 'ticket',
    ticketId: 90_000_001,
    name: {
      en: 'Abyssal Forge',
      es: 'Forja Abismal',
      fr: "Creuset de l'Abîme",
      'pt-BR': 'Reforja Abissal',
      ru: 'Закалка пропасти',
    },
    scope: 'character',
    cap: 4,
    refill: { every: 'week', amount: 4 },
  },
  {
    key: 'corrodedFacility',
    icon: 'Icon_Ticket_Entrance_Raid_002',
    kind: 'ticket',
    ticketId: 90_000_003,
    name: {
      en: 'Corroded Decontamination Facility',
      es: 'Purificador de Erosión',
      fr: 'Sanctuaire de Purification',
      'pt-BR': 'Posto de Purificação',
      ru: 'Чистилище скверны',
    },
    scope: 'character',
    cap: 4,
    refill: { every: 'week', amount: 4 },
  },
  {
    key: 'chaliceOfMuspel',
    icon: 'Icon_Ticket_Entrance_Raid_003',
    kind: 'ticket',
    ticketId: 90_000_005,
    name: {
      en: 'Chalice of Muspel',
      es: 'Cáliz de Muspel',
      fr: 'Calice de Muspel',
      'pt-BR': 'Cálice de Muspel',
      ru: 'Чаша Мусфеля',
    },
    scope: 'character',
    cap: 4,
    refill: { every: 'week', amount: 4 },
  },
  {
    key: 'abandonedBalaurFortress',
    icon: 'Icon_Ticket_Entrance_DailyDungeon_001',
    kind: 'ticket',
    ticketId: 102,
    name: {
      en: 'Abandoned Balaur Fortress',
      es: 'Fortaleza Balaur Abandonada',
      fr: 'Forteresse Balaur abandonnée',
      'pt-BR': 'Fortaleza Abandonada dos Balaures',
      ru: 'Заброшенная крепость балауров',
    },
    scope: 'character',
    cap: 7,
    refill: { every: 'day', amount: 1 },
  },
  {
    key: 'fafniumLaboratory',
    icon: 'Icon_Ticket_Entrance_DailyDungeon_001',
    kind: 'ticket',
    ticketId: 103,
    name: {
      en: 'Fafnium Laboratory',
      es: 'Laboratorio de Fafnium',
      fr: 'Centre de recherche de Fafnium',
      'pt-BR': 'Laboratório de Fafnium',
      ru: 'Лаборатория фафниума',
    },
    scope: 'character',
    cap: 7,
    refill: { every: 'day', amount: 1 },
  },
  {
    key: 'shugoServerKeys',
    icon: 'Icon_Currency_Treasure_Key_Legend_004',
    kind: 'ticket',
    ticketId: 1,
    name: {
      en: 'Shugo Festival keys',
      es: 'Llaves del Festival de Shugo',
      fr: 'Clés du Festival des Shugos',
      'pt-BR': 'Chaves da Shugo Festa',
      ru: 'Ключи Фестиваля шиго',
    },
    scope: 'server',
    cap: 12,
    membershipCap: 21,
    refill: { every: 'timer' },
    unlockLevel: 13,
  },
  {
    key: 'dimensionalInvasion',
    icon: 'Icon_Currency_Treasure_Key_Common_004',
    kind: 'ticket',
    ticketId: 8,
    name: {
      en: 'Dimensional Invasion keys',
      es: 'Llaves de Invasión dimensional',
      fr: "Clés d'Invasion dimensionnelle",
      'pt-BR': 'Chaves da Invasão Dimensional',
      ru: 'Ключи Вторжения',
    },
    scope: 'server',
    cap: 7,
    refill: { every: 'timer' },
    unlockLevel: 45,
  },
  {
    key: 'unknownFissure',
    icon: 'Icon_Ticket_Entrance_DailyDungeon_001',
    kind: 'ticket',
    ticketId: 101,
    name: {
      en: 'Unknown Fissure',
      es: 'Grieta desconocida',
      fr: 'Brèche inconnue',
      'pt-BR': 'Fenda Desconhecida',
      ru: 'Неизведанная трещина',
    },
    scope: 'server',
    cap: 14,
    refill: { every: 'timer' },
    unlockLevel: 30,
  },
  {
    key: 'odyleEnergy',
    icon: 'Icon_Item_Odenergy_A_001',
    kind: 'ticket',
    ticketId: 60_000_001,
    name: {
      en: 'Odyle Energy',
      es: 'Energía de Od',
      fr: 'Énergie Od',
      'pt-BR': 'Energia de Od',
      ru: 'Эфирная энергия',
    },
    scope: 'character',
    cap: 560,
    membershipCap: 840,
    refill: { every: 'timer' },
    unlockLevel: 22,
  },
  {
    key: 'lowerAbyss',
    icon: 'Icon_Item_Currency_AbyssTicekt_A_c_001',
    kind: 'time',
    ticketId: 3,
    name: {
      en: 'Lower Abyss time',
      es: 'Tiempo del Abismo Inferior',
      fr: "Temps de l'Abysse inférieur",
      'pt-BR': 'Tempo do Abismo Inferior',
      ru: 'Время нижней Бездны',
    },
    scope: 'character',
    unlockLevel: 45,
  },
  {
    key: 'middleAbyss',
    icon: 'Icon_Item_Currency_AbyssTicket_A_c_002',
    kind: 'time',
    ticketId: 9,
    name: {
      en: 'Middle Abyss time',
      es: 'Tiempo del Abismo Intermedio',
      fr: "Temps de l'Abysse intermédiaire",
      'pt-BR': 'Tempo do Abismo Intermediário',
      ru: 'Время средней Бездны',
    },
    scope: 'character',
  },
  {
    key: 'upperAbyss',
    icon: 'Icon_Item_Currency_AbyssTicket_A_c_003',
    kind: 'time',
    ticketId: 13,
    name: {
      en: 'Upper Abyss time',
      es: 'Tiempo del Abismo Superior',
      fr: "Temps de l'Abysse supérieur",
      'pt-BR': 'Tempo do Abismo Superior',
      ru: 'Время верхней Бездны',
    },
    scope: 'character',
  },
  {
    key: 'dailyMissions',
    icon: 'Icon_Item_QuestScroll_A_001',
    kind: 'earned',
    name: {
      en: 'Daily missions',
      es: 'Misiones diarias',
      fr: 'Missions quotidiennes',
      'pt-BR': 'Missões diárias',
      ru: 'Ежедневные задания',
    },
    scope: 'server',
    source: { reading: 'dailyMissions' },
    goal: 5,
    period: 'day',
  },
  {
    key: 'kinahCap',
    icon: 'Icon_Currency_Coin_GoldNonbinding',
    kind: 'earned',
    name: {
      en: 'Kinah cap',
      es: 'Tope de kinah',
      fr: 'Plafond de kinahs',
      'pt-BR': 'Limite de kinah',
      ru: 'Лимит кинара',
    },
    scope: 'character',
    source: { reading: 'kinahToday' },
    goal: 1_000_000,
    period: 'day',
  },
  {
    key: 'abyssPoints',
    icon: 'Icon_abysspoint',
    kind: 'earned',
    name: {
      en: 'Abyss Points',
      es: 'Puntos del Abismo',
      fr: "Points d'Abysse",
      'pt-BR': 'Pontos do Abismo',
      ru: 'Очки Бездны',
    },
    scope: 'character',
    source: { reading: 'abyssPointsWeek' },
    goal: 2_000_000,
    period: 'week',
  },
  {
    key: 'daevaPass',
    icon: 'icon_battlepass',
    kind: 'earned',
    name: {
      en: 'Daeva Pass',
      es: 'Pase de Daeva',
      fr: 'Passe Daeva',
      'pt-BR': 'Passe Daeva',
      ru: 'Пропуск даэвы',
    },
    scope: 'character',
    source: { reading: 'daevaPass' },
    goal: 65_000,
    period: 'week',
  },
  {
    key: 'odylePurchase',
    icon: 'Icon_Item_Odenergy_A_001',
    kind: 'earned',
    name: {
      en: 'Odyle Energy purchase',
      es: 'Compra de Energía de Od',
      fr: "Achat d'Énergie Od",
      'pt-BR': 'Compra de Energia de Od',
      ru: 'Покупка эфирной энергии',
    },
    scope: 'character',
    source: { reading: 'shopPurchase', shopId: 100_134 },
    goal: 20,
    period: 'week',
  },
];

/** The most experience that a pass track gives per week; other tracks don't count. */
export const aion2DaevaPassWeeklyLimits: Readonly<Record<number, number>> = {
  10044: 50_000,
  20044: 50_000,
  10045: 15_000,
  20045: 15_000,
};

export const aion2TrackedTicketIds: ReadonlySet<number> = new Set(
  aion2Allowances.flatMap((allowance) => ('ticketId' in allowance ? [allowance.ticketId] : [])),
);

export const aion2TrackedShopIds: ReadonlySet<number> = new Set(
  aion2Allowances.flatMap((allowance) =>
    allowance.kind === 'earned' && allowance.source.reading === 'shopPurchase'
      ? [allowance.source.shopId]
      : [],
  ),
);

const BY_KEY = new Map(aion2Allowances.map((allowance) => [allowance.key, allowance]));

export function aion2AllowanceByKey(key: string): Aion2Allowance | undefined {
  return BY_KEY.get(key);
}

const LOCALES: Record<string, AllowanceLocale> = { es: 'es', fr: 'fr', pt: 'pt-BR', ru: 'ru' };

export function aion2AllowanceName(allowance: Pick<Aion2Allowance, 'name'>, locale: string) {
  return allowance.name[LOCALES[locale.slice(0, 2)] ?? 'en'];
}

export function aion2AllowanceIconUrl({ icon }: Pick<Aion2Allowance, 'icon'>) {
  return `${CDN_ORIGIN}/Brevane/aion-2/items/assets/Game/UI/Resource/Texture/Item/ETC/${icon}.webp`;
}
