import {
  market_gift1,
  market_gold1,
  market_note1,
  market_noteplaceholdertrade3,
  market_offertype2,
  market_price1,
  market_quantity1,
  market_sale1,
  market_silver1,
  market_stacktotal2,
  market_trade1,
  market_wantinreturn3,
} from 'generated/messages';
import { type RefObject, useId } from 'react';
import type { MarketOffer } from '../backend/functions/market';
import { cn } from '../ui/cn';
import { NumberInput } from '../ui/number-input';
import { fieldClassName } from '../ui/raised/form-field';
import { Input } from '../ui/raised/input';
import { SegmentedControl } from '../ui/segmented-control';
import { Money } from './money';
import { type OfferTerms, pieceCopper } from './offer-draft';

const kinds = (): { value: MarketOffer['kind']; label: string }[] => [
  { value: 'sale', label: market_sale1() },
  { value: 'trade', label: market_trade1() },
  { value: 'gift', label: market_gift1() },
];

const NOTE_LIMIT = 300;
const MAX_GOLD = 214_748;
const MAX_SILVER = 99;

const FIELD = `${fieldClassName} h-9`;

type TermsFieldsProps = {
  terms: OfferTerms;
  /** How many were copied. */
  maximum: number;
  disabled: boolean;
  invalidPrice: boolean;
  goldField: RefObject<HTMLInputElement | null>;
  onChange: (change: Partial<OfferTerms>) => void;
};

/** How an item is offered: for what, how many of it, and with which note. */
export function TermsFields(props: TermsFieldsProps) {
  const { terms, maximum, disabled, invalidPrice, goldField, onChange } = props;
  const { kind, gold, silver, quantity, note } = terms;
  const id = useId();
  const piece = pieceCopper(terms);
  const count = quantity ?? 0;
  return (
    <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-4">
      <div className="flex flex-col gap-1.5">
        <span className="font-medium text-sm">{market_offertype2()}</span>
        <SegmentedControl
          label={market_offertype2()}
          value={kind}
          options={kinds()}
          onChange={(next) => onChange({ kind: next })}
        />
      </div>
      <div className="flex flex-wrap gap-4">
        <div className="w-28">
          <label htmlFor={`${id}-quantity`} className="mb-1.5 block font-medium text-sm">
            {market_quantity1()}
          </label>
          <NumberInput
            id={`${id}-quantity`}
            required
            min={1}
            max={maximum}
            step={1}
            className={FIELD}
            value={quantity}
            onChange={(next) => onChange({ quantity: next })}
          />
        </div>
        {kind === 'sale' && (
          <fieldset className="min-w-0 flex-1">
            <legend className="mb-1.5 font-medium text-sm">{market_price1()}</legend>
            <div className="flex gap-2">
              <CoinInput
                id={`${id}-gold`}
                ref={goldField}
                label={market_gold1()}
                unit="g"
                max={MAX_GOLD}
                invalid={invalidPrice}
                value={gold}
                onChange={(next) => onChange({ gold: next })}
              />
              <CoinInput
                id={`${id}-silver`}
                label={market_silver1()}
                unit="s"
                max={MAX_SILVER}
                invalid={invalidPrice}
                value={silver}
                onChange={(next) => onChange({ silver: next })}
              />
            </div>
          </fieldset>
        )}
      </div>
      {kind === 'sale' && piece > 0 && count > 1 && (
        <p className="flex flex-wrap items-baseline gap-1.5 text-muted text-sm tabular-nums">
          {count} × <Money copper={piece} /> = <Money copper={piece * count} />
          {market_stacktotal2()}
        </p>
      )}
      <div>
        <label htmlFor={`${id}-note`} className="mb-1.5 block font-medium text-sm">
          {kind === 'trade' ? market_wantinreturn3() : market_note1()}
        </label>
        <Input
          id={`${id}-note`}
          maxLength={NOTE_LIMIT}
          placeholder={kind === 'trade' ? market_noteplaceholdertrade3() : undefined}
          disabled={disabled}
          value={note}
          onChange={(event) => onChange({ note: event.currentTarget.value })}
        />
      </div>
    </fieldset>
  );
}

type CoinInputProps = {
  id: string;
  label: string;
  unit: string;
  max: number;
  invalid: boolean;
  value: number | undefined;
  onChange: (value: number | undefined) => void;
  ref?: RefObject<HTMLInputElement | null>;
};

function CoinInput({ id, label, unit, max, invalid, value, onChange, ref }: CoinInputProps) {
  return (
    <div className="relative min-w-20 flex-1">
      <label htmlFor={id} className="sr-only">
        {label}
      </label>
      <NumberInput
        id={id}
        ref={ref}
        min={0}
        max={max}
        step={1}
        placeholder="0"
        aria-invalid={invalid}
        className={cn(FIELD, 'pr-7')}
        value={value}
        onChange={onChange}
      />
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 right-2.5 flex items-center text-faint text-sm"
      >
        {unit}
      </span>
    </div>
  );
}
