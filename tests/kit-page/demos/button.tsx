import { Button, type ButtonProps } from 'tessel/bindings/button';

export const title = 'Button';

function Push(props: ButtonProps) {
  return (
    <Button
      {...props}
      className="inline-block cursor-pointer rounded bg-accent px-2 py-0.5 text-white aria-disabled:cursor-default data-disabled:bg-accent/40 data-disabled:text-white/50 data-pending:animate-pulse"
    />
  );
}

const pause = (time: number) => new Promise<void>((resolve) => setTimeout(resolve, time));

async function fail() {
  await pause(500);
  throw new Error('No connection');
}

export default function ButtonDemo() {
  return (
    <div className="flex flex-wrap gap-2">
      <Push onClick={() => pause(3000)} pendingAnnouncement="Saving">
        {({ pending }) => (pending ? 'Saving …' : 'Save (3 s)')}
      </Push>
      <Push onClick={fail}>{({ error }) => error?.message ?? 'Fail'}</Push>
      <Push disabled>Disabled</Push>
      <Push disabled focusableWhenDisabled>
        Disabled, keeps focus
      </Push>
      <Push render={<span />}>Rendered as a span</Push>
      <Push render={<a href="#tabs">To the tabs</a>} />
      <Push disabled render={<a href="#tabs">To the tabs, disabled</a>} />
    </div>
  );
}
