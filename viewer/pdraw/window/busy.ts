// The window's busy text. Works may overlap, since the alert line stays usable: the window is busy until the last ends.
import type { Frame } from './state.ts';

type Busy = Pick<Frame, 'tasks' | 'busy' | 'events'>;

/** Shows another text, already translated; without one the work has ended. After a new load it does nothing. */
export type Progress = (text?: string) => void;

/** `const progress = busy(S, T('Saving…')); await …; progress();` */
export function busy(S: Busy, firstText: string): Progress {
  const task = { text: firstText };
  const progress: Progress = (text = '') => {
    if (!S.tasks.includes(task)) return;
    task.text = text;
    S.tasks = S.tasks.filter((running) => running.text);
    S.busy = S.tasks.at(-1)?.text ?? '';
    S.events.emit('busyChanged');
  };
  S.tasks.push(task);
  progress(firstText);
  return progress;
}
