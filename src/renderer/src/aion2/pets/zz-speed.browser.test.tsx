import { test } from 'vitest';
import { openMapCanvas } from './map-canvas';
test('speed', async () => {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'width:1000px;height:780px;color:#58f';
  document.body.append(canvas);
  const size = { width: 1024, height: 1024 };
  const points = Array.from({ length: 20000 }, () => [Math.random() * 1024, Math.random() * 1024] as const);
  const map = openMapCanvas(canvas, { image: `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="1024" height="1024"><rect width="1024" height="1024" fill="rgb(0,0,255)"/></svg>`, size, points, frame: { x: 0, y: 0, ...size }, onImageFailed() {} });
  await new Promise((r) => setTimeout(r, 500));
  const times: number[] = [];
  let last = performance.now();
  for (let i = 0; i < 60; i++) {
    canvas.dispatchEvent(new WheelEvent('wheel', { deltaY: i % 2 ? 20 : -20, clientX: 300, clientY: 300, cancelable: true }));
    await new Promise((r) => requestAnimationFrame(r));
    const now = performance.now(); times.push(now - last); last = now;
  }
  times.sort((a, b) => a - b);
  console.log('FRAME median', times[30], 'p95', times[57]);
  map.stop();
});
