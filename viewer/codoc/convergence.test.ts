import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { wordMeeting } from '../../devapp/testing/live/word-meeting.ts';

it('everybody ends with the same letter, and without a word only where somebody took it out', async () => {
  await expect(holdMeetings(500, () => wordMeeting())).resolves.toBeUndefined();
}, 600_000);
