// Why the live editing service refuses a request.
import { refuse } from '../../types.ts';

export const notOwner = () =>
  refuse('not_owner', 'Only the owner can do this.', 'هذا الإجراء متاح للمالك فقط.', 403);

/** These also refuse a push whole, for good: whoever sends it again is told the same. */
export const WHOLE = {
  // Given for text that is no JSON as well as for JSON of the wrong shape, because `parsed` turns
  // a parse error into undefined.
  invalid: () =>
    refuse('invalid', 'The server could not read this change.', 'تعذّر على الخادم قراءة هذا التغيير.', 400),
  // One such block in a push is enough: `readOps` then hands on none of its ops.
  unsafe: () =>
    refuse(
      'unsafe',
      'It holds scripts or other active content.',
      'يحتوي على نصوص برمجية أو محتوى نشط آخر.',
      422,
    ),
  // Measured on the text before it is parsed, at more than 40,000,000 characters.
  too_large: () => refuse('too_large', 'It is too large.', 'حجمه أكبر من المسموح.', 413),
  // Shares its status with `too_large`, so the code tells them apart. Shape is tested first:
  // 100,001 ops with a malformed one among them are `invalid`.
  too_many: () =>
    refuse('too_many', 'It holds too many changes at once.', 'يحتوي على تغييرات كثيرة دفعة واحدة.', 413),
  ended: () => refuse('ended', 'The sharing has ended.', 'انتهت المشاركة.', 409),
  read_only: () =>
    refuse(
      'read_only',
      'You can follow this document but not change it.',
      'يمكنك متابعة هذا المستند دون تغييره.',
      403,
    ),
  forbidden: () =>
    refuse(
      'forbidden',
      'This live document is not shared with you.',
      'هذا المستند المباشر غير مشترك معك.',
      403,
    ),
  not_found: () =>
    refuse('not_found', 'This live document does not exist.', 'هذا المستند المباشر غير موجود.', 404),
};
