import { OVERLAY_THEME_CSS } from '@/shared/overlay-theme';

const theme = document.createElement('style');
theme.textContent = OVERLAY_THEME_CSS;
document.head.append(theme);
