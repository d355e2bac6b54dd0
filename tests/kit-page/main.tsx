import { type ComponentType, StrictMode, useEffect, useState, useSyncExternalStore } from 'react';
import { createRoot } from 'react-dom/client';
import appStyle from './app-style.css?inline';
import kitStyle from './style.css?inline';

/** What each file in `demos` exports. */
interface Demo {
  title: string;
  default: ComponentType;
}

const files = import.meta.glob<Demo>('./demos/**/*.tsx');

/** Each group has a stylesheet of its own; only that of the shown demo is in the page. */
const GROUPS = [
  { title: 'Kit', style: kitStyle, has: (name: string) => !name.includes('/') },
  { title: 'App', style: appStyle, has: (name: string) => name.startsWith('styled/') },
];

/** Demos are loaded one by one, so that a broken one doesn't take the others with it. */
async function load([path, read]: [string, () => Promise<Demo>]) {
  const name = path.replace(/^\.\/demos\/|\.tsx$/g, '');
  const demo = await read().catch((error: unknown) => ({
    title: `${name} (broken)`,
    default: () => <pre className="text-red-300">{String(error)}</pre>,
  }));
  return { name, ...demo };
}

const demos = await Promise.all(Object.entries(files).map(load));

function useHash() {
  return useSyncExternalStore(
    (changed) => {
      window.addEventListener('hashchange', changed);
      return () => window.removeEventListener('hashchange', changed);
    },
    () => window.location.hash.slice(1),
  );
}

/** As for people who have set their browser to larger text. */
function LargeText() {
  const [isLarge, setLarge] = useState(false);
  useEffect(() => {
    document.documentElement.style.fontSize = isLarge ? '150%' : '';
  }, [isLarge]);
  return (
    <label className="flex items-center gap-2 px-2 pb-2">
      <input
        type="checkbox"
        checked={isLarge}
        onChange={(event) => setLarge(event.target.checked)}
      />
      Large text
    </label>
  );
}

function Page() {
  const hash = useHash();
  const { name, title, default: Shown } = demos.find((demo) => demo.name === hash) ?? demos[0]!;
  return (
    <div className="grid min-h-screen grid-cols-[9rem_minmax(0,1fr)]">
      <style>{GROUPS.find((group) => group.has(name))?.style}</style>
      <nav
        className="sticky top-0 h-screen overflow-auto border-white/10 border-r bg-white/3 p-2"
        aria-label="Demos"
      >
        <LargeText />
        {GROUPS.map((group) => (
          <section key={group.title} className="mb-4">
            <h2 className="px-2 py-1 text-white/60 text-xs">{group.title}</h2>
            {demos
              .filter((demo) => group.has(demo.name))
              .map((demo) => (
                <a
                  key={demo.name}
                  href={`#${demo.name}`}
                  aria-current={demo.name === name ? 'page' : undefined}
                  className="block rounded px-2 py-1 text-white/70 hover:text-white aria-[current]:bg-white/10 aria-[current]:text-white"
                >
                  {demo.title}
                </a>
              ))}
          </section>
        ))}
      </nav>
      <main className="p-4">
        <h1 className="mb-3 text-base font-semibold">{title}</h1>
        <Shown key={name} />
      </main>
    </div>
  );
}

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Page />
  </StrictMode>,
);
