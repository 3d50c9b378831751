/*
 * Follows one letter from the payload through the register and the converter into the project
 * folder, then looks for its parts in the bytes of the file.
 */
import { expect, it } from 'vitest';
import { SAMPLE_PROJECT } from '../../sample/office/paths.ts';
import { openRoom } from '../../testing/room.ts';
import { CONVERTER_PATIENCE } from '../../testing/timeouts.ts';
import { hasConverter } from './converter/program.ts';

it(
  'saves a signed letter as a Word file with letterhead, fields, body and signature',
  async ({ skip }) => {
    // Without the converter `letter_save` still succeeds, but with a warning and no file to read
    // back.
    skip(!hasConverter(), 'LibreOffice is not installed');
    const room = await openRoom();
    const [signer, colleague] = ['manager', 'engineer'].map((role) => room.open('office', { role }));
    const letter = { letter_id: 4, mode: 'letter', lang: 'ar', contact_id: 1084, template_id: 1, sign: 1 };
    // The subject holds characters that mean something in HTML; they must reach the file as plain
    // text.
    const payload = JSON.stringify({
      ...letter,
      subject: 'R&D <b>',
      body_html: '<p dir="rtl">اللوحة جاهزة</p>',
    });
    signer.slots = colleague.slots = { payload: new TextEncoder().encode(payload) };
    // With `sign` set, only the letter's own signer may save. The refusal comes before the
    // register is changed, so the next save starts from the same letter.
    expect(await colleague.call('letter_save', { name: '' })).toMatchObject({ code: 'forbidden' });
    const { file_name } = await signer.call('letter_save', { name: '' });
    const { url } = await signer.call('folder_read', {
      pid: SAMPLE_PROJECT,
      path: `Letters/${file_name}`,
      work: 1,
    });
    const file = Buffer.from((await signer.read(url))!);
    // The first bytes show a binary Word container, not other content under the same extension.
    expect(file.toString('hex', 0, 4)).toBe('d0cf11e0');
    // The format keeps its text as UTF-16, and pictures as they are.
    for (const part of ['Varo Switchboards', 'VG/26/0412', 'R&D <b>', 'اللوحة جاهزة'])
      expect(file.includes(part, 0, 'utf16le'), part).toBe(true);
    expect(file.includes('PNG')).toBe(true);
  },
  CONVERTER_PATIENCE,
);
