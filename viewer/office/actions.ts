// What the Word / Excel screen gets from the app at its start, and what it asks of it.
import type { InitConfig } from '../bridge/contract.ts';

/** What is known of a file in a project folder as it was last read or written. */
export interface FileStamp {
  size: number;
  /** As the server writes it. */
  modified: string;
}

/** A Word page in twips: 1440 to the inch. `header` and `footer` are their distances from the paper's edge. */
export interface PageSetup {
  w: number;
  h: number;
  top: number;
  right: number;
  bottom: number;
  left: number;
  header: number;
  footer: number;
}

export interface OfficeConfig extends InitConfig {
  name?: string;
  ext?: string;
  kind?: string;
  /** "folder", "mail", "new" or "letter"; anything else is a file on the phone. */
  src?: string;
  projectId?: number;
  projectLabel?: string;
  /** The folder inside the project, and the file's path from the project's root. */
  dir?: string;
  rel?: string;
  /** The local address of the file's bytes. */
  url?: string;
  /** "edit" switches to Edit as soon as the document is shown. */
  mode?: string;
  stamp?: Partial<FileStamp>;
  /** A warning to show at the start. */
  warn?: string;
  me?: { eid: number; name: string };
  /** Of a new document: "letter", "boq" (the price sheet), else blank. */
  template?: string;
  /** May edit, and have files converted. */
  canEdit?: boolean;
  /** May have an old format converted for viewing. */
  canView?: boolean;
  /** May save into project folders, and browse them. */
  canFolder?: boolean;
  canBrowse?: boolean;
  guest?: boolean;
  /** The app offers the save in one call. */
  appSave?: boolean;
  /** The server can copy an untouched attachment into a folder by itself. */
  mailDirect?: boolean;
  /** May write letters, e-mail them, send them by WhatsApp. */
  canLetters?: boolean;
  canMail?: boolean;
  canWa?: boolean;
}

/** What the converter needs beside the HTML of a Word document. */
export interface WordLook {
  css: string;
  dir: string;
  lang: string;
  page: PageSetup;
}

export interface WordHtml extends WordLook {
  html: string;
}

type Flag = 0 | 1;
type Nothing = Record<string, never>;

/** A file's place in a project. */
export interface FolderPlace {
  pid: number;
  dir: string;
  name: string;
}

export interface Project {
  id: number;
  no: string;
  name: string;
  client: string;
}

export interface FolderEntry {
  name: string;
  is_dir: boolean;
  /** Its path inside the project; may use backslashes. */
  rel: string;
  modified: string;
}

export interface OfficeActions {
  haptic: { ask: { kind: 'click' }; answer: object };

  caps: { ask: Nothing; answer: { convert: boolean; max_mb: number } };
  /** To "html" it answers the document, else the address of the new file. */
  convert: {
    ask: { from: string; to: string; name: string; fit?: Flag } & Partial<WordLook>;
    answer: { url?: string } & Partial<WordHtml>;
    bytes: 'file' | 'html';
  };
  /** The app shows the PDF. Without bytes it is made of the file that the app holds. */
  pdf: {
    ask: { from: string; name: string; fit?: Flag } & Partial<WordLook>;
    answer: object;
    bytes: 'file' | 'html';
  };
  template: {
    ask: { kind: 'letter' | 'boq' | 'word' | 'sheet'; lang: string };
    answer: { name: string; url?: string } & Partial<WordHtml>;
  };
  /** Without `url` nothing was chosen. */
  pick_image: { ask: Nothing; answer: { url?: string; name?: string } };

  projects: { ask: Nothing; answer: { projects: Project[] } };
  folder_list: { ask: { pid: number; path: string }; answer: { entries: FolderEntry[] } };
  stamp: { ask: FolderPlace; answer: FileStamp & { gone: boolean } };
  /** Refusals: "changed" with `now`, "exists", "live" with `by`, "busy", "copy_failed", "no_upload", "unknown". */
  app_save: {
    /** `stamp` is JSON text, or empty. */
    ask: FolderPlace & { plabel: string; stamp: string; keep_copy: Flag; replace: Flag; keepwork: Flag };
    answer: {
      saved: boolean;
      name: string;
      dir: string;
      rel: string;
      stamp: FileStamp;
      replaced: boolean;
      changed_over: boolean;
      backup?: string;
      now?: FileStamp;
      by?: string;
    };
    bytes: 'file';
  };
  /** With `exists` nothing was written. `bak` names a copy of the file as it was. */
  upload: {
    ask: FolderPlace & { overwrite: Flag; keep: Flag; bak?: string };
    answer: { exists?: boolean };
    bytes: 'file';
  };
  mail_to_folder: { ask: FolderPlace & { overwrite: Flag }; answer: { exists?: boolean; name?: string } };
  open_live: { ask: { pid: number; path: string; name: string; how: 'join' }; answer: object };

  share: { ask: { name: string }; answer: object; bytes: 'file' };
  phone: { ask: { name: string }; answer: { message?: string }; bytes: 'file' };
  /** Without bytes the app opens the file as it was last saved. */
  openwith: { ask: { name: string }; answer: object; bytes: 'file' };
}
