import { cn } from './cn';

export function KeyCap({ label, className }: { label: string; className?: string }) {
  return (
    <>
      <kbd
        className={cn(
          'rounded-sm bg-white/7 px-1.5 py-px font-medium font-sans text-[0.6875rem]',
          className,
        )}
      >
        {label}
      </kbd>
      {/* Else the keys are one word for whoever reads or copies them. */}{' '}
    </>
  );
}

/** What something does, and the keys that do the same, if there are any. */
export const withKeys = (action: string, keys: string) => (keys ? `${action} · ${keys}` : action);

/** A hotkey in the middle of a text, from the names on its keys. */
export function HotkeyKeys({ keys }: { keys: readonly string[] }) {
  return (
    <span className="inline-flex items-center gap-1 align-middle">
      {keys.map((key) => (
        <KeyCap key={key} label={key} className="text-foreground" />
      ))}
    </span>
  );
}
