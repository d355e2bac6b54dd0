import { cn } from '../ui/cn';
import { CharacterChoices } from './character-choices';

interface CharacterPopoverProps {
  activeCharacterId: string | null;
  /** Its place. */
  className: string;
  onClose: () => void;
  onAdd: () => void;
}

export function CharacterPopover({
  activeCharacterId,
  className,
  onClose,
  onAdd,
}: CharacterPopoverProps) {
  return (
    <>
      <button
        type="button"
        tabIndex={-1}
        aria-label="Close character switcher"
        className="app-no-drag fixed inset-0 cursor-default"
        onClick={onClose}
      />
      <div
        role="dialog"
        aria-label="Switch character"
        className={cn(
          'absolute w-[min(340px,calc(100vw-48px))] animate-rise overflow-hidden rounded-[22px] border border-white/10 bg-popover/85 shadow-panel backdrop-blur-2xl',
          className,
        )}
        onBlur={({ currentTarget, relatedTarget }) => {
          // Tab has left it. Nothing else has the focus when a choice is only disabled.
          if (relatedTarget && !currentTarget.contains(relatedTarget)) onClose();
        }}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') return;
          event.stopPropagation();
          onClose();
        }}
      >
        <div className="max-h-[360px] overflow-y-auto p-1.5">
          <CharacterChoices
            activeCharacterId={activeCharacterId}
            onChosen={onClose}
            onAdd={() => {
              onClose();
              onAdd();
            }}
          />
        </div>
      </div>
    </>
  );
}
