export { wowQualityColor, wowQualityTextColor } from '@/lib/wow-quality-colors';
