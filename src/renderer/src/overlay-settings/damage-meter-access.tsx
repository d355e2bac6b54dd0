import { memo, useState } from 'react';
import { useMeterStatus } from '../aion2/meter/frames/use-meter-status';
import { meterReadiness } from '../aion2/setup/meter-readiness';
import { DebugMenu } from '../debug/debug-menu';
import { useOverlayStatus } from '../player/use-overlay-status';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
} from '../ui/raised/accordion';
import { SettingRow } from '../ui/setting-row';

/** Whether the HUD shows afterwards. */
export async function showDamageHud(): Promise<boolean> {
  try {
    const { enabled } = await window.bvVantor.showAion2Meter(true);
    if (enabled) {
      window.bvVantor.recordFeatureUse({ feature: 'damage_meter', action: 'hud_shown' });
    }
    return enabled;
  } catch {
    return false;
  }
}

/** The last rows of a panel of settings. */
export function BvDamageMeterAccess({ version }: { version: string | null }) {
  const meter = useMeterStatus();
  const overlay = useOverlayStatus()?.settings;
  const [showing, setShowing] = useState(false);
  const [failed, setFailed] = useState(false);
  if (!meter) return null;

  async function showHud() {
    setShowing(true);
    setFailed(!(await showDamageHud()));
    setShowing(false);
  }

  const { tone, title, detail, npcap } = meterReadiness(meter, window.bvVantor.platform);
  // Tracking is on, but has no HUD without the overlay.
  const hudOff = overlay?.damageMeter && overlay.mode === 'off' && 'Turn the overlay on to open it';
  return (
    <>
      <SettingRow
        label={title}
        tone={tone}
        detail={failed ? 'Could not open the HUD. Try again.' : hudOff || detail}
        warning={failed}
      >
        {npcap === null && meter.available && (
          <Button size="sm" disabled={showing} onClick={() => void showHud()}>
            {meter.enabled ? 'HUD is on' : 'Show HUD'}
          </Button>
        )}
      </SettingRow>
      {!meter.localTest && <FightsRow />}
      <DebugDisclosure version={version} />
    </>
  );
}

export function FightsRow() {
  const mode = useOverlayStatus()?.settings.mode;
  return (
    <SettingRow
      label="Fights"
      detail={
        mode === 'off'
          ? 'Turn the overlay on to open it'
          : 'History, backups and the debug log, in game'
      }
    >
      <Tip content="Open the Fights window over the screen">
        <Button
          size="sm"
          aria-label="Open the Fights window"
          disabled={mode === undefined || mode === 'off'}
          onClick={() => window.bvVantor.showFights()}
        >
          Open
        </Button>
      </Tip>
    </SettingRow>
  );
}

/** The meter tells of itself many times a second, none of which concerns these tools. */
const DebugDisclosure = memo(function DebugDisclosure({ version }: { version: string | null }) {
  return (
    <Accordion>
      <AccordionItem value="diagnostics">
        <AccordionTrigger className="mx-0 px-[13px] py-3 hover:no-underline">
          Debug
        </AccordionTrigger>
        <AccordionContent animate={false} className="pb-0 [&_p:not(:last-child)]:mb-0">
          <DebugMenu bridge={window.bvVantor} version={version} />
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
});
