import { readEntries } from 'tessel/core/components/file-input/file-drop';
import { fileInput } from 'tessel/core/components/file-input/file-input';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createParts } from './create-parts';
import { Field, FieldLabel } from './field';
import {
  FileInput,
  FileInputDropzone,
  type FileInputDropzoneProps,
  type FileInputProps,
  FileInputTrigger,
} from './file-input';

const List = createParts(fileInput, { list: 'ul', item: 'li', 'item-remove': 'button' });

const file = (name: string, type = 'image/png') => new File([name], name, { type });

type Props = FileInputProps & { zone?: FileInputDropzoneProps };

function Picture({ zone, ...props }: Props) {
  return (
    <form>
      <FileInput {...props}>
        {({ value }) => (
          <>
            <FileInputTrigger>Choose</FileInputTrigger>
            <FileInputDropzone data-testid="zone" {...zone}>
              <span data-testid="inside">Drop here</span>
            </FileInputDropzone>
            <List.List>
              {(value as File[]).map((each) => (
                <List.Item key={each.name} file={each}>
                  {each.name}
                  <List.ItemRemove>x</List.ItemRemove>
                </List.Item>
              ))}
            </List.List>
          </>
        )}
      </FileInput>
      <button type="reset">Reset</button>
    </form>
  );
}

const native = () => document.querySelector<HTMLInputElement>('input[type=file]')!;
const names = () =>
  page
    .getByRole('listitem')
    .elements()
    .map((el) => el.firstChild?.textContent);
const zone = page.getByTestId('zone');
const status = page.getByRole('status');

function transfer(...files: File[]) {
  const data = new DataTransfer();
  for (const each of files) data.items.add(each);
  return data;
}

/** Sends a drag with files, as browsers do. */
function drag(type: string, target: Element, data: DataTransfer) {
  const event = new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer: data });
  target.dispatchEvent(event);
  return event;
}

beforeEach(() => document.querySelector('[data-tessel-announcer]')?.remove());

test('chosen files are checked, announced and sent', async () => {
  const onReject = vi.fn();
  const onValueChange = vi.fn();
  await render(
    <Picture name="picture" accept=".png" onReject={onReject} onValueChange={onValueChange} />,
  );
  await userEvent.upload(native(), [file('a.png')]);
  await expect.poll(names).toEqual(['a.png']);
  await expect.element(status).toHaveTextContent('1 file accepted.');
  expect((new FormData(document.querySelector('form')!).get('picture') as File).name).toBe('a.png');
  await userEvent.upload(native(), [file('b.gif', 'image/gif')]);
  await expect.element(status).toHaveTextContent('1 file rejected.');
  expect(names()).toEqual(['a.png']);
  expect(native().files?.[0]?.name).toBe('a.png');
  expect(onReject.mock.calls).toMatchObject([[[{ reasons: ['file-type'] }], { reason: 'picker' }]]);
  expect(onValueChange).toHaveBeenCalledOnce();
  await userEvent.click(page.getByText('Reset'));
  await expect.poll(names).toEqual([]);
});

test('the trigger opens the chooser and is named by its field', async () => {
  await render(
    <Field name="proof">
      <FieldLabel>Screenshot</FieldLabel>
      <Picture />
    </Field>,
  );
  const clicked = vi.fn((event: Event) => event.preventDefault());
  native().addEventListener('click', clicked);
  await userEvent.click(page.getByRole('button', { name: 'Screenshot Choose' }));
  expect(clicked).toHaveBeenCalledOnce();
  expect(native().name).toBe('proof');
});

test('a drop zone marks what it would take, and takes it', async () => {
  const onValueChange = vi.fn();
  await render(<Picture accept=".png" onValueChange={onValueChange} />);
  const inside = page.getByTestId('inside').element();
  drag('dragenter', zone.element(), transfer(file('a.png'), file('b.png')));
  await expect.element(zone).toHaveAttribute('data-drag-reject');
  drag('dragenter', inside, transfer(file('a.png')));
  drag('dragleave', zone.element(), transfer());
  await expect.element(zone).toHaveAttribute('data-dragging');
  drag('dragleave', inside, transfer());
  await expect.element(zone).not.toHaveAttribute('data-dragging');
  drag('dragenter', inside, transfer(file('a.png')));
  await expect.element(zone).toHaveAttribute('data-drag-accept');
  expect(drag('dragover', inside, transfer(file('a.png'))).defaultPrevented).toBe(true);
  const heard = vi.fn();
  document.querySelector('form')!.addEventListener('change', heard);
  expect(drag('drop', inside, transfer(file('a.png'))).defaultPrevented).toBe(true);
  await expect.poll(names).toEqual(['a.png']);
  await expect.element(zone).not.toHaveAttribute('data-dragging');
  expect(onValueChange.mock.calls).toMatchObject([[[{ name: 'a.png' }], { reason: 'drop' }]]);
  expect(heard).toHaveBeenCalledOnce();
});

