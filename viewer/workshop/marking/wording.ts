// The texts of the marking layer that the two screens word differently, in English.

export interface MarkingWording {
  /** The tip of the button that switches marking on. */
  open: string;
  /** A button that cannot be used adds the reason to its tip. */
  tipsTellWhy: boolean;
  saving: string;
  saved: string;
  removeTool: string;
  removeStatus: string;
  removeButton: string;
  addPin: string;
  done: string;
}

/** Install's. */
export const TEAM_MARKINGS: MarkingWording = {
  open: 'Mark up this drawing — the marks go into the team markings of the submittal (everyone sees them, with your name)',
  tipsTellWhy: true,
  saving: 'Saving to the team markings…',
  saved: 'In the team markings',
  removeTool: 'Remove a mark: tap one of your marks on the drawing',
  removeStatus: 'Tap a mark to remove it (yours; the leader: any).',
  removeButton: 'Remove this mark from the team markings',
  addPin: 'Add the comment pin to the team markings',
  done: 'Stop marking (the marks stay in the team markings)',
};

/** Wire's. */
export const SUBMITTAL_MARKUP: MarkingWording = {
  open: 'Mark up this drawing — the marks go into the submittal markup',
  tipsTellWhy: false,
  saving: 'Saving to the submittal markup…',
  saved: 'In the submittal markup',
  removeTool: 'Remove a mark: tap it on the drawing',
  removeStatus: 'Tap a mark on the drawing to remove it.',
  removeButton: 'Remove this mark from the submittal markup',
  addPin: 'Add the comment pin to the submittal markup',
  done: 'Stop marking (the marks stay in the submittal markup)',
};
