// The pricing system's transformations, for those who may edit them.
import type { ServerReads } from '../../../viewer/pdraw/actions.ts';
import { TRANSFORMATIONS } from '../../sample/offer/variants.ts';
import { refuse, type Service } from '../types.ts';

/**
 * Copies out the id and description alone, so whatever else an entry holds is not sent. Others get
 * a 403 refusal, not an empty list.
 */
export const reads: Service<Pick<ServerReads, '/orveltrf/list'>> = {
  '/orveltrf/list': (_ask, { person }) =>
    person.can('decide')
      ? { transforms: TRANSFORMATIONS.map(({ id, description }) => ({ id, description })) }
      : refuse('forbidden', 'You may not edit transformations.', 'ليست لديك صلاحية تعديل التحويلات.', 403),
};
