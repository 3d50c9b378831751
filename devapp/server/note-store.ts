// The workshop's notes on items, wires and whole panels.
import type { InstallRow, NoteFile, WorkshopNote } from '../../viewer/install/record.ts';
import { COLLEAGUE, markBy } from './done-list.ts';
import { personNamed, roles } from './people.ts';
import { inSample, projectOf } from './project.ts';
import type { Context, Room } from './types.ts';

export interface StoredNote {
  loc: string;
  /** The item or wire; empty for a note on the whole panel. */
  k: string;
  note: WorkshopNote;
}

export interface Notes {
  /** Newest first. */
  list: StoredNote[];
  /** Every note that a phone has sent, by its `cguid`; deleted ones too, so that a late repeat does not bring one back. */
  sent: Map<string, WorkshopNote>;
  nextId: number;
  /** Counts the changes. */
  rev: number;
}

/** The attachments of the first day's notes. Each is a page of the drawing set. */
export const NOTE_FILES: (NoteFile & { pp: number })[] = [
  { id: 31, kind: 'picture', name: 'fuse-holder.png', pp: 5 },
  { id: 32, kind: 'pdf', name: 'Single line diagram.pdf', pp: 7 },
  { id: 33, kind: 'picture', name: 'blurred.png', pp: 4, deleted: 1 },
];

function firstDay(room: Room): Notes {
  const [{ loc, sheets }] = projectOf(room).panels;
  const technician = personNamed(roles.technician.name);
  const wire = sheets.flatMap(({ wires }) => wires).find(({ done }) => !done)!;
  const notes: [k: string, note: Omit<WorkshopNote, 'id'>][] = [
    [
      wire.k,
      {
        ...markBy(COLLEAGUE, '2026-12-21T09:40:00'),
        issue: 1,
        text: 'The ferrules for this size are out of stock.',
      },
    ],
    [
      `${loc}/F2`,
      {
        ...markBy(COLLEAGUE, '2026-12-18T13:05:00'),
        pp: 8,
        issue: 1,
        text: 'The delivered holder is 6 mm wider than drawn.\nIt touches -F3.',
        files: NOTE_FILES.map(({ pp: _, ...file }) => file),
      },
    ],
    [
      `${loc}/F2`,
      {
        ...markBy(technician, '2026-12-15T10:20:00'),
        issue: 1,
        resolved_at: '2026-12-16T08:00:00',
        resolved_by: roles.manager.name,
        text: 'لم تصل المصهرات بعد.',
      },
    ],
    [
      `${loc}/K9`,
      {
        ...markBy(technician, '2026-12-14T15:30:00'),
        edited_at: '2026-12-14T15:42:00',
        pp: 8,
        text: 'Set the delay to 3 s before the test.',
      },
    ],
  ];
  const list = notes.map(([k, note], i) => ({
    loc,
    k,
    note: inSample(room, { id: notes.length - i, bn: note.by, ...note }),
  }));
  return { list, sent: new Map(), nextId: notes.length + 1, rev: 0 };
}

export const notesOf = (room: Room): Notes => room.part('workshop notes', () => firstDay(room));

/** The notes of an item or wire, newest first, with the addresses of their pictures' thumbnails. */
export function notesOn({ room, address }: Context, loc: string, k: string): WorkshopNote[] {
  const withThumb = (file: NoteFile) => ({
    ...file,
    thumb: file.kind === 'pdf' ? '' : address('page', `thumb ${file.id}`),
  });
  return notesOf(room)
    .list.filter((one) => one.loc === loc && one.k === k)
    .map(({ note }) => ({ ...note, files: note.files?.map(withThumb) ?? [] }));
}

/** What an item's row tells of its notes. */
export function noteFields(room: Room, k: string): Required<Pick<InstallRow, 'notes' | 'issue'>> {
  const notes = notesOf(room).list.filter((one) => one.k === k);
  return { notes: notes.length, issue: notes.some(({ note }) => note.issue && !note.resolved_at) ? 1 : 0 };
}
