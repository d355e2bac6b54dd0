import { useQuery } from '@tanstack/react-query';
import {
  market_changeitem2,
  market_clipboardunavailable2,
  market_codelabel2,
  market_codeplaceholder2,
  market_fromcharacter2,
  market_loading1,
  market_newoffer2,
  market_paste1,
  market_publish1,
  market_publishfailed2,
  market_publishhelp2,
  market_publishing1,
} from 'generated/messages';
import { type FormEvent, type RefObject, useEffect, useId, useRef, useState } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { MAX_CODE_LENGTH } from '@/shared/addon/addon-intents';
import { answeredWithin } from '@/shared/answer-deadline';
import { market } from '../backend/functions/market';
import { useOrder } from '../backend/use-order';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { Dialog } from '../ui/flat/dialog';
import { PageSkeleton } from '../ui/flat/skeleton';
import { Input } from '../ui/raised/input';
import { qualityTextClass } from './grade-colors';
import { ItemArt } from './item-art';
import { itemImagesQuery } from './item-images';
import { withPasteKeys } from './market-bridge';
import {
  importDraft,
  type OfferDraft,
  type OfferTerms,
  priceProblem,
  publishedOffer,
  settleRequest,
} from './offer-draft';
import { TermsFields } from './offer-terms-fields';
import { GAME } from './use-guild-market';

type OfferFormProps = {
  guildId: string;
  characterId: string;
  /** Whose items can be offered. */
  characterName: string;
  initialCode: string | undefined;
  readClipboard: () => Promise<string>;
  onClose: () => void;
  onPublished: (code: string, changed: boolean) => void;
  /** Called as well, while the dialog is still open for this item. */
  onDone: () => void;
};

const ONE_ROW = [1];

export function MarketOfferDialog({ ready, ...props }: OfferFormProps & { ready: boolean }) {
  const { initialCode, onClose } = props;
  if (ready) return <OfferForm key={initialCode ?? 'without a code'} {...props} />;
  return (
    <Dialog title={market_newoffer2()} onClose={onClose}>
      <div className="px-5 py-4">
        <PageSkeleton label={market_loading1()} sections={ONE_ROW} />
      </div>
    </Dialog>
  );
}

const CLIPBOARD_MS = 5000;

interface Problem {
  text: string;
  /** The field to mend it in. */
  field: 'code' | 'price' | 'quantity';
}

function OfferForm(props: OfferFormProps) {
  const { guildId, characterId, characterName, initialCode, readClipboard, onClose } = props;
  const formId = useId();
  const codeField = useRef<HTMLInputElement>(null);
  const goldField = useRef<HTMLInputElement>(null);
  const [start] = useState(() =>
    initialCode === undefined
      ? { draft: null, error: '' }
      : importDraft(initialCode, characterName),
  );
  const [draft, setDraft] = useState(start.draft);
  const [problem, setProblem] = useState<Problem | null>(
    start.error ? { text: start.error, field: 'code' } : null,
  );
  const [code, setCode] = useState('');
  const [reading, setReading] = useState(false);
  const [terms, setTerms] = useState<OfferTerms>({
    kind: 'sale',
    gold: undefined,
    silver: undefined,
    quantity: start.draft?.item.quantity ?? 1,
    note: '',
  });
  // By the code and not by the form: who closes it and brings the item in again must not publish it
  // a second time.
  const publishing = useOrder(market.publish, {
    about: `offer of ${draft?.code}`,
    otherwise: market_publishfailed2(),
    onceDone(_, changed) {
      if (!draft) return;
      settleRequest(draft);
      props.onPublished(draft.code, changed);
    },
    onDone: props.onDone,
  });
  const busy = publishing.busy || reading;

  const wantsCode = draft === null;
  useEffect(() => {
    if (wantsCode) codeField.current?.focus();
  }, [wantsCode]);

  function importCode(text: string) {
    const result = importDraft(text, characterName);
    if (!result.draft) return setProblem({ text: result.error, field: 'code' });
    setProblem(null);
    setDraft(result.draft);
    setTerms({ ...terms, quantity: result.draft.item.quantity });
    setCode('');
  }

  async function paste() {
    setReading(true);
    const text = await answeredWithin(readClipboard(), CLIPBOARD_MS).catch(() => null);
    setReading(false);
    if (text !== null) return importCode(text);
    setProblem({ text: withPasteKeys(market_clipboardunavailable2()), field: 'code' });
    // The field can take the focus only once it is enabled again.
    setTimeout(() => codeField.current?.focus());
  }

  function changeItem() {
    setDraft(null);
    setProblem(null);
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    if (busy || !draft) return;
    const text = priceProblem(terms);
    setProblem(text === null ? null : { text, field: 'price' });
    if (text !== null) return goldField.current?.focus();
    try {
      void publishing.run({ guildId, characterId, ...publishedOffer(draft, terms) });
    } catch (cause) {
      const text = getSafeUserFacingErrorMessage(cause, market_publishfailed2());
      setProblem({ text, field: 'quantity' });
    }
  }

  const failure = problem?.text ?? publishing.failure;
  return (
    <Dialog
      title={market_newoffer2()}
      hint={draft ? market_publishhelp2() : 'Offer an item from your bags to the guild.'}
      onClose={onClose}
      footer={
        <>
          <p
            role={failure ? 'alert' : undefined}
            className="wrap-anywhere min-w-0 flex-1 text-destructive text-xs leading-5"
          >
            {failure}
          </p>
          <Button variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          {/* With keys, as a button that turns into one for the form submits it with the same press. */}
          {draft ? (
            <Button key="publish" type="submit" form={formId} variant="primary" disabled={busy}>
              {publishing.busy ? market_publishing1() : market_publish1()}
            </Button>
          ) : (
            <Button
              key="continue"
              variant="primary"
              disabled={busy || code.trim() === ''}
              onClick={() => importCode(code)}
            >
              Continue
            </Button>
          )}
        </>
      }
    >
      {draft ? (
        <form
          id={formId}
          aria-label={market_newoffer2()}
          className="flex flex-col gap-4 px-5 py-4"
          onSubmit={submit}
        >
          <ItemLine draft={draft} busy={busy} onChange={changeItem} />
          <TermsFields
            terms={terms}
            maximum={draft.item.quantity}
            disabled={busy}
            invalidPrice={problem?.field === 'price'}
            goldField={goldField}
            onChange={(change) => {
              setProblem(null);
              setTerms({ ...terms, ...change });
            }}
          />
        </form>
      ) : (
        <CodeStep
          field={codeField}
          code={code}
          invalid={problem?.field === 'code'}
          disabled={busy}
          reading={reading}
          onChange={setCode}
          onImport={(text) => {
            setCode(text);
            importCode(text);
          }}
          onPaste={() => void paste()}
        />
      )}
    </Dialog>
  );
}

