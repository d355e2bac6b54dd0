import { app } from 'electron';
import { enterApp } from '@/main/app/start/launch';
import { configureVantorRuntime } from '@/main/app/start/vantor-runtime';

configureVantorRuntime(app, { profile: null });
enterApp();
