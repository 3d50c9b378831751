export * from './description.ts';
export { type Part, partsOf, type Source } from './parts.ts';
export { project } from './project.ts';
