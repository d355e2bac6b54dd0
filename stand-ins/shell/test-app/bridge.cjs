const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('bridge', {
  given: process.argv.at(-1),
  ask: (channel, ...values) => ipcRenderer.invoke(channel, ...values),
  follow(listener) {
    const hear = (_event, ...values) => listener(...values);
    ipcRenderer.on('news', hear);
    return () => void ipcRenderer.off('news', hear);
  },
  hide: () => ipcRenderer.send('hide'),
});
