/**
 * Names the two layouts that content blocks can be given.
 */
export enum ContentBlockLayout {
  Normal = 'normal',
  Compact = 'compact',
}
