// The Arabic of the screen's texts, by their English wording.
import { WORKSHOP_AR } from '../../workshop/arabic.ts';

export const AR: Readonly<Record<string, string>> = {
  ...WORKSHOP_AR,
};
