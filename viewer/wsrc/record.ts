/** A decision on a submittal. Anything but these two is pending, or not decided yet. */
export type Decision = 'approved' | 'declined' | (string & {});

/** One submittal of the project: a drawing set with its approvals. */
export interface Submittal {
  /** The submittal's document id. */
  archiver_id: number;
  rev?: string;
  name?: string;
  /** Date text, of which the day is shown. */
  at?: string;
  /** The maker's approval. */
  varo?: Decision;
  /** The customer's; empty while undecided. */
  client?: Decision;
  /** 1 when the maker alone has approved it. */
  varo_only?: number;
}

/** What the workshop screens read and why: the `src` block of their `panels` answer. */
export interface SourceBlock {
  /** "wire" for Wire one by one; anything else for Install one by one. */
  scr?: string;
  sub?: Submittal | null;
  /** The 3D layout run (Install) or wire list (Wire) in use. */
  run?: {
    at?: string;
    /** "before" the submittal, "after" a newer one, or "chosen" by a manager. */
    why?: string;
    /** Older than the submittal. */
    older?: boolean;
  } | null;
  /** Why this submittal: "chosen", "client_approved", "varo_approved", "newest" or "none_approved". */
  why?: string;
  /** The manager's choice. */
  pinned?: { by?: string } | null;
  /** A newer approved submittal than the one in use exists. */
  newer?: boolean;
  /** The latest approved submittal. */
  def?: Submittal | null;
  /** The pricing system answered. */
  orvel?: boolean;
  /** Marks or done wires that were made on earlier sources and are not in this one. */
  lost?: number;
}

/** A run that made the 3D layouts or the wire list. */
export interface SourceRun {
  task_id: number;
  at?: string;
  /** The `archiver_id` of the submittal it was made for. */
  sub?: number;
  panels?: unknown[];
}

/** A submittal among the choices. */
export interface SubmittalChoice extends Submittal {
  /** The default one. */
  def?: boolean;
  inuse?: boolean;
}

/** What can be chosen for everyone. */
export interface SourceChoices {
  /** The user may choose for everyone. */
  can_pin?: boolean;
  /** The manager's choice; a missing or 0 id follows the default. */
  pinned?: { aid?: number; r3?: number; rw?: number; by?: string } | null;
  use?: { aid?: number } | null;
  subs?: SubmittalChoice[];
  /** How many more submittals cannot be used. */
  others_count?: number;
  runs3d?: SourceRun[];
  runsw?: SourceRun[];
}

/** The manager's choice as one text, to tell whether it has changed. */
export const pinsOf = ({ pinned }: SourceChoices): string =>
  [pinned?.aid, pinned?.r3, pinned?.rw].map((id) => id || 0).join();

/** A choice for everyone, where 0 follows the default, or only the marks carried over to the present source. */
export type SourceAsk = { aid: number; run3d: number; runw: number } | { carry_only: 1 };

/** The strip's calls to the app. */
export interface SourceActions {
  sources: { ask: object; answer: SourceChoices };
  source: {
    ask: SourceAsk;
    answer: {
      /** Marks carried over by tag. */
      carried?: number;
      /** Marks that are still not in this source. */
      lost?: number;
    };
  };
  /** Records the customer's approval of a submittal, in the user's name for the customer. */
  sac: { ask: { aid: number }; answer: object };
}

/** The name that people know a submittal by. */
export const nameOf = ({ rev, name, archiver_id }: Submittal): string => rev || name || `#${archiver_id}`;

/** The day of a date text. */
export const dayOf = (at: string | undefined): string => String(at ?? '').slice(0, 10);
