import { Bell } from 'lucide-react';
import { type FormEvent, useId, useState } from 'react';
import { crafting } from '../../backend/functions/crafting';
import { useOrder } from '../../backend/use-order';
import { useFollowedCharacter } from '../../player/followed-character';
import { DialogFooter } from '../../ui/dialog-footer';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { NumberInput } from '../../ui/number-input';
import { FormField, fieldClassName, NativeSelect, TextArea } from '../../ui/raised/form-field';
import { Input } from '../../ui/raised/input';
import { PROFESSIONS } from './crafting-guild';
import {
  type CraftingRequestDraft,
  draftProblem,
  ITEM_NAME_LIMIT,
  NOTES_LIMIT,
  QUANTITY_LIMIT,
  requestArgs,
} from './crafting-request-form';

export interface CrafterChoice {
  characterId: string;
  name: string;
  professions: string[];
}

const NUMBER = `${fieldClassName} h-9 read-only:opacity-50`;

type CraftingRequestDialogProps = {
  guildId: string;
  guildName: string;
  recipe?: { name: string; profession: string } | null;
  /** Who is asked, when that is settled. */
  crafter?: CrafterChoice | null;
  /** Who could be asked. */
  crafterChoices?: readonly CrafterChoice[];
  onClose: () => void;
  /** Hears what was asked for, such as "3× Runecloth Bag". */
  onPosted: (item: string) => void;
};

export function CraftingRequestDialog({
  guildId,
  guildName,
  recipe = null,
  crafter = null,
  crafterChoices = [],
  onClose,
  onPosted,
}: CraftingRequestDialogProps) {
  const formId = useId();
  // It stays the same request when another character is followed on the way.
  const [character] = useState(useFollowedCharacter());
  const [draft, setDraft] = useState<CraftingRequestDraft>({
    itemName: recipe?.name ?? '',
    quantity: 1,
    crafterId: '',
    profession: recipe?.profession ?? crafter?.professions[0] ?? '',
    materials: 'requester',
    note: '',
  });
  const { busy, failure, run } = useOrder(crafting.create, {
    about: `crafting requests in ${guildId} for ${character?.characterId}`,
    otherwise: "Couldn't post the request.",
    form: draft,
    onDone: onClose,
  });
  const change = (fields: Partial<CraftingRequestDraft>) => setDraft({ ...draft, ...fields });

  const asked =
    crafter ?? crafterChoices.find(({ characterId }) => characterId === draft.crafterId) ?? null;
  const problem = draftProblem(draft);
  const professions = crafter?.professions.length ? crafter.professions : PROFESSIONS;

  async function post(event: FormEvent) {
    event.preventDefault();
    if (problem) return;
    const request = requestArgs(draft, asked?.characterId ?? null);
    const { quantity, itemName } = request;
    if (await run({ guildId, ...request })) {
      onPosted(quantity > 1 ? `${quantity}× ${itemName}` : itemName);
    }
  }

  return (
    <Dialog
      title={crafter ? `Ask ${crafter.name} to craft` : 'Request a craft'}
      hint={
        crafter
          ? `${crafter.name} gets a notification and can claim it.`
          : `Crafters in ${guildName || 'your guild'} see it and one picks it up.`
      }
      onClose={onClose}
      footer={
        <DialogFooter
          failure={failure}
          problem={draft.itemName ? problem : null}
          busy={busy}
          onCancel={onClose}
        >
          <Button type="submit" form={formId} variant="primary" disabled={busy || problem !== null}>
            {busy ? 'Posting…' : 'Post request'}
          </Button>
        </DialogFooter>
      }
    >
      <form
        id={formId}
        aria-label="Request a craft"
        noValidate
        className="flex flex-col gap-4 px-5 py-4"
        onSubmit={post}
      >
        <div className="flex gap-4">
          <FormField label="Item" className="min-w-0 flex-1">
            <Input
              maxLength={ITEM_NAME_LIMIT}
              placeholder="Runecloth Bag"
              readOnly={busy}
              value={draft.itemName}
              onChange={(event) => change({ itemName: event.currentTarget.value })}
            />
          </FormField>
          <FormField label="Quantity" className="w-24">
            <NumberInput
              min={1}
              max={QUANTITY_LIMIT}
              step={1}
              className={NUMBER}
              readOnly={busy}
              value={draft.quantity}
              onChange={(quantity) => change({ quantity })}
            />
          </FormField>
        </div>
        <FormField label="Profession" hint="(optional)">
          <NativeSelect
            className="w-full"
            disabled={busy}
            value={draft.profession}
            onChange={({ target }) => change({ profession: target.value })}
          >
            {!crafter && <option value="">Any crafter</option>}
            {professions.map((name) => (
              <option key={name}>{name}</option>
            ))}
          </NativeSelect>
        </FormField>
        {!crafter && crafterChoices.length > 0 && (
          <FormField label="Crafter" hint="(optional)">
            <NativeSelect
              className="w-full"
              disabled={busy}
              value={draft.crafterId}
              onChange={({ target }) => change({ crafterId: target.value })}
            >
              <option value="">Any crafter</option>
              {crafterChoices.map(({ characterId, name }) => (
                <option key={characterId} value={characterId}>
                  {name}
                </option>
              ))}
            </NativeSelect>
          </FormField>
        )}
        <FormField label="Materials">
          <NativeSelect
            className="w-full"
            disabled={busy}
            value={draft.materials}
            onChange={({ target }) =>
              change({ materials: target.value === 'crafter' ? 'crafter' : 'requester' })
            }
          >
            <option value="requester">I'll bring the materials</option>
            <option value="crafter">The crafter provides them</option>
          </NativeSelect>
        </FormField>
        <FormField label="Note" hint="(optional)">
          <TextArea
            rows={3}
            maxLength={NOTES_LIMIT}
            placeholder="When you need it, anything the crafter should know…"
            className="resize-y"
            readOnly={busy}
            value={draft.note}
            onChange={({ target }) => change({ note: target.value })}
          />
        </FormField>
        <p className="flex items-start gap-2.5 rounded-lg bg-raised px-3 py-2.5 text-muted text-xs leading-5">
          <Bell aria-hidden className="mt-0.5 size-4 shrink-0" />
          {asked
            ? `${asked.name} is notified in the app, and by Discord DM if they turned those on. It also posts to the guild's Discord crafting channel, if it has one.`
            : "Posts to the guild's Discord crafting channel, if it has one."}
        </p>
      </form>
    </Dialog>
  );
}
