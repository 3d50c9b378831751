// What marking knows besides the screen's own state, and the questions that others ask about it.
import { isOwn, mayChange } from '../../marks/group/known-marks.ts';
import { freshGroup } from '../../marks/group/state.ts';
import { hasHandles } from '../../marks/handles.ts';
import type { TeamMark } from '../../marks/record.ts';
import { isDrawn } from '../../marks/visibility.ts';
import { cfg, S, type ViewerPage } from '../state.ts';

/** How this screen stands to the group. */
export const GM = {
  ...freshGroup(),
  /** The group's round when the open document was fetched; '' until it is known. */
  docRound: '',
};

/** The mark was made by this user. Without group marks every mark counts as theirs. */
const gmMine = (mark: TeamMark): boolean => !GM.on || isOwn(mark, GM);

/** This user may change the mark: it is theirs, or they lead the group. */
export const canEditMark = (mark: TeamMark): boolean => !GM.on || mayChange(mark, GM);

/** The open document is older than what somebody else has saved since: it must not be saved over that. */
export const outdated = (): boolean =>
  GM.docRound !== '' && GM.set.round !== '' && GM.docRound !== GM.set.round;

/** Saving the marks into the submittal is offered. */
export const gmCanSave = (): boolean => cfg.can.save && (!GM.on || (GM.lead && !outdated()));

/** Whether a mark is drawn. Hidden marks keep their number and go along with everything that is sent. */
export const markShown = (mark: TeamMark): boolean => isDrawn(gmMine(mark), S.markup);

/** The marks that are drawn on a page, those on top last. */
export const shownOn = (page: ViewerPage): TeamMark[] =>
  S.marks.filter((mark) => mark.page === page.n && markShown(mark));

/** Whether a mark shows the handles by which this user can resize it. */
export const resizable = (mark: TeamMark): boolean =>
  S.markup && !S.busy && mark.id === S.sel && hasHandles(mark) && canEditMark(mark);
