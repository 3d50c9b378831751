// The sample project that a room shows, and what is made from its description. Rooms share it and never change it.
import { hostile, type Project, panelItems, project, setPages, wiredPages } from '../sample/index.ts';
import type { Room } from './types.ts';

/** Makes a value once for each argument. */
function memo<Key, Value>(make: (key: Key) => Value): (key: Key) => Value {
  const made = new Map<Key, Value>();
  return (key) => made.get(key) ?? made.set(key, make(key)).get(key)!;
}

const sampleOf = memo((sample: Room['sample']) => (sample === 'hostile' ? hostile(project) : project));

export const projectOf = (room: Room): Project => sampleOf(room.sample);

/** Invented records as the room shows them: in the hostile twin their texts are hostile too. */
export const inSample = <Records extends object>(room: Room, records: Records): Records =>
  room.sample === 'hostile' ? hostile(records) : records;

const revisionsOf = memo((issued: Project) =>
  memo((revision: string) => (revision === issued.revision ? issued : { ...issued, revision })),
);

/** The project as another submittal shows it: the same pages under another revision letter. */
export const revisionOf = (room: Room, revision: string): Project => revisionsOf(projectOf(room))(revision);

export const pagesOf = memo(setPages);

export const wiredPagesOf = memo(wiredPages);

/** Surfaces and items by the panel's location. */
export const itemsByPanel = memo(
  (shown: Project) => new Map(shown.panels.map((panel) => [panel.loc, panelItems(panel, pagesOf(shown))])),
);

/** Groups of identical panels among these, by location. */
export function copiesOf(room: Room, locs: readonly string[]): string[][] {
  const panels = projectOf(room).panels.filter(({ loc }) => locs.includes(loc));
  return [...new Set(panels.map(({ twin }) => twin))]
    .map((twin) => panels.filter((panel) => panel.twin === twin).map(({ loc }) => loc))
    .filter((group) => group.length > 1);
}
