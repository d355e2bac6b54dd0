import { type ReactNode, StrictMode } from 'react';
import { field } from 'tessel/core/components/field/field';
import type { ErrorSlotProps } from 'tessel/core/components/field/field-api';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Field, FieldLabel, type FieldProps } from './field';
import { FileInput, FileInputTrigger } from './file-input';
import { Input } from './input';
import { usePart } from './part';
import { Select, SelectTrigger } from './select';
import { Switch } from './switch';

function Description({ children }: { children: ReactNode }) {
  return usePart(field, 'description', {}, { children }, 'p');
}

function FieldError({ children, ...props }: ErrorSlotProps & { children?: ReactNode }) {
  const shown = children ?? ((state: { message: string }) => state.message);
  return usePart(field, 'error', props, { children: shown }, 'p');
}

const control = page.getByRole('textbox', { name: 'Place' });
const submit = page.getByRole('button', { name: 'Send' });

function Form({ children }: { children: ReactNode }) {
  return (
    <form onSubmit={(event) => event.preventDefault()}>
      {children}
      <button type="submit">Send</button>
      <button type="reset">Reset</button>
    </form>
  );
}

function Place({ children, plain, ...props }: FieldProps & { plain?: boolean }) {
  return (
    <Field name="place" data-testid="field" {...props}>
      <FieldLabel>Place</FieldLabel>
      {plain ? <input required /> : <Input required aria-describedby="own" />}
      <Description>Where it happens</Description>
      {children as ReactNode}
    </Field>
  );
}

test.each([
  ['the kit', false],
  ['the page', true],
])('a control of %s is named, described and disabled by its field', async (_owner, plain) => {
  // Its double binding must not make the field take its own writing for the page's.
  const { rerender } = await render(<Place plain={plain} />, { wrapper: StrictMode });
  await expect.element(control).toHaveAccessibleDescription('Where it happens');
  await expect.element(control).toHaveAttribute('name', 'place');
  await userEvent.click(page.getByText('Place', { exact: true }));
  expect(document.activeElement).toBe(control.element());
  await expect.element(page.getByTestId('field')).toHaveAttribute('data-focused');
  await rerender(<Place plain={plain} disabled />);
  await expect.element(control).toBeDisabled();
  await rerender(<Place plain={plain} invalid />);
  await expect.element(control).toBeEnabled();
  await expect.element(control).toHaveAttribute('aria-invalid', 'true');
});

test('an error shows from the first submission until the control is valid', async () => {
  await render(
    <Form>
      <Place>
        <FieldError match="valueMissing">Say where</FieldError>
      </Place>
      <Field>
        <FieldLabel>Note</FieldLabel>
        <Input required />
        <FieldError />
      </Field>
    </Form>,
  );
  const error = page.getByText('Say where');
  await userEvent.type(control, 'x{Backspace}');
  await expect.element(error).not.toBeInTheDocument();
  await userEvent.click(submit);
  await expect.element(error).toBeVisible();
  await expect.element(control).toHaveAccessibleDescription('Where it happens Say where');
  expect(document.activeElement).toBe(control.element());
  await userEvent.keyboard('Here');
  await expect.element(error).not.toBeInTheDocument();
  await expect.element(page.getByTestId('field')).toHaveAttribute('data-valid');
  // Nobody hears of it twice: focus had moved to the described control.
  expect(document.querySelector('[data-tessel-announcer]')?.textContent ?? '').toBe('');
  await userEvent.clear(control);
  await expect.element(page.getByRole('status')).toHaveTextContent('Say where');
  await userEvent.click(page.getByText('Reset'));
  await expect.element(page.getByTestId('field')).not.toHaveAttribute('data-invalid');
});

test('an error goes away when the owner fills in its control', async () => {
  const show = (filled: boolean) => (
    <Form>
      {Object.entries({
        text: <Input required value={filled ? 'x' : ''} />,
        plain: <input required onChange={vi.fn()} value={filled ? 'x' : ''} />,
        colour: (
          <Select required items={['red']} value={filled ? 'red' : null}>
            <SelectTrigger />
          </Select>
        ),
        alert: <Switch required checked={filled} />,
        picture: (
          <FileInput required value={filled ? [new File([], 'x.png')] : []}>
            <FileInputTrigger />
          </FileInput>
        ),
      }).map(([name, element]) => (
        <Field key={name}>
          {element}
          <FieldError>{name}</FieldError>
        </Field>
      ))}
    </Form>
  );
  const { container, rerender } = await render(show(false));
  const errors = () => [...container.querySelectorAll('p')].map((el) => el.textContent);
  await userEvent.click(submit);
  await expect.poll(errors).toEqual(['text', 'plain', 'colour', 'alert', 'picture']);
  await rerender(show(true));
  await expect.poll(errors).toEqual([]);
});

test('a field follows the controls that come into it', async () => {
  const show = (control?: ReactNode) => (
    <Form>
      <Field data-testid="field">
        <FieldLabel>Colour</FieldLabel>
        {control}
        <FieldError match>Choose.</FieldError>
        <FieldError value="two words" match />
      </Field>
    </Form>
  );
  const { rerender } = await render(show());
  await rerender(
    show(
      <Select required items={['red']}>
        <SelectTrigger />
      </Select>,
    ),
  );
  await expect.element(page.getByTestId('field')).toHaveAttribute('data-required');
  const empty = document.createElement('select');
  empty.required = true;
  const trigger = page.getByRole('combobox', { name: 'Colour' });
  await expect.element(trigger).toHaveAccessibleDescription(`Choose. ${empty.validationMessage}`);
});

test('without an error part the browser speaks for itself', async () => {
  await render(
    <Form>
      <Place />
    </Form>,
  );
  const onInvalid = vi.fn((event: Event) => event.defaultPrevented);
  control.element().addEventListener('invalid', onInvalid);
  await userEvent.click(submit);
  expect(onInvalid).toHaveReturnedWith(false);
});

test('a label presses a switch, or a control that labels do not know', async () => {
  const show = (element?: ReactNode) => (
    <Field key={element ? 'plain' : 'kit'}>
      <FieldLabel>Alerts</FieldLabel>
      {element ?? <Switch />}
    </Field>
  );
  const { rerender } = await render(show());
  await userEvent.click(page.getByText('Alerts'));
  await expect.element(page.getByRole('switch', { name: 'Alerts' })).toBeChecked();
  await rerender(show(<div role="combobox" tabIndex={0} aria-expanded="false" />));
  const combobox = page.getByRole('combobox', { name: 'Alerts' });
  await userEvent.click(page.getByText('Alerts'));
  expect(document.activeElement).toBe(combobox.element());
});
