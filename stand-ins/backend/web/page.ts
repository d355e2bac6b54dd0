/*
 * Wraps a title and a piece of markup in a complete styled HTML document, and escapes text for use
 * in such markup. Callers that put names or other text into the content must pass them through
 * escaped themselves, since page does so only for the title.
 */
import { html, type Reply } from '../server/http';

/**
 * Everything is replaced in one pass, so the & of a new entity isn't escaped again: a<b becomes
 * a&lt;b, not a&amp;lt;b. Single quotes stay as they are, so attributes that hold the result need
 * double quotes.
 */
export function escaped(text: string): string {
  const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
  // The pattern and the table must list the same signs, or the lookup would put undefined into the
  // text.
  return text.replace(/[&<>"]/g, (sign) => signs[sign]!);
}

/**
 * The two --bv-overlay variables aren't set here, so the colours after the comma apply unless
 * something else defines them.
 */
const STYLE = `
  :root { color-scheme: dark; }
  * { box-sizing: border-box; }
  body {
    margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 24px;
    background: var(--bv-overlay-surface, radial-gradient(90% 70% at 50% 0, #23283a, #101218));
    color: #e9ebf1; font: 16px/1.5 system-ui, sans-serif;
  }
  main {
    width: min(100%, 384px); padding: 32px; border: 1px solid #ffffff14; border-radius: 16px;
    background: var(--bv-overlay-panel, #191c25); box-shadow: 0 24px 64px #0006;
  }
  .mark {
    width: 44px; height: 44px; border-radius: 12px; display: grid; place-items: center;
    background: linear-gradient(140deg, #8ea2ff, #5865f2); color: #fff; font-weight: 700;
  }
  h1 { margin: 20px 0 4px; font-size: 22px; line-height: 1.25; }
  p { margin: 0 0 24px; color: #a8aebf; }
  p:last-child { margin-bottom: 0; }
  button {
    width: 100%; min-height: 44px; padding: 8px 16px; border: 0; border-radius: 10px;
    background: #5865f2; color: #fff; font: inherit; font-weight: 600; cursor: pointer;
  }
  button:hover { background: #6a76f5; }
  :focus-visible { outline: 2px solid #b9c3ff; outline-offset: 2px; }
  details { margin-top: 16px; }
  summary { width: fit-content; margin: 0 auto; color: #a8aebf; cursor: pointer; font-size: 14px; }
  details button { margin-top: 8px; background: #ffffff12; font-weight: 500; }
  details button:hover { background: #ffffff1f; }
`;

/** A small page of the web app. The title is text, the content markup. */
export function page(title: string, content: string, status?: number): Reply {
  return html(
    `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escaped(title)} · Brevane</title>
<style>${STYLE}</style>
<main>
  <div class="mark" aria-hidden="true">B</div>
  <h1>${escaped(title)}</h1>
  ${content}
</main>
</html>`,
    status,
  );
}
