import { type ComponentType, StrictMode, useSyncExternalStore } from 'react';
import { createRoot } from 'react-dom/client';

/** What each file in `demos` exports. */
interface Demo {
  title: string;
  default: ComponentType;
}

const files = import.meta.glob<Demo>('./demos/*.tsx');

/** Demos are loaded one by one, so that a broken one doesn't take the others with it. */
async function load([path, read]: [string, () => Promise<Demo>]) {
  const name = path.replace(/^.*\/|\.tsx$/g, '');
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

function Page() {
  const name = useHash();
  const { title, default: Shown } = demos.find((demo) => demo.name === name) ?? demos[0]!;
  return (
    <div className="grid min-h-screen grid-cols-[180px_1fr]">
      <nav className="border-r border-line bg-surface p-2" aria-label="Demos">
        {demos.map((demo) => (
          <a
            key={demo.name}
            href={`#${demo.name}`}
            aria-current={demo.default === Shown ? 'page' : undefined}
            className="block rounded px-2 py-1 text-muted hover:text-text aria-[current]:bg-raised aria-[current]:text-text"
          >
            {demo.title}
          </a>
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
