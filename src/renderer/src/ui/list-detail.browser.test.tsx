import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FillPage, ListDetail } from './list-detail';
import './ui.css';

function Members({ member, level }: { member: string | null; level: number }) {
  return (
    <div className="relative flex h-96 flex-col">
      <FillPage>
        <ListDetail
          list={
            <>
              <ul className="h-[2000px]" />
              <p className="sr-only">Loading…</p>
            </>
          }
          detail={member && <p className="h-[2000px]">{`${member} ${level}`}</p>}
          detailLabel="Member"
          detailKey={member}
        />
      </FillPage>
    </div>
  );
}

test('each column scrolls by itself, and another entry starts at the top', async () => {
  const view = await render(<Members member="Wren" level={1} />);
  const detail = () => page.getByRole('region', { name: 'Member' }).element();
  const list = detail().previousElementSibling!;
  detail().scrollTop = 300;
  expect(list.scrollTop).toBe(0);

  await view.rerender(<Members member="Wren" level={2} />);
  expect(detail().scrollTop).toBe(300);
  await view.rerender(<Members member="Sable" level={2} />);
  expect(detail().scrollTop).toBe(0);

  await view.rerender(<Members member={null} level={0} />);
  expect(detail().clientWidth).toBe(list.clientWidth);
  expect(view.container.firstElementChild!.scrollHeight).toBe(384);
});

test('the ring of a button in the upper right corner is not cut off', async () => {
  const action = (label: string) => (
    <div className="flex justify-end">
      <button type="button" className="-mr-3">
        {label}
      </button>
    </div>
  );
  await render(<ListDetail list={action('New')} detail={action('Delete')} detailLabel="Member" />);
  for (const name of ['New', 'Delete']) {
    await userEvent.keyboard('{Tab}');
    const button = page.getByRole('button', { name }).element();
    const { outlineOffset, outlineWidth } = getComputedStyle(button);
    const ring = Number.parseFloat(outlineOffset) + Number.parseFloat(outlineWidth);
    expect(ring).toBe(4);
    const { right, top } = button.getBoundingClientRect();
    const column = button.parentElement!.parentElement!.getBoundingClientRect();
    expect(right + ring).toBeLessThanOrEqual(column.right);
    expect(top - ring).toBeGreaterThanOrEqual(column.top);
  }
});
