// The submittal: its file, who may do what with it, and what was decided.
import type { SubmittalConfig } from '../../viewer/submittal/state.ts';
import { drawingSet } from '../sample/drawings/set.ts';
import { project } from '../sample/index.ts';
import type { Context, ServiceFile } from './types.ts';

export function config(ctx: Context): Partial<SubmittalConfig> {
  const { person } = ctx;
  return {
    mode: person.staff ? 'staff' : 'guest',
    docUrl: ctx.address('doc', 'submittal'),
    docKey: 'submittal',
    docId: 4711,
    name: `${project.number}.pdf`,
    title: project.title,
    author: person.name,
    can: {
      markup: true,
      approve: !person.staff,
      decline: !person.staff,
      attach: !person.staff,
      save: person.staff,
      rework: person.can('decide'),
      reject: false,
      share: true,
      whatsapp: true,
      open: true,
      info: true,
    },
    shared: person.staff ? { eid: person.eid, lead: person.can('lead') } : null,
  };
}

export const files: ServiceFile['files'] = {
  async doc(key) {
    return key === 'submittal' ? { type: 'application/pdf', bytes: await drawingSet(project) } : null;
  },
};
