import { Info, Skull, Target } from 'lucide-react';
import { memo } from 'react';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { localeNumber } from '../../ui/locale';
import { Picture } from '../../ui/picture';
import { meterClass } from '../meter/meter-classes';
import type { FightReplay } from './fight-replay';
import type { ArenaBounds } from './replay-frame';
import { HealthBar, healthText, SceneText } from './replay-health';
import { gridPath, mapPlace, mapScale, type PlacedMarker, SCALE_UNITS } from './replay-map';
import { type ReplayScene, type ReplayScenes, writeAttribute, writeText } from './replay-scenes';
import { useReplay } from './use-replay';

export interface ReplayPerson {
  name: string;
  classId: string | null;
  /** The player at this machine. */
  own: boolean;
  /** The picture of a target. */
  icon: string | null;
}

export type Who = (key: string) => ReplayPerson;

const UNKNOWN_TRAIL = '#f87171';
const UNKNOWN_RING = '#949ba4';
/** A dash and its gap. */
const DASH_PX = 7;

interface ReplayMapProps {
  detail: CombatDetail;
  arena: ArenaBounds;
  who: Who;
  replay: FightReplay;
  scenes: ReplayScenes;
}

/** Where everybody was last seen. */
export function ReplayMap({ detail, arena, who, replay, scenes }: ReplayMapProps) {
  const playing = useReplay(replay, (one) => one.playing());
  const { positions = [] } = detail.replay ?? {};
  const isTarget = ({ key }: { key: string }) => detail.targets.some((one) => one.key === key);
  const bosses = positions.filter(isTarget);
  const players = positions.filter((track) => !isTarget(track));
  return (
    <div
      ref={scenes.measure}
      data-playing={playing || undefined}
      className="group/map relative isolate aspect-square w-full max-w-[36rem] select-none overflow-hidden rounded-lg border bg-[radial-gradient(circle_at_50%_54%,#1d212c,var(--color-deep)_72%)] [container-type:inline-size]"
    >
      <svg
        aria-hidden="true"
        viewBox="0 0 100 100"
        preserveAspectRatio="none"
        className="absolute inset-0 size-full fill-none *:[vector-effect:non-scaling-stroke]"
      >
        <path d={gridPath(arena)} className="stroke-white/6" />
        {positions.map(({ key }) => (
          <path
            key={key}
            ref={scenes.draw<SVGPathElement>((path, { markers }) => {
              writeAttribute(path, 'd', trailPath(arena, markers.get(key)));
            })}
            stroke={meterClass(who(key).classId)?.color ?? UNKNOWN_TRAIL}
            strokeWidth={1.5}
            strokeOpacity={0.35}
            strokeLinejoin="round"
            strokeLinecap="round"
          />
        ))}
      </svg>
      {bosses.map(({ key }) => (
        <span
          key={key}
          aria-hidden="true"
          ref={scenes.draw<HTMLElement>((line, scene) => drawAim(line, scene, key))}
          className="absolute top-0 left-0 h-[1.5px] w-full origin-left bg-[linear-gradient(90deg,var(--color-destructive)_57%,transparent_57%)] opacity-80 ease-linear group-data-playing/map:transition-[translate,transform] group-data-playing/map:duration-200"
        />
      ))}
      {bosses.map(({ key }) => (
        <MapMarker key={key} marker={key} who={who(key)} scenes={scenes} boss />
      ))}
      {players.map(({ key }) => (
        <MapMarker key={key} marker={key} who={who(key)} scenes={scenes} />
      ))}
      {bosses.length > 0 && <BossPanel bosses={bosses} who={who} scenes={scenes} />}
      <MapNotes arena={arena} />
    </div>
  );
}

function trailPath(arena: ArenaBounds, marker: PlacedMarker | undefined) {
  if (!marker || marker.trail.length < 2) return '';
  const points = marker.trail.map(([worldX, worldY]) => {
    const { x, y } = mapPlace(arena, worldX, worldY);
    return `${x.toFixed(2)} ${y.toFixed(2)}`;
  });
  return `M${points.join('L')}`;
}

