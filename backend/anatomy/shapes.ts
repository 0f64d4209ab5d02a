export * from './shapes/combine';
export { moveInto, moveTo, slopeAt, type Shape } from './shapes/shape';
export * from './shapes/solids';
export * from './shapes/tubes';
export * from './shapes/vector';
