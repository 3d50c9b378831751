// Enters the layout profiles in the registry.
import { profiles } from '../rules/registry.ts';
import { DB_PROFILE } from './db/layout.ts';
import { DIN_PROFILE } from './din/layout.ts';
import { F4_PROFILE } from './form4/profile.ts';
import { GENERIC_PROFILE } from './generic.ts';
import { MCC2_PROFILE } from './mcc/layout.ts';
import { MDB_PROFILE } from './mdb/layout.ts';
import { SMDB_PROFILE } from './smdb/profile.ts';

/**
 * Enters seven profiles in the shared registry, each under the key by which it is looked up; SMDB
 * is no profile of its own but an alias, entered right after the SMDB2 that it points to.
 */
export function registerProfiles(): void {
  profiles.register('DB', DB_PROFILE);
  profiles.register('SMDB2', SMDB_PROFILE);
  profiles.alias('SMDB', 'SMDB2');
  profiles.register('MDB2', MDB_PROFILE);
  profiles.register('MCC2', MCC2_PROFILE);
  profiles.register('DIN', DIN_PROFILE);
  profiles.register('GENERIC', GENERIC_PROFILE);
  profiles.register('F4', F4_PROFILE);
}
