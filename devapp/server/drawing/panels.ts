// A panel with its lines in the variant asked for, its drawings, and the one that opens.
import type { ServerReads } from '../../../viewer/pdraw/actions.ts';
import { int } from '../../../viewer/pdraw/base/values.ts';
import { vkParse } from '../../../viewer/pdraw/model/variants.ts';
import type { Service } from '../types.ts';
import { defaultDrawing, entryOf, isStale, noSuchDrawing, orvelState, wholeRecord } from './records.ts';
import { noSuchPanel, panelOf, recordOf } from './store.ts';

export const reads: Service<Pick<ServerReads, '/paneldraw/panel'>> = {
  '/paneldraw/panel'({ orvel_id, variant, drawing_id }, { room, person }) {
    const panel = panelOf(room, orvel_id);
    if (!panel) return noSuchPanel();
    const { key } = vkParse(variant);
    const named = int(drawing_id);
    const drawing = named ? panel.drawings.find(({ id }) => id === named) : defaultDrawing(panel, key);
    if (named && !drawing) return noSuchDrawing();
    const mayDecide = person.can('decide') ? 1 : 0;
    return {
      // A drawing that is named brings its own variant.
      ...recordOf(panel, drawing?.vk ?? key),
      ok: true,
      drawing: drawing ? wholeRecord(panel, drawing) : null,
      drawings: panel.drawings.map(entryOf),
      stale: isStale(panel, drawing),
      orvel: orvelState(panel, drawing),
      me: { name: person.name, eid: person.eid, can_symbols: mayDecide, can_sizing: mayDecide },
    };
  },
};
