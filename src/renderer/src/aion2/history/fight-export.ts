import type { MeterFight } from '@/shared/fights/aion2-fight-entries';

const CAVEAT =
  'Experimental healing, defense, support and player-directed capture is enabled. Packet flags, healing versus shields, mitigation and PvP allegiance await game-log validation. Kill outcome remains unknown.';

/** How long the browser may take to fetch a download from its temporary address. */
const ADDRESS_MS = 1000;

export function fightExportName({ scope, startedAt }: Pick<MeterFight, 'scope' | 'startedAt'>) {
  return `aion2-${scope}-${startedAt ?? 'unknown'}.json`;
}

/** The exported file, version 1. Other programs read it. */
export function fightExport(fight: MeterFight): string {
  const { partial, adapterVersion = null, startedAt } = fight;
  const document = {
    version: 1,
    game: 'aion-2',
    outcome: 'unknown',
    captureQuality: partial ? 'partial' : 'observed',
    statisticsCaveat: CAVEAT,
    metricsEnabled: { healing: true, defense: true, support: true, pvp: true },
    metricsValidated: false,
    adapterVersion,
    clock: {
      unit: 'unix-ms',
      firstEventAt: startedAt,
      observationOffsets: 'milliseconds after firstEventAt',
    },
    fight,
  };
  return JSON.stringify(document, null, 2);
}

/** Hands the fight to the user as a file. */
export function downloadFight(fight: MeterFight): void {
  const file = new Blob([fightExport(fight)], { type: 'application/json' });
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = fightExportName(fight);
  link.click();
  setTimeout(URL.revokeObjectURL, ADDRESS_MS, link.href);
}
