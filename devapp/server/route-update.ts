// Routing a panel's wires again: a task at the 3D service that goes through its phases.
//
// In a page's address `robot=2` makes it take 2 seconds in place of 40, `robot=fails` lets it fail, and `robot=busy`
// starts with somebody else's task that is no route update.
import type { PanelRoutes, WiringActions } from '../../viewer/wiring/actions.ts';
import { siteTime } from './done-list.ts';
import { inSample } from './project.ts';
import { type Context, refuse, type Service } from './types.ts';

interface Task {
  task_id: number;
  /** The panel that is routed; empty for another kind of task. */
  loc: string;
  /** When it began and when it ends, in ms since 1970. */
  from: number;
  until: number;
  fails: boolean;
}

const ROBOT_SECONDS = 40;

function newTask({ query, now }: Context, task_id: number, loc: string): Task {
  const fails = query.get('robot') === 'fails';
  const seconds = fails ? 2 : Number(query.get('robot')) || ROBOT_SECONDS;
  return { task_id, loc, from: now(), until: now() + 1000 * seconds, fails };
}

const FIRST_TASK = 6101;

/** Oldest first. */
const tasksOf = (ctx: Context): Task[] =>
  ctx.room.part('route tasks', () =>
    ctx.query.get('robot') === 'busy' ? [newTask(ctx, FIRST_TASK, '')] : [],
  );

const finished = (ctx: Context) => tasksOf(ctx).filter(({ until, fails }) => until <= ctx.now() && !fails);

/** A panel's last route update, if it has had one. */
export function lastRefresh(ctx: Context, loc: string): PanelRoutes['refreshed'] {
  const task = finished(ctx).findLast((one) => one.loc === loc);
  return task && { ok: true, at: siteTime(task.until).slice(0, 16).replace('T', ' '), core: '4.2' };
}

export const actions: Service<Pick<WiringActions, 'rr_status' | 'rr_refresh'>> = {
  rr_status(_, ctx) {
    const done_task_id = finished(ctx).at(-1)?.task_id ?? 0;
    const task = tasksOf(ctx).at(-1);
    if (!task || task.task_id === done_task_id) return { phase: '', done_task_id };
    const { task_id, from, until } = task;
    const elapsed = ctx.now() - from;
    const status = { task_id, reroute: task.loc !== '', elapsed_s: Math.floor(elapsed / 1000), done_task_id };
    if (ctx.now() < until) return { ...status, phase: elapsed < (until - from) / 4 ? 'asking' : 'working' };
    return {
      ...status,
      phase: 'failed',
      why: inSample(ctx.room, { text: 'EPLAN could not open the project.' }).text,
    };
  },

  rr_refresh({ loc }, ctx) {
    if (!ctx.person.can('manage-3d'))
      return refuse('forbidden', 'You may not ask for new routes.', 'لا يحق لك طلب تحديث المسارات.', 403);
    const tasks = tasksOf(ctx);
    const open = tasks.find(({ until }) => ctx.now() < until);
    if (open) return { created: false, reroute: open.loc !== '', task_id: open.task_id };
    const task = newTask(ctx, FIRST_TASK + tasks.length, loc);
    tasks.push(task);
    return { created: true, task_id: task.task_id };
  },
};
