// Why the live editing service refuses a request.
import { type Refusal, refuse } from '../../types.ts';

export const notFound = (): Refusal =>
  refuse('not_found', 'This live document does not exist.', 'هذا المستند المباشر غير موجود.', 404);

export const forbidden = (): Refusal =>
  refuse(
    'forbidden',
    'This live document is not shared with you.',
    'هذا المستند المباشر غير مشترك معك.',
    403,
  );

export const notOwner = (): Refusal =>
  refuse('forbidden', 'Only its owner can do this.', 'هذا الإجراء متاح لمالك المستند فقط.', 403);

export const ended = (): Refusal => refuse('ended', 'The sharing has ended.', 'انتهت المشاركة.', 409);

export const readOnly = (): Refusal =>
  refuse(
    'read_only',
    'You can follow this document but not change it.',
    'يمكنك متابعة هذا المستند دون تغييره.',
    403,
  );

export const invalid = (): Refusal =>
  refuse('invalid', 'The server could not read this change.', 'تعذّر على الخادم قراءة هذا التغيير.', 400);

/** The refusals of a whole push that a test can ask for, and what they say. */
export const WHOLE = {
  invalid,
  unsafe: () =>
    refuse(
      'unsafe',
      'It holds scripts or other active content.',
      'يحتوي على نصوص برمجية أو محتوى نشط آخر.',
      422,
    ),
  too_large: () => refuse('too_large', 'It is too large.', 'حجمه أكبر من المسموح.', 413),
  too_many: () =>
    refuse('too_many', 'It holds too many changes at once.', 'يحتوي على تغييرات كثيرة دفعة واحدة.', 413),
  ended,
  read_only: readOnly,
  forbidden,
  not_found: notFound,
};

export type WholeCode = keyof typeof WHOLE;
