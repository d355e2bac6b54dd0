// The page's very first script: whatever it finds was there before it.
window.found = { bridge: typeof window.bridge, frozen: Object.isFrozen(window.bridge) };
document.addEventListener('click', ({ target }) => {
  if (target.tagName !== 'BUTTON') return;
  document.querySelector('output').textContent = `Hello ${document.querySelector('input').value}`;
});
