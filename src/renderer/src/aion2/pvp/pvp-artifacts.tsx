import type { PvpContext, PvpOccupation } from '@/shared/readings/aion2-pvp';
import { Tip } from '../../ui/flat/tooltip';
import { EmptyTab } from '../fight/fight-view-pieces';
import { ABYSS_ARTIFACT_NAMES, observationAge, sessionDuration } from '../meter/pvp-presentation';

const LOWER_ZONE = 1001;

interface ArtifactsProps {
  context: PvpContext;
  now: number;
}

export function occupationText({ zoneId, endsAt }: PvpOccupation, now: number) {
  const zone = `${zoneId === LOWER_ZONE ? 'Lower' : 'Middle'} occupation`;
  if (endsAt > now) return `${zone} ends in ${sessionDuration(now, endsAt)}`;
  return endsAt === 0 ? `${zone} end not seen` : `${zone} ended`;
}

/** Who holds the artifacts of the Abyss. */
export function Artifacts({ context, now }: ArtifactsProps) {
  const { artifacts, occupations, artifactsReadAt } = context;
  if (artifactsReadAt === null) {
    return (
      <EmptyTab title="Artifacts not seen yet">
        Their owners show up here once the game sends them for this map.
      </EmptyTab>
    );
  }
  return (
    <div className="flex flex-col gap-2 text-xs">
      {artifacts.length > 0 && (
        <table
          aria-label="Artifacts"
          className="w-full max-w-md border-separate border-spacing-y-px"
        >
          <thead>
            <tr className="text-left text-muted">
              <th scope="col" className="px-1.5 py-1 font-medium">
                Artifact
              </th>
              <th scope="col" className="px-1.5 py-1 font-medium">
                <Tip content="Sides belong to this matchup. They don't name a faction.">
                  {/* biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too */}
                  <span tabIndex={0}>Held by</span>
                </Tip>
              </th>
            </tr>
          </thead>
          <tbody>
            {artifacts.map(({ artifactId, ownerSide }) => (
              <tr key={artifactId} className="transition-colors hover:bg-control">
                <th scope="row" className="h-6 rounded-l-sm px-1.5 text-left font-medium">
                  {ABYSS_ARTIFACT_NAMES[artifactId]}
                </th>
                <td className="rounded-r-sm px-1.5 text-muted">
                  {ownerSide === 0 ? 'Unclaimed' : `Side ${ownerSide}`}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      {occupations.map((occupation) => (
        <p key={occupation.zoneId} className="px-1.5 text-faint tabular-nums">
          {occupationText(occupation, now)}
        </p>
      ))}
    </div>
  );
}

export function ArtifactsSeen({ context: { artifactsReadAt }, now }: ArtifactsProps) {
  if (artifactsReadAt === null) return null;
  return <span>Artifacts seen {observationAge(artifactsReadAt, now)}</span>;
}
