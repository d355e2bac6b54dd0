const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('bridge', {
  given: process.argv.at(-1),
  ask: (channel, ...values) => ipcRenderer.invoke(channel, ...values),
  hide: () => ipcRenderer.send('hide'),
});
