import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SummaryFact } from './summary-fact';

test('a fact is a term with its figure and hint', async () => {
  await render(
    <dl>
      <SummaryFact label="Item level" value={0} hint="of 640" icon="*" tone="warning">
        unused
      </SummaryFact>
      <SummaryFact label="Score">12</SummaryFact>
    </dl>,
  );
  const figures = page.getByRole('definition').elements();
  expect(figures.map((el) => el.textContent)).toEqual(['0of 640', '12']);
  await expect.element(page.getByText('Item level')).toBeVisible();
});
