/**
 * To a browser, every file is a file page's own: also the player's others, and those on a stranger's
 * machine ("file://host/…"), where Windows signs in to fetch them. This leaves the page what lies
 * beside it. What it may load at all stands in its document.
 */
export function keepToOwnFolder(): void {
  if (location.protocol !== 'file:') return;
  // Either mark would end the address within the policy.
  const folder = new URL('.', location.href).pathname.replace(/[;,]/g, encodeURIComponent);
  const policy = document.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = `default-src file://*${folder} http: https: ws: wss: data: blob: 'unsafe-inline' 'wasm-unsafe-eval'`;
  document.head.append(policy);
}
