// Enters the layout profiles in the registry.
import { profiles } from '../rules/registry.ts';
import { DB_PROFILE } from './db/layout.ts';
import { GENERIC_PROFILE } from './generic.ts';
import { SMDB_PROFILE } from './smdb/profile.ts';

export function registerProfiles(): void {
  profiles.register('DB', DB_PROFILE);
  profiles.register('SMDB2', SMDB_PROFILE);
  profiles.alias('SMDB', 'SMDB2');
  profiles.register('GENERIC', GENERIC_PROFILE);
}
