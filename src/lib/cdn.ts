export { CDN_ORIGIN } from '@/shared/build-settings';
