// Lets the app believe that it is installed, as it does in Electron alone.
Object.defineProperty(process.versions, 'electron', { value: '45.8.3' });
