import { localFormat } from '../../ui/time';

export { counted as plural } from '../../ui/counted';

export const DATE_TIME_FORMAT = localFormat('en-US', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export const TIME_FORMAT = localFormat('en-US', {
  hour: 'numeric',
  minute: '2-digit',
});
