import { expect, it } from 'vitest';
import { holdMeetings } from '../../devapp/testing/live/many-meetings.ts';
import { sheetMeeting } from '../../devapp/testing/live/sheet-meeting.ts';

it('everybody ends with the same workbook, with each text where it was typed', async () => {
  await expect(holdMeetings(500, () => sheetMeeting({}))).resolves.toBeUndefined();
}, 300_000);
