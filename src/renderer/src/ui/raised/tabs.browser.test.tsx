import type { tabs as kitTabs } from 'tessel/core/components/tabs/tabs';
import { createController } from 'tessel/core/foundation/kernel/controller';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tabs, TabsContent, TabsList, TabsTrigger } from './tabs';

test('arrows only move the focus, and an empty selection is not reported', async () => {
  const controller = createController<ReturnType<typeof kitTabs>['api']>();
  const onValueChange = vi.fn();
  await render(
    <Tabs controller={controller} onValueChange={onValueChange}>
      <TabsList>
        <TabsTrigger value="damage">Damage</TabsTrigger>
        <TabsTrigger value="healing">Healing</TabsTrigger>
      </TabsList>
      <TabsContent value="damage">All damage</TabsContent>
      <TabsContent value="healing">All healing</TabsContent>
    </Tabs>,
  );
  await expect.element(page.getByRole('tablist')).toHaveAttribute('data-variant', 'default');
  await userEvent.click(page.getByText('Damage', { exact: true }));
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText('All damage')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('All healing')).toBeVisible();
  controller.setValue(null);
  await expect.element(page.getByText('All healing')).not.toBeInTheDocument();
  expect(onValueChange.mock.calls.map(([value, { reason }]) => [value, reason])).toEqual([
    ['healing', 'item-press'],
  ]);
});