/** Lays a line as wide as the map from a boss to the player it hit, by transforms alone. */
function drawAim(line: HTMLElement, { frame, markers }: ReplayScene, boss: string) {
  const from = markers.get(boss)?.place;
  const to = markers.get(frame.aims.find((aim) => aim.from === boss)?.to ?? '')?.place;
  const x = from && to ? to.x - from.x : 0;
  const y = from && to ? to.y - from.y : 0;
  const length = Math.hypot(x, y);
  line.hidden = length === 0;
  if (!from || length === 0) return;
  line.style.translate = `${from.x}cqw ${from.y}cqw`;
  // As one matrix, so that it turns the short way round.
  line.style.transform = `matrix(${x / 100}, ${y / 100}, ${-y / length}, ${x / length}, 0, 0)`;
  line.style.backgroundSize = `${(DASH_PX * 100) / length}px 100%`;
}

const seconds = (ms: number) => Math.round(ms / 1000);

function markerText(marker: PlacedMarker | undefined, { name }: ReplayPerson) {
  if (!marker) return name;
  const { kind, ageMs, health, down, hit } = marker;
  const known = kind === 'player' && health;
  return [
    name,
    down && 'down',
    ageMs < 1000 ? 'seen just now' : `last seen ${seconds(ageMs)} s ago`,
    known && `${localeNumber(known.value)} / ${localeNumber(known.max)} HP`,
    hit && "the boss's last hit",
  ]
    .filter(Boolean)
    .join(' · ');
}

interface MapMarkerProps {
  /** The key of the player or target that it stands for. */
  marker: string;
  who: ReplayPerson;
  scenes: ReplayScenes;
  boss?: boolean;
}

/** Glides from place to place while the fight plays. */
export const MapMarker = memo(function MapMarker({
  marker: key,
  who,
  scenes,
  boss = false,
}: MapMarkerProps) {
  const { name, classId, own, icon } = who;
  const known = meterClass(classId);
  const text = ({ markers }: ReplayScene) => markerText(markers.get(key), who);
  return (
    <Tip content={<SceneText scenes={scenes} read={text} />}>
      <div
        role="img"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
        tabIndex={0}
        ref={scenes.draw<HTMLDivElement>((element, scene) => {
          const marker = scene.markers.get(key);
          element.hidden = !marker;
          if (!marker) return;
          const { place, stale, down, hit, above } = marker;
          element.style.translate = `calc(${place.x}cqw - 50%) calc(${place.y}cqw - 50%)`;
          element.toggleAttribute('data-stale', stale);
          element.toggleAttribute('data-down', down);
          element.toggleAttribute('data-hit', hit);
          element.toggleAttribute('data-above', above);
          writeAttribute(element, 'aria-label', text(scene));
        })}
        className={cn(
          'group/marker absolute top-0 left-0 rounded-full ease-linear hover:z-1 focus-visible:z-1 group-data-playing/map:transition-[translate] group-data-playing/map:duration-200',
          boss ? 'size-9' : 'size-7',
        )}
      >
        <span
          style={{ borderColor: boss ? undefined : (known?.color ?? UNKNOWN_RING) }}
          className={cn(
            'grid size-full place-items-center overflow-hidden rounded-full border-2 bg-deep group-data-stale/marker:border-dashed group-data-stale/marker:opacity-60',
            boss
              ? 'border-destructive'
              : 'group-data-hit/marker:ring-2 group-data-hit/marker:ring-destructive',
          )}
        >
          <Skull className="hidden size-4 text-destructive group-data-down/marker:block" />
          <span className="size-full place-items-center grid group-data-down/marker:hidden">
            {known && !boss ? (
              <img src={known.icon} alt="" className="size-4" />
            ) : (
              <Picture
                src={boss ? icon : null}
                className="size-full rounded-full object-cover"
                otherwise={<Target className="size-4 text-destructive" />}
              />
            )}
          </span>
        </span>
        {!boss && (
          <span className="absolute top-full left-1/2 grid -translate-x-1/2 justify-items-center gap-0.5 pt-0.5 group-data-above/marker:top-auto group-data-above/marker:bottom-full group-data-above/marker:pt-0 group-data-above/marker:pb-0.5">
            <span
              className={cn(
                'max-w-24 truncate font-medium text-2xs leading-3 [text-shadow:0_1px_2px_#000,0_0_3px_#000]',
                own && 'text-accent-foreground',
              )}
            >
              {name}
            </span>
            <HealthBar
              scenes={scenes}
              read={({ markers }) => markers.get(key)?.health}
              className="w-7 group-data-down/marker:hidden"
            />
            <span
              ref={scenes.draw((age, { markers }) => {
                const marker = markers.get(key);
                writeText(age, marker?.stale ? `${seconds(marker.ageMs)} s ago` : '');
              })}
              className="text-2xs text-muted leading-3 empty:hidden"
            />
          </span>
        )}
      </div>
    </Tip>
  );
});

