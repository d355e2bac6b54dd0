import { CombatEmptyState } from '../../aion2/history/combat-workspace-parts';
import { DaevanionPanel } from '../../guides/daevanion-panel';

/** The guides of the signed-in account. */
export function OverlayGuides({ accountId }: { accountId: string | null }) {
  if (!accountId) {
    return <CombatEmptyState>Sign in to Brevane to follow a Daevanion guide.</CombatEmptyState>;
  }
  return (
    // The guide's flow finds what it scrolls by this class.
    <div
      data-dense-type=""
      className="scroll-region relative min-h-0 flex-1 overflow-y-auto *:mx-auto"
    >
      <DaevanionPanel
        accountId={accountId}
        onOpenCharacter={() => window.bvOverlay.openInApp({ kind: 'character' })}
      />
    </div>
  );
}
