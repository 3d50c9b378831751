import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { sheetMeeting } from '../../devapp/testing/live/sheet-meeting.ts';

it('who types in an open cell while others sort writes beside no other item', async () => {
  await expect(holdMeetings(150, () => sheetMeeting({ sorts: true }))).resolves.toBeUndefined();
}, 300_000);