interface BossPanelProps {
  bosses: readonly { key: string }[];
  who: Who;
  scenes: ReplayScenes;
}

function BossPanel({ bosses, who, scenes }: BossPanelProps) {
  return (
    <ul
      aria-label="Bosses"
      ref={scenes.draw<HTMLUListElement>((panel, { markers }) => {
        panel.hidden = !bosses.some(({ key }) => markers.has(key));
      })}
      className="absolute inset-x-0 top-0 z-2 grid max-h-2/5 gap-2 overflow-y-auto bg-linear-to-b from-black/75 to-black/35 px-3 py-2 text-xs"
    >
      {bosses.map(({ key }) => {
        const aimOf = ({ frame }: ReplayScene) => frame.aims.find(({ from }) => from === key);
        return (
          <li
            key={key}
            ref={scenes.draw<HTMLLIElement>((row, { markers }) => {
              row.hidden = !markers.has(key);
            })}
            className="grid gap-1"
          >
            <div className="flex items-center gap-2">
              <strong className="truncate font-semibold">{who(key).name}</strong>
              <Tip content="The last player the boss hit">
                <span
                  // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
                  tabIndex={0}
                  ref={scenes.draw<HTMLElement>((text, scene) => {
                    const aim = aimOf(scene);
                    text.hidden = !aim;
                    writeText(text, aim ? `hit ${who(aim.to).name}` : '');
                  })}
                  className="truncate rounded-sm text-destructive-text"
                />
              </Tip>
              <span
                ref={scenes.draw((text, { markers }) => {
                  writeText(text, healthText(markers.get(key)?.health));
                })}
                className="ml-auto font-semibold tabular-nums"
              />
            </div>
            <HealthBar
              scenes={scenes}
              read={({ markers }) => markers.get(key)?.health}
              className="h-1.5"
            />
          </li>
        );
      })}
    </ul>
  );
}

function MapNotes({ arena }: { arena: ArenaBounds }) {
  return (
    <div className="absolute bottom-2 left-3 z-2 grid justify-items-start gap-1 text-2xs text-muted">
      <Tip content="World units read as centimetres, so the scale is approximate">
        <span
          // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
          tabIndex={0}
          className="grid gap-0.5 rounded-sm"
        >
          10 m
          <span
            className="h-1 border-muted-foreground border-x border-b"
            style={{ width: `${SCALE_UNITS / mapScale(arena)}cqw` }}
          />
        </span>
      </Tip>
      <Tip content="The game sends a place only with skills and server moves, so each marker is where they were last seen. A marker fades once its place is over 10 s old.">
        <span
          // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
          tabIndex={0}
          className="flex items-center gap-1 rounded-sm"
        >
          <Info aria-hidden="true" className="size-3" />
          Last seen places · faded after 10 s
        </span>
      </Tip>
    </div>
  );
}
