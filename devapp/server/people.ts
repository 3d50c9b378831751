import type { Person, Right, Role } from './types.ts';

const roles: Record<Role, { name: string; rights: readonly Right[] }> = {
  manager: {
    name: 'Samir Haddad',
    rights: [
      'lead',
      'decide',
      'choose-source',
      'approve-for-customer',
      'mark-done',
      'undo-anybody',
      'manage-3d',
    ],
  },
  engineer: { name: 'Lina Farouk', rights: ['lead', 'decide', 'mark-done', 'manage-3d'] },
  technician: { name: 'Omar Nasser', rights: ['mark-done'] },
  customer: { name: 'Nora Weiss', rights: [] },
};

/** The person of a window: the role's usual one unless the address names somebody else. */
export function personOf(query: URLSearchParams): Person {
  const asked = query.get('role') ?? '';
  const role = Object.hasOwn(roles, asked) ? (asked as Role) : 'manager';
  const { rights } = roles[role];
  const name = query.get('who') || roles[role].name;
  return {
    eid: numberOf(name),
    name,
    role,
    staff: role !== 'customer',
    can: (right) => rights.includes(right),
  };
}

/** Names are the only thing known of a person here, so the employee's number is made from the name. */
function numberOf(name: string): number {
  let sum = 7;
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) % 9973;
  return 100 + sum;
}
