import {
  ChevronRight,
  CloudUpload,
  CodeXml,
  ExternalLink,
  Gamepad2,
  Info,
  type LucideIcon,
  Monitor,
} from 'lucide-react';
import {
  type ComponentProps,
  type ReactElement,
  type ReactNode,
  useId,
  useRef,
  useState,
} from 'react';
import type { OverlayBridge } from '@/bridge/api';
import { type CaptureAccess, captureAccess } from '@/shared/capture/meter-setup';
import { CAPTURE_NAMES, CAPTURE_NOTES } from '@/shared/capture/meter-setup-texts';
import type { OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';
import { useBossFightsPublished } from '../../aion2/meter/use-boss-fight-publishing';
import { cn } from '../../ui/cn';
import { Group, TextLink } from '../../ui/dense-controls';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/flat/tooltip';
import { LEAVES } from './how-it-works-facts';
import {
  type LicenseNotice,
  MIT_NOTICES,
  OPEN_SOURCE_CREDITS,
  type OpenSourceCredit,
} from './open-source-credits';

type LinkBridge = Pick<OverlayBridge, 'openLink' | 'openInApp'>;

const FOCUS_FRAMES = 30;
const PUBLISH_SWITCH =
  '[data-settings-category="meter"] [role="switch"][aria-label="Publish boss fights"]';

/** The meter's settings may still be on their way, and the switch may never come. */
export function focusPublishSwitch(frames = FOCUS_FRAMES) {
  const publish = document.querySelector<HTMLElement>(PUBLISH_SWITCH);
  if (publish) {
    publish.scrollIntoView({ block: 'center' });
    publish.focus({ preventScroll: true });
  } else if (frames > 0) {
    requestAnimationFrame(() => focusPublishSwitch(frames - 1));
  }
}

interface DetailProps {
  detail: ReactNode;
  /** What the detail explains. */
  children: ReactElement;
}

/** Pointing shows it; assistive technology reads it without. */
export function Detail({ detail, children }: DetailProps) {
  const id = useId();
  return (
    <>
      <Tooltip>
        <TooltipTrigger render={children} aria-describedby={id} />
        <TooltipContent>{detail}</TooltipContent>
      </Tooltip>
      <span id={id} hidden>
        {detail}
      </span>
    </>
  );
}

export function Hint({ children }: { children: ReactNode }) {
  return <span className="mt-1 block text-muted">{children}</span>;
}

interface FactCardProps {
  icon: LucideIcon;
  title: string;
  detail?: ReactNode;
  children: ReactNode;
}

export function FactCard({ icon: Icon, title, detail, children }: FactCardProps) {
  return (
    <li className="flex flex-col gap-1 rounded-md border border-white/8 p-2.5 last:odd:col-span-full">
      <div className="flex min-h-5 items-center gap-2">
        <Icon aria-hidden className="size-4 shrink-0 text-primary" />
        <h3 className="min-w-0 flex-1 font-semibold text-sm">{title}</h3>
        {detail && (
          <Detail detail={detail}>
            <button
              type="button"
              aria-label={`More about ${title}`}
              className="rounded-sm text-faint transition-colors hover:text-foreground"
            >
              <Info aria-hidden className="size-3.5" />
            </button>
          </Detail>
        )}
      </div>
      <div className="text-muted text-xs">{children}</div>
    </li>
  );
}

/** Leads to another place, but is no address. */
function PlaceLink(props: ComponentProps<'button'>) {
  return <TextLink {...props} role="link" className="inline-flex items-center gap-1" />;
}

interface HowItWorksProps {
  onNavigate: (destination: OverlayDialogDestination) => void;
  bridge?: LinkBridge;
}

export function HowItWorks({ onNavigate, bridge = window.bvOverlay }: HowItWorksProps) {
  const publishable = useBossFightsPublished() !== null;
  const access = captureAccess(window.bvOverlay.platform) ?? 'npcap';
  const credits = useRef<HTMLHeadingElement>(null);
  const [firstCredit] = OPEN_SOURCE_CREDITS;

  function showPublishSwitch() {
    onNavigate({ tab: 'settings', category: 'meter' });
    focusPublishSwitch();
  }

  function showCredits() {
    credits.current?.scrollIntoView({ block: 'start' });
    credits.current?.focus({ preventScroll: true });
  }
  return (
    <div data-dense-type="" className="flex flex-col gap-4">
      <ul aria-label="In short" className="grid grid-cols-2 gap-2">
        <FactCard
          icon={Monitor}
          title="Stays on your PC"
          detail={
            <>
              {access === 'npcap'
                ? "Npcap is the capture driver of the Nmap project. Setup fetches the official installer from the driver's own site, and Windows checks its signature."
                : CAPTURE_NOTES[access]}
              <Hint>
                Brevane finds the game in the {access === 'npcap' ? 'Windows' : "system's"} task and
                connection lists. Traffic is saved to disk only when you save a bug report, or when
                Brevane's team tests with Extended recording.
              </Hint>
            </>
          }
        >
          {CAPTURE_NAMES[access]} gives Brevane a copy of the game's traffic. It's decoded here and
          never uploaded.
        </FactCard>
        <FactCard
          icon={Gamepad2}
          title="Never touches the game"
          detail={
            <>
              Brevane only reads its copy. It never sends, blocks or changes anything the game sends
              or receives.
              <Hint>
                The meter, toolbar and alerts are separate see-through windows, so exclusive
                fullscreen hides them.
              </Hint>
            </>
          }
        >
          Nothing is injected and no game memory is read. The overlay is its own window above the
          game.
        </FactCard>
        <FactCard icon={CloudUpload} title="What leaves your PC">
          Fights leave only when you back one up or publish boss fights. The rest is listed below.
          <span className="mt-1 flex flex-wrap gap-x-3 gap-y-1">
            {publishable && <PlaceLink onClick={showPublishSwitch}>Publish boss fights</PlaceLink>}
            <PlaceLink
              aria-label="Field boss kills (opens in the main window)"
              onClick={() => bridge.openInApp({ kind: 'overlay-settings' })}
            >
              Field boss kills
            </PlaceLink>
            <PlaceLink
              aria-label="Usage data (opens in the main window)"
              onClick={() => bridge.openInApp({ kind: 'account' })}
            >
              Usage data
            </PlaceLink>
          </span>
        </FactCard>
        {firstCredit && (
          <FactCard icon={CodeXml} title="Built on open research">
            The decoder is mostly Brevane's own. Parts are adapted, under the MIT license, from{' '}
            {firstCredit.name}. <PlaceLink onClick={showCredits}>See credits</PlaceLink>
          </FactCard>
        )}
      </ul>
      <LeavingTable access={access} />
      <AntiCheat bridge={bridge} />
      {firstCredit && <Credits ref={credits} credits={OPEN_SOURCE_CREDITS} bridge={bridge} />}
      {MIT_NOTICES.length > 0 && <Licenses notices={MIT_NOTICES} />}
    </div>
  );
}

function LeavingTable({ access }: { access: CaptureAccess }) {
  const cell = 'py-1 pr-3 text-left align-top';
  return (
    <Group title="What leaves your PC">
      <table aria-label="What leaves your PC" className="w-full table-fixed text-xs">
        <thead className="text-faint">
          <tr className="border-white/8 border-b">
            <th className={cn(cell, 'w-1/3 font-medium')}>What</th>
            <th className={cn(cell, 'w-1/3 font-medium')}>Goes to</th>
            <th className={cn(cell, 'font-medium')}>When</th>
          </tr>
        </thead>
        <tbody className="text-muted">
          {LEAVES.map(({ what, to, when, detail }) => (
            <tr key={what} className="border-white/5 border-b">
              <td className={cell}>
                <Detail detail={detail}>
                  <TextLink>{what}</TextLink>
                </Detail>
              </td>
              <td className={cell}>{to}</td>
              <td className={cell}>{when}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <p className="text-faint text-xs">
        Also: Discord and the Brevane web app to sign you in,{' '}
        {access === 'npcap' && "Npcap's download site during setup, "}
        Brevane's file storage for updates and game data, and Convex, which hosts the database.
      </p>
    </Group>
  );
}

function AntiCheat({ bridge }: { bridge: LinkBridge }) {
  return (
    <aside
      aria-label="Anti-cheat"
      className="flex gap-2 rounded-md border border-white/8 p-2.5 text-muted text-xs"
    >
      <Info aria-hidden className="size-4 shrink-0 text-info" />
      <div className="flex flex-col gap-1.5">
        <p>
          <strong className="text-foreground">Anti-cheat.</strong> Only the game's publisher decides
          what its anti-cheat allows. Brevane adds nothing to the game.
        </p>
        <p>
          The publisher says that other makers' GPU and CPU monitoring programs and FPS overlays may
          conflict with the game. Brevane follows the publisher's guidance.
        </p>
        <p>
          If AION 2 crashes, close Brevane and try again.{' '}
          <PlaceLink
            aria-label="NC FAQ (opens in your browser)"
            onClick={() => openLink(bridge, 'nc-crash-help')}
          >
            NC FAQ
            <ExternalLink aria-hidden className="size-3" />
          </PlaceLink>
        </p>
      </div>
    </aside>
  );
}

function openLink(bridge: LinkBridge, id: Parameters<LinkBridge['openLink']>[0]) {
  bridge.openLink(id).catch(() => {});
}

interface CreditsProps {
  ref?: ComponentProps<'h3'>['ref'];
  credits: readonly OpenSourceCredit[];
  bridge: LinkBridge;
}

export function Credits({ ref, credits, bridge }: CreditsProps) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-1.5">
      <h3
        ref={ref}
        id={headingId}
        tabIndex={-1}
        className="font-semibold text-faint text-xs uppercase tracking-wider"
      >
        Credits
      </h3>
      <ul
        aria-label="Credits"
        className="grid grid-cols-[auto_auto_1fr_auto] gap-x-3 gap-y-1 text-xs"
      >
        {credits.map(({ name, license, used, linkId, source, revisions }) => (
          <li key={linkId} className="col-span-full grid grid-cols-subgrid">
            <strong>{name}</strong>
            <span className="text-faint">{license}</span>
            <span className="text-muted">{used}</span>
            <Detail
              detail={
                <>
                  {source}
                  <Hint>
                    {revisions.length > 1 ? 'Revisions' : 'Revision'} {revisions.join(', ')}
                  </Hint>
                </>
              }
            >
              <PlaceLink
                aria-label={`${name} on GitHub (opens in your browser)`}
                onClick={() => openLink(bridge, linkId)}
              >
                GitHub
                <ExternalLink aria-hidden className="size-3" />
              </PlaceLink>
            </Detail>
          </li>
        ))}
      </ul>
      <p className="text-faint text-xs">
        We ship none of their apps, icons or drivers. Thank you to their authors.
      </p>
    </section>
  );
}

export function Licenses({ notices }: { notices: readonly LicenseNotice[] }) {
  const [open, setOpen] = useState(false);
  const textsId = useId();
  return (
    <div className="flex flex-col gap-1.5 text-xs">
      <button
        type="button"
        aria-expanded={open}
        aria-controls={textsId}
        className="flex items-center gap-1 self-start rounded-sm"
        onClick={() => setOpen(!open)}
      >
        <ChevronRight
          aria-hidden
          className={cn('size-3.5 transition-transform', open && 'rotate-90')}
        />
        Licenses <span className="text-faint">{notices.length} MIT notices</span>
      </button>
      <div id={textsId} hidden={!open} className="flex flex-col gap-1.5">
        <section
          aria-label="License texts"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls with the keyboard
          tabIndex={0}
          className="max-h-44 select-text overflow-y-auto rounded-md bg-control p-2.5"
        >
          {notices.map(({ holder, covers, text }) => (
            <div key={holder} className="flex flex-col gap-1 [&+&]:mt-4">
              <h4 className="font-semibold">MIT License · {holder}</h4>
              <p className="text-muted">{covers}</p>
              <pre className="whitespace-pre-wrap font-mono text-2xs text-muted">{text}</pre>
            </div>
          ))}
        </section>
        <p className="text-faint">
          The GPL-3.0 project's license is not included, because no code was copied from it.
        </p>
      </div>
    </div>
  );
}
