// What the stand-in's Notes screen gets at its start, and the action that only it sends.
import type { InitConfig } from '../../viewer/bridge/contract.ts';
import type { WorkshopNote } from '../../viewer/install/record.ts';

export interface NotesConfig extends InitConfig {
  /** The item or wire, empty for the whole panel; its name; the page that a new note is written on. */
  k: string;
  name: string;
  pp: number;
  /** The address of a picture that is shown in place of the notes. */
  picture: string;
}

export interface NotesActions {
  note_list: { ask: { k: string }; answer: { notes: WorkshopNote[] } };
}
