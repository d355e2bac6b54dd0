import { datatable_workspace_clearsearch3 } from 'generated/messages';
import { Search, X } from 'lucide-react';
import {
  startTransition,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { cn } from '@/lib/utils';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
} from './raised/input-group';

const PAUSE = 250;

export interface DataTableSearchFieldProps {
  /** The text that the list is filtered by. */
  value: string;
  /** Hears a text once its typing pauses, or something else is pressed. */
  onValueChange: (value: string) => void;
  /** Hears of clearing in place of `onValueChange`. */
  onClear?: () => void;
  /** Hears every keystroke. */
  onDraftChange?: (draft: string) => void;
  appearance?: 'default' | 'operational';
  placeholder?: string;
  ariaLabel?: string;
  ariaDescribedBy?: string;
  ariaInvalid?: boolean;
  maxLength?: number;
  clearLabel?: string;
  containerClassName?: string;
  inputClassName?: string;
}

export function DataTableSearchField({
  value,
  onValueChange,
  onClear,
  onDraftChange,
  appearance = 'default',
  placeholder,
  ariaLabel = placeholder,
  ariaDescribedBy,
  ariaInvalid = false,
  maxLength,
  clearLabel = datatable_workspace_clearsearch3(),
  containerClassName,
  inputClassName,
}: DataTableSearchFieldProps) {
  const [draft, setDraft] = useState(value);
  /** A typed text that the caller has yet to hear of. */
  const [pending, setPending] = useState<string | null>(null);
  const [presses, setPresses] = useState(0);
  const published = useRef(value);
  const group = useRef<HTMLDivElement>(null);

  function publish(text: string) {
    setPending(null);
    published.current = text;
    onValueChange(text);
  }
  const publishLater = useEffectEvent(publish);

  useEffect(() => {
    if (pending === null) return;
    const publishNow = () => publishLater(pending);
    const timer = setTimeout(publishNow, PAUSE);
    // Whatever is pressed elsewhere comes after the text, so that a reset takes it back. The list is
    // drawn anew when the press is over: it must not lose what is being pressed.
    function beforePress({ target }: MouseEvent) {
      if (group.current?.contains(target as Node)) return;
      clearTimeout(timer);
      startTransition(() => {
        publishNow();
        setPresses((count) => count + 1);
      });
    }
    document.addEventListener('click', beforePress, true);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('click', beforePress, true);
    };
  }, [pending]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a press may have left the value as it was
  useLayoutEffect(() => {
    // Only the field's own text comes back, while more may have been typed.
    if (value === published.current) return;
    published.current = value;
    setPending(null);
    setDraft(value);
  }, [value, presses]);

  function clear() {
    setPending(null);
    published.current = '';
    setDraft('');
    onDraftChange?.('');
    if (onClear) onClear();
    else onValueChange('');
  }

  function type(text: string) {
    if (!text) return clear();
    setDraft(text);
    setPending(text);
    onDraftChange?.(text);
  }

  return (
    <InputGroup
      ref={group}
      className={cn(
        'shadow-none hover:border-foreground/20',
        appearance === 'operational' &&
          'h-11 has-[[data-slot=input-group-control]:focus-visible:not([data-slot=combobox-content]_*)]:inset-ring-2 sm:h-10',
        containerClassName,
      )}
    >
      <InputGroupInput
        type="search"
        autoComplete="off"
        enterKeyHint="search"
        value={draft}
        onValueChange={type}
        onKeyDown={(event) => {
          if (event.key === 'Enter' && pending !== null) publish(pending);
        }}
        maxLength={maxLength}
        placeholder={placeholder}
        aria-label={ariaLabel}
        aria-describedby={ariaDescribedBy}
        aria-invalid={ariaInvalid || undefined}
        className={cn('[&::-webkit-search-cancel-button]:hidden', inputClassName)}
      />
      <InputGroupAddon className="ps-3 text-muted-foreground/80 group-focus-within/input-group:text-foreground">
        <Search aria-hidden />
      </InputGroupAddon>
      {draft && (
        <InputGroupAddon align="inline-end" className="pe-2.5">
          <InputGroupButton
            size="icon-xs"
            aria-label={clearLabel}
            title={clearLabel}
            onClick={clear}
            className="text-muted-foreground hover:text-foreground"
          >
            <X />
          </InputGroupButton>
        </InputGroupAddon>
      )}
    </InputGroup>
  );
}
