// What the Word / Excel screen gets from the app at its start, and what it asks of it.
import type { InitConfig } from '../bridge/contract.ts';
import type { PageSetup } from '../codoc/records.ts';
import type { LiveSaveRecord } from '../codoc/service.ts';

/** What is known of a file in a project folder as it was last read or written. */
export interface FileStamp {
  size: number;
  /** As the server writes it. */
  modified: string;
}

export type { PageSetup };

export interface OfficeConfig extends InitConfig {
  name?: string;
  ext?: string;
  kind?: string;
  /** "folder", "mail", "new", "letter" or "live"; anything else is a file on the phone. */
  src?: string;
  /** The live document to join. */
  codocId?: number;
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
  /** The letter to open, and what the app knows of it: all of one just reserved, else its row of the register. */
  letterId?: number;
  letterInit?: Partial<ReservedLetter> & { row?: Partial<LetterRow> };
  /** The general manager's initials: his letters are signed with his title, not his name. */
  gmInitials?: string;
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

/** What makes a folder save a live document's own. */
export interface LiveFields {
  codoc_id: number;
  client: string;
  /** The revision that the file holds. */
  rev: number;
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

/** What was fixed when a letter's number was reserved. */
export interface LetterIdentity {
  letter_id: number;
  ref: string;
  file_name: string;
  /** Day.month.year. */
  date_text: string;
  signer_name: string;
  initials: string;
}

export type LetterField =
  | 'to_name'
  | 'to_lines'
  | 'fax'
  | 'tel'
  | 'attn'
  | 'your_ref'
  | 'subject'
  | 'sub_subject'
  | 'attachments'
  | 'sign_title';

/** What the register keeps of a letter beside its body. An id of 0 is none. */
export interface LetterDetails extends Record<LetterField, string> {
  lang: string;
  contact_id: number;
  project_id: number;
  template_id: number;
  sign: Flag;
}

export interface LetterRow
  extends Pick<
    LetterDetails,
    'to_name' | 'subject' | 'sub_subject' | 'attn' | 'your_ref' | 'contact_id' | 'project_id'
  > {
  letter_id: number;
  ref: string;
  file_name: string;
  /** Starts with YYYY-MM-DD. */
  date: string;
  signer_name: string;
  /** The signer's initials. */
  signer: string;
  project_no: string;
  project_name: string;
}

export interface LetterProject {
  id: number;
  project_no?: string;
  name?: string;
}

export interface Contact {
  cid: number;
  name?: string;
  name_ar?: string;
  city?: string;
  country?: string;
}

export interface ReservedLetter {
  kind: 'new';
  letter: LetterIdentity;
  fields: Partial<LetterDetails>;
  body_html: string;
  project?: LetterProject;
  contact?: Contact;
}

export interface LetterTemplate {
  id: number;
  name: string;
  is_default: boolean;
  page?: PageSetup;
}

/** What Save and Preview send, as JSON in the byte slot `payload`. */
export type LetterPayload = Omit<LetterDetails, 'template_id' | 'sign'> & {
  letter_id: number;
  ref: string;
  source: 'project' | 'tools';
} & (
    | { mode: 'letter'; body_html: string; template_id: number; sign: Flag }
    | { mode: 'document'; html: string; css: string; page: PageSetup | null; dir: string; lang_tag: string }
  );

/** The server's paths below "letters/" that the action `letters` reads by GET; `ask` is the query. */
export interface LetterQueries {
  /** Refuses a letter that has no file yet with "no_file". */
  get: {
    ask: { letter_id: number };
    answer: {
      letter?: Partial<LetterRow> & { no_file?: boolean };
      site?: { signer_name?: string; lang?: string };
      /** "letter" for one that was made from a template. */
      edit_mode?: string;
      fields?: Partial<LetterDetails>;
      body_html?: string;
    };
  };
  /** The whole document of an older letter. */
  html: { ask: { letter_id: number }; answer: Partial<WordHtml> };
  'sign-check': {
    ask: { letter_id: number; ref?: string };
    answer: { can_sign: boolean; reason?: string; reason_ar?: string; code?: string; signer_name?: string };
  };
  templates: { ask: Nothing; answer: { rows: LetterTemplate[]; default_id: number } };
  contacts: { ask: { q: string }; answer: { rows: Contact[] } };
  contact: {
    ask: { cid: number };
    answer: { contact?: { name?: string; lines?: string; fax?: string; tel?: string } };
  };
}

/** Those that it sends by POST; `ask` is the body. */
export interface LetterPosts {
  'send-email': {
    ask: {
      letter_id: number;
      to: string;
      cc: string;
      subject: string;
      message: string;
      lang: string;
      attach: 'pdf' | 'doc';
      /** New for every Send. */
      reference: string;
    };
    answer: { to?: string[] };
  };
  whatsapp: { ask: { letter_id: number; to: string }; answer: { sent?: boolean; uncertain?: boolean } };
  /** `freed`: the next letter takes the number. Else it stays in the register as void. */
  cancel: { ask: { letter_id: number }; answer: { freed?: boolean; already_void?: boolean; ref?: string } };
}

export interface LetterWarning {
  warning?: string;
  warning_ar?: string;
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
    ask: FolderPlace & {
      plabel: string;
      stamp: string;
      keep_copy: Flag;
      replace: Flag;
      keepwork: Flag;
    } & Partial<LiveFields>;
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
      /** The save as everybody in the live document sees it. */
      codoc?: LiveSaveRecord;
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
  /** The app opens a live document. "exists": the file or letter that was to be shared has one already. */
  open_live: {
    ask:
      | { pid: number; path: string; name: string; how: 'join' }
      | { pid: number; path: string; name: string; how: 'exists'; copies: number }
      | { letter_id: number; ref: string; how: 'exists' };
    answer: object;
  };

  /** Carries one of `CodocQueries` or `CodocPosts` to the server. `bg`: nobody waits for it. */
  codoc: { ask: { m: 'GET' | 'POST'; path: string; body?: object; bg?: Flag }; answer: object };
  /** A copy of the live editing engine that the app offers, with its SHA-256 digest as base64. */
  codoc_lib: { ask: Nothing; answer: { url?: string; sha256?: string } };
  /** This screen shows the live document: its news come as a push. */
  co_open: { ask: { id: number }; answer: object };
  /** The file as it is in its folder now. */
  folder_read: { ask: { pid: number; path: string; work: 1 }; answer: { url?: string } };

  /** Carries one of `LetterQueries` or `LetterPosts` to the server. */
  letters: { ask: { m: 'GET' | 'POST'; path: string; body?: object }; answer: object };
  ltr_projects: { ask: Nothing; answer: { projects: Project[] } };
  letter_save: { ask: { name: string }; answer: LetterWarning & { file_name?: string }; bytes: 'payload' };
  /** The app shows the PDF of what Save would write, or of the saved letter. */
  letter_preview: {
    ask: { title: string };
    answer: LetterWarning & { pages_warning?: string; pages_warning_ar?: string };
    bytes: 'payload';
  };
  letter_pdf: { ask: { letter_id: number; title: string }; answer: object };

  share: { ask: { name: string }; answer: object; bytes: 'file' };
  phone: { ask: { name: string }; answer: { message?: string }; bytes: 'file' };
  /** Without bytes the app opens the file as it was last saved. */
  openwith: { ask: { name: string }; answer: object; bytes: 'file' };
}

/** What the app tells the screen by itself, through `__varoPush`. */
export interface OfficePushes {
  /** The app went into the background, or came back. */
  bg: { on?: unknown };
  /** Somebody changed the live document that this screen shows. */
  codoc: { id: number };
}
