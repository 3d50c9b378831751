import type { Person, Right, Role } from './types.ts';

const OFFICE: Right[] = [
  'edit-documents',
  'view-documents',
  'browse-folders',
  'upload',
  'write-letters',
  'mail-letters',
];

/** Each role with the person who has it unless an address names another. */
export const roles: Record<Role, { title: string; name: string; rights: readonly Right[] }> = {
  manager: {
    title: 'Manager',
    name: 'Samir Haddad',
    rights: [
      'lead',
      'decide',
      'choose-source',
      'approve-for-customer',
      'mark-done',
      'undo-anybody',
      'manage-3d',
      ...OFFICE,
      'whatsapp-letters',
    ],
  },
  engineer: {
    title: 'Engineer',
    name: 'Lina Farouk',
    rights: ['lead', 'decide', 'mark-done', 'manage-3d', ...OFFICE],
  },
  technician: {
    title: 'Technician',
    name: 'Omar Nasser',
    rights: ['mark-done', 'view-documents', 'browse-folders'],
  },
  customer: { title: 'Customer', name: 'Nora Weiss', rights: [] },
};

/** The person of a window: the role's usual one unless the address names somebody else. */
export function personOf(query: URLSearchParams): Person {
  const asked = query.get('role') ?? '';
  const role = Object.hasOwn(roles, asked) ? (asked as Role) : 'manager';
  const { rights } = roles[role];
  const without = query.get('without')?.split(',') ?? [];
  const name = query.get('who') || roles[role].name;
  return {
    eid: numberOf(name),
    name,
    role,
    staff: role !== 'customer',
    can: (right) => rights.includes(right) && !without.includes(right),
  };
}

/** Somebody of whom only the name is known. */
export const personNamed = (name: string): Person => personOf(new URLSearchParams({ who: name }));

/** Names are the only thing known of a person here, so the employee's number is made from the name. */
function numberOf(name: string): number {
  let sum = 7;
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) % 9973;
  return 100 + sum;
}
