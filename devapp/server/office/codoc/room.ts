// A room's live documents, and the colleagues who may be given one.
import type { Person } from '../../../../viewer/codoc/service.ts';
import { personNamed, roles } from '../../people.ts';
import { inSample } from '../../project.ts';
import type { Room } from '../../types.ts';
import { type CodocService, freshService } from './service.ts';

/** She writes in the sample documents when a page's address asks for company. */
const WRITER = 'Huda Mansour';

const NAMES = [
  roles.manager.name,
  roles.engineer.name,
  roles.technician.name,
  WRITER,
  'مريم الزهراني',
  'ياسر القحطاني',
  'Daniel Reyes',
];

/** In the hostile project the name is hostile, the employee's number stays. */
export const colleague = (room: Room, name: string): Person => ({
  eid: personNamed(name).eid,
  ...inSample(room, { name }),
});

export const writerOf = (room: Room): Person => colleague(room, WRITER);

export const codocOf = (room: Room): CodocService =>
  room.part('live documents', () => freshService(NAMES.map((name) => colleague(room, name))));
