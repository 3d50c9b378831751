// What every drawing is made with: the symbols, the rules' overrides and the V3D data file.
import type { ServerReads } from '../../../viewer/pdraw/actions.ts';
import { yes } from '../../../viewer/pdraw/base/values.ts';
import { sampleV3dData } from '../../sample/offer/v3d-data.ts';
import type { Service } from '../types.ts';
import { libraryOf } from './store.ts';

export const reads: Service<Pick<ServerReads, '/paneldraw/symbols' | '/paneldraw/v3d-data'>> = {
  '/paneldraw/symbols'({ with_deleted }, { room, person }) {
    const { symbols, rules } = libraryOf(room);
    return {
      symbols: symbols.filter(({ deleted }) => yes(with_deleted) || !yes(deleted)),
      rules,
      can_edit: person.can('decide') ? 1 : 0,
    };
  },
  '/paneldraw/v3d-data': ({ have }) => (have === sampleV3dData.build ? {} : { data: sampleV3dData }),
};
