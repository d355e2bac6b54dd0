import { browser, keepOutsidePage, placeWindow } from '../browser/browser';
import type { AskedDialog, DialogAnswer } from '../desktop/shell-state';
import { screen } from './screen';

const escaped = (text: string) =>
  text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`).replaceAll('\n', '<br>');

function pageOf({ kind, options }: AskedDialog) {
  const { title = '', message = '', detail = '', buttons = [], defaultPath = '' } = options;
  const asksPath = kind === 'open' || kind === 'save';
  const labels = asksPath
    ? [options.buttonLabel || (kind === 'save' ? 'Save' : 'Open'), 'Cancel']
    : buttons.length > 0
      ? buttons
      : ['OK'];
  const chosen = asksPath ? 0 : (options.defaultId ?? 0);
  const field = asksPath
    ? `<input id="path" size="60" value="${escaped(defaultPath)}" aria-label="Path">`
    : '';
  return `<!doctype html><meta charset="utf-8"><title>${escaped(title || 'Brevane')}</title>
<style>
  body { font: 14px/1.5 system-ui; margin: 24px; background: #1b1e26; color: #e8eaf0 }
  strong { font-size: 16px } p { color: #b5bac1 } input { width: 100%; padding: 6px; font: inherit }
  form { display: flex; gap: 8px; justify-content: end; margin-top: 20px }
  button { font: inherit; padding: 6px 16px }
</style>
<strong>${escaped(message || title)}</strong><p>${escaped(detail)}</p>${field}
<form>${labels.map((label, at) => `<button value="${at}" ${at === chosen ? 'autofocus' : ''}>${escaped(label)}</button>`).join('')}</form>
<script>
  document.forms[0].addEventListener('submit', (event) => {
    event.preventDefault();
    const button = Number(event.submitter.value);
    const path = document.getElementById('path');
    answerDialog(JSON.stringify(path ? (button === 0 && path.value) || null : button));
  });
</script>`;
}

/** Asks the person at the screen; closing the window cancels. */
export async function showDialogWindow(
  dialog: AskedDialog,
  answer: (answer: DialogAnswer) => void,
): Promise<() => void> {
  const chromium = await browser();
  const page = await chromium.openPage();
  const { targetId, devtools } = page;
  keepOutsidePage(page, 'dialog');
  const close = () => void chromium.closePage(targetId);
  devtools.on<{ payload: string }>('Runtime.bindingCalled', ({ payload }) => {
    answer(JSON.parse(payload) as DialogAnswer);
  });
  chromium.browser.on<{ targetId: string }>('Target.targetDestroyed', (gone) => {
    if (gone.targetId === targetId) answer(null);
  });
  devtools.tell('Runtime.enable');
  await devtools.send('Runtime.addBinding', { name: 'answerDialog' });
  await devtools.send('Page.navigate', {
    url: `data:text/html;base64,${Buffer.from(pageOf(dialog)).toString('base64')}`,
  });
  const { x, y, width, height } = screen.getPrimaryDisplay().workArea;
  const size = { width: 520, height: 280 };
  await placeWindow(chromium, targetId, {
    ...size,
    left: Math.round(x + (width - size.width) / 2),
    top: Math.round(y + (height - size.height) / 3),
  });
  devtools.tell('Page.bringToFront');
  return close;
}