type CodeStepProps = {
  field: RefObject<HTMLInputElement | null>;
  code: string;
  invalid: boolean;
  disabled: boolean;
  reading: boolean;
  onChange: (text: string) => void;
  onImport: (text: string) => void;
  onPaste: () => void;
};

function CodeStep(props: CodeStepProps) {
  const { field, code, invalid, disabled, reading, onChange, onImport, onPaste } = props;
  const id = useId();
  return (
    <div className="flex flex-col gap-1.5 px-5 py-4">
      <label htmlFor={id} className="font-medium text-sm">
        {market_codelabel2()}
      </label>
      <div className="flex flex-wrap gap-2">
        <Input
          id={id}
          ref={field}
          autoComplete="off"
          spellCheck={false}
          maxLength={MAX_CODE_LENGTH}
          placeholder={withPasteKeys(market_codeplaceholder2())}
          aria-invalid={invalid}
          aria-describedby={`${id}-help`}
          disabled={disabled}
          className="min-w-48 flex-1"
          value={code}
          onChange={(event) => onChange(event.currentTarget.value)}
          onPaste={(event) => {
            // The field would cut a long text off, and a cut code can look like a whole one.
            event.preventDefault();
            onImport(event.clipboardData.getData('text'));
          }}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return;
            event.preventDefault();
            onImport(code);
          }}
        />
        <Button disabled={disabled} onClick={onPaste}>
          {reading ? 'Reading…' : market_paste1()}
        </Button>
      </div>
      <p id={`${id}-help`} className="text-muted text-xs leading-5">
        In WoW, Alt+click the item in your bags, then press Ctrl+C. The code opens here by itself.
      </p>
    </div>
  );
}

type ItemLineProps = { draft: OfferDraft; busy: boolean; onChange: () => void };

function ItemLine({ draft, busy, onChange }: ItemLineProps) {
  const { itemId, itemName, characterName, quantity } = draft.item;
  const { data } = useQuery(itemImagesQuery([itemId], GAME));
  const image = data?.[0];
  return (
    <div className="flex items-center gap-3">
      <ItemArt icon={image?.icon} size="2.5rem" />
      <div className="min-w-0 flex-1">
        <p
          title={itemName}
          className={cn('truncate font-semibold text-sm', qualityTextClass(image?.rarity))}
        >
          {itemName}
        </p>
        <p className="truncate text-muted text-xs">
          {market_fromcharacter2({ name: characterName, quantity })}
        </p>
      </div>
      <Button size="sm" variant="ghost" disabled={busy} onClick={onChange}>
        {market_changeitem2()}
      </Button>
    </div>
  );
}
