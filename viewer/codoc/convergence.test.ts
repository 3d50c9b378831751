import { expect, it } from 'vitest';
import { holdMeetings } from './testing/many-meetings.ts';
import { wordMeeting } from './testing/word-meeting.ts';

it('everybody ends with the same letter, and no word is lost', async () => {
  await expect(holdMeetings(500, wordMeeting)).resolves.toBeUndefined();
}, 300_000);
