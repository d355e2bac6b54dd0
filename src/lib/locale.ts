/** The page's preferred language, for numbers and dates; the app's texts have their own. */
export function getLocale() {
  return navigator.language || 'en';
}