test('a file that misses the zone does not replace the page, unless the page takes it', async () => {
  const { rerender } = await render(<Picture />);
  expect(drag('drop', document.body, transfer(file('a.png'))).defaultPrevented).toBe(true);
  expect(names()).toEqual([]);
  await rerender(<Picture zone={{ target: 'document' }} />);
  drag('drop', document.body, transfer(file('a.png')));
  await expect.poll(names).toEqual(['a.png']);
});

test('what is dragged within the page is no file, also if it leaves the page meanwhile', async () => {
  await render(<Picture />);
  const dropped = () => drag('drop', zone.element(), transfer(file('a.png'))).defaultPrevented;
  drag('dragstart', document.body, transfer());
  expect(dropped()).toBe(false);
  // No "dragend" follows.
  drag('dragstart', document.body, transfer());
  document.body.dispatchEvent(new PointerEvent('pointermove', { bubbles: true }));
  expect(dropped()).toBe(true);
  await expect.poll(names).toEqual(['a.png']);
});

test('a pasted picture is taken from anywhere, pasted text is not', async () => {
  await render(<Picture zone={{ pasteTarget: 'document' }} />);
  const paste = (clipboardData: DataTransfer) => {
    const event = new ClipboardEvent('paste', { bubbles: true, cancelable: true, clipboardData });
    document.body.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const text = new DataTransfer();
  text.setData('text/plain', 'text');
  expect([paste(text), paste(transfer(file('shot.png')))]).toEqual([false, true]);
  await expect.poll(names).toEqual(['shot.png']);
});

test('items are reached and removed by keys', async () => {
  const files = ['a.png', 'b.png', 'c.png'].map((name) => file(name));
  await render(<Picture multiple defaultValue={files} />);
  const focused = () => document.activeElement?.firstChild?.textContent;
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{End}{ArrowUp}{Delete}');
  await expect.poll(names).toEqual(['a.png', 'c.png']);
  expect(focused()).toBe('c.png');
  await expect.element(status).toHaveTextContent('b.png removed.');
  await userEvent.click(page.getByRole('button', { name: 'Remove c.png' }));
  expect(focused()).toBe('a.png');
  await userEvent.keyboard('{Backspace}');
  expect(focused()).toBe('Choose');
});

/** A folder as a drop gives it, with its children in batches of one. */
function folder(name: string, children: unknown[]) {
  return {
    isFile: false,
    fullPath: `/${name}`,
    createReader() {
      const rest = [...children];
      return { readEntries: (resolve: (batch: unknown[]) => void) => resolve(rest.splice(0, 1)) };
    },
  };
}

function entry(name: string, isBroken = false) {
  return {
    isFile: true,
    fullPath: `/top/${name}`,
    file: (resolve: (read: File) => void, reject: (error: Error) => void) =>
      isBroken ? reject(new Error('gone')) : resolve(file(name)),
  };
}

test('dropped folders are read in order, up to a limit', async () => {
  const tree = [
    folder('top', [entry('a'), entry('.DS_Store'), folder('sub', [entry('b')]), entry('c', true)]),
    entry('d'),
    entry('e'),
  ] as unknown as FileSystemEntry[];
  const read = async (limit?: number) => (await readEntries(tree, limit)).map(({ name }) => name);
  expect(await read()).toEqual(['a', 'b', 'd', 'e']);
  expect(await read(3)).toEqual(['a', 'b', 'd']);
});

test.each([
  ['brings its files', false, 1],
  ['brings nothing once the input is gone', true, 0],
])('a dropped folder %s', async (_case, leaves, times) => {
  const onValueChange = vi.fn();
  const { unmount } = await render(<Picture multiple onValueChange={onValueChange} />);
  let read = () => {};
  const disk = new Promise<void>((resolve) => {
    read = resolve;
  });
  const slow = {
    ...entry('a'),
    file: (resolve: (found: File) => void) => disk.then(() => resolve(file('a'))),
  };
  const dropped = { ...folder('top', [slow]), isDirectory: true };
  const items = [{ kind: 'file', type: '', webkitGetAsEntry: () => dropped }];
  const event = new DragEvent('drop', { bubbles: true });
  Object.defineProperty(event, 'dataTransfer', { value: { types: ['Files'], items } });
  zone.element().dispatchEvent(event);
  if (leaves) await unmount();
  read();
  await new Promise((resolve) => setTimeout(resolve));
  expect(onValueChange).toHaveBeenCalledTimes(times);
});
