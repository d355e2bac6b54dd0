import { expect, test } from 'vitest';
import { applications } from '../../backend/functions/applications';
import { applicationDetails, humanize, summary } from './application-records';

const APPLICATION = { id: 'a', status: 'pending', submittedAt: 100 };

function details(fields: object) {
  return applicationDetails(applications.details.read({ ...APPLICATION, ...fields })!);
}

test.each([
  ['main_spec', 'Main Spec'],
  ['character.item-level', 'Item Level'],
  ["hunter's_mark", "Hunter's Mark"],
])('%s reads %s', (key, words) => expect(humanize(key)).toBe(words));

test('a page leaves out what is no application, and keeps the count', () => {
  const listed = [
    APPLICATION,
    null,
    { ...APPLICATION, status: 'constructor' },
    { ...APPLICATION, submittedAt: null },
  ];
  const page = applications.page.read({ applications: listed, totalCount: 7, isDone: 'yes' });
  expect({ ...page, rows: page.rows.map(summary) }).toEqual({
    rows: [
      {
        ...APPLICATION,
        applicantName: 'Unknown applicant',
        characterName: null,
        characterClass: null,
        waitlistRank: null,
      },
    ],
    totalCount: 7,
    next: null,
  });
});

test('the class comes from what is presented, else from the fields', () => {
  const fields = { 'guild_custom.class': 'dark_knight', level: 60 };
  const characterData = { name: 'Oduya', fields };
  expect(details({ characterData })).toMatchObject({
    characterName: 'Oduya',
    characterClass: 'Dark Knight',
  });
  expect(details({ characterData }).character).toEqual([{ label: 'Level', value: '60' }]);
  const entries = [{ label: ' CLASS ', value: 'Mage' }, { label: 'Level' }];
  const presented = details({ characterData, characterPresentations: [{ entries }, { entries }] });
  expect(presented.characterClass).toBe('Mage');
  expect(presented.character).toEqual([{ label: 'CLASS', value: 'Mage' }]);
});

test('answers follow the questions, and outlive them', () => {
  const options = [
    { value: 'tue', label: 'Tuesday' },
    { value: 'sun', label: 'Sunday' },
  ];
  const questions = [
    { id: 'days', question: 'Which evenings?', displayOrder: 2, options },
    { id: 'voice', question: 'Voice chat?', displayOrder: 2 },
    { id: 'intro', type: 'description', question: 'Hello' },
    { id: 'voice', question: 'Really?', displayOrder: 3 },
    { id: 'why_us', displayOrder: 1 },
    { question: 'Nameless' },
  ];
  const answers = { voice: false, days: ['sun', 'fri', 3], intro: 'seen', old_one: ' ', extra: 4 };
  expect(details({ answers, template: { questions } }).answers).toEqual([
    { label: 'Why Us', value: 'No answer' },
    { label: 'Which evenings?', value: 'Sunday, fri' },
    { label: 'Voice chat?', value: 'false' },
    { label: 'Really?', value: 'false' },
    { label: 'Intro', value: 'seen' },
    { label: 'Extra', value: '4' },
  ]);
});

test.each([
  [{ status: 'rejected', reviewedAt: 90 }, ['Rejected', 'Applied']],
  [
    { status: 'approved', reviewedAt: 300, waitlistedAt: 200, reviewer: { name: 'Ysolde' } },
    ['Applied', 'Waitlisted', 'Approved by Ysolde'],
  ],
  [{ status: 'approved', expiresAt: 300 }, ['Applied']],
  [{ status: 'expired', expiresAt: 300, reviewedAt: 200 }, ['Applied', 'Expired']],
])('the history of %j', (fields, labels) => {
  expect(details(fields).history.map(({ label }) => label)).toEqual(labels);
});

test('messages come in their order, without the deleted ones', () => {
  const said = (id: string, createdAt: unknown, fields: object = {}) => ({
    id,
    createdAt,
    message: '',
    ...fields,
  });
  const { messages } = details({
    applicantUserId: 'me',
    messages: [
      said('late', 3, { userId: 'me', isInternal: true }),
      said('early', 1, { user: { displayName: 'Pip' }, isInternal: 'yes' }),
      said('deleted', 2, { deletedAt: 3 }),
      said('timeless', null),
    ],
  });
  expect(messages).toMatchObject([
    { id: 'early', authorName: 'Pip', byApplicant: false, isInternal: false },
    { id: 'late', authorName: 'Unknown', byApplicant: true, isInternal: true },
  ]);
});

test('what a decision does on Discord', () => {
  const reach = (fields: object) => {
    const { postsStatus, archivesThread, messagesApplicant } = details(fields);
    return [postsStatus, archivesThread, messagesApplicant];
  };
  expect(reach({})).toEqual([false, false, false]);
  expect(reach({ discordTicketChannelId: '1' })).toEqual([true, false, false]);
  expect(reach({ discordThreadId: '1', applicant: { discordId: '2' } })).toEqual([
    true,
    true,
    true,
  ]);
  const template = {
    settings: { notifyOnStatusChange: false },
    discordSettings: { dmApplicant: false },
  };
  expect(reach({ discordThreadId: '1', applicant: { discordId: '2' }, template })).toEqual([
    false,
    true,
    false,
  ]);
});
