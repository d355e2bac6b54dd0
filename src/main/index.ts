import { app } from 'electron';
import { enterApp } from './app/launch';
import { configureVantorRuntime } from './app/vantor-runtime';

configureVantorRuntime(app, { profile: null });
enterApp();
