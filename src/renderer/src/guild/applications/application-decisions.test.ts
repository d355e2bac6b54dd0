import { expect, test } from 'vitest';
import { applications } from '../../backend/functions/applications';
import {
  applicantLine,
  type Decision,
  decisionConsequences,
  joinClauses,
} from './application-decisions';
import { applicationDetails } from './application-records';

const record = (fields: object = {}) =>
  applicationDetails(
    applications.details.read({
      id: 'a',
      status: 'pending',
      submittedAt: 1,
      applicantName: 'Ysolde',
      ...fields,
    })!,
  );

const ON_DISCORD = {
  discordThreadId: '1',
  applicant: { displayName: 'Ysolde', discordId: '2' },
};

test.each<[Decision, object, string]>([
  [
    'approve',
    ON_DISCORD,
    "Adds Ysolde to the guild, grants the acceptance and linked Discord roles, posts the status in the application's Discord thread, messages them on Discord, and archives the thread.",
  ],
  [
    'promote',
    {},
    'Adds Ysolde to the guild, grants the acceptance and linked Discord roles, and notifies them in Brevane.',
  ],
  [
    'waitlist',
    ON_DISCORD,
    "Puts Ysolde on the waitlist, posts the status in the application's Discord thread, and messages them on Discord.",
  ],
  ['reject', {}, "Closes Ysolde's application and notifies them in Brevane."],
])('%s: %o', (decision, fields, sentence) => {
  expect(decisionConsequences(decision, record(fields))).toBe(sentence);
});

test('one clause stands alone', () => {
  expect(joinClauses(['a'])).toBe('a');
  expect(joinClauses([])).toBe('');
});

test.each([
  [[], 'Ysolde'],
  [[{ label: 'Class', value: 'Mage' }], 'Ysolde · Mage'],
  [
    [
      { label: 'LEVEL', value: '60' },
      { label: 'Class', value: 'Mage' },
    ],
    'Ysolde · Level 60 Mage',
  ],
])('the applicant with %j', (entries, line) => {
  expect(applicantLine(record({ characterPresentations: [{ entries }] }))).toBe(line);
});
