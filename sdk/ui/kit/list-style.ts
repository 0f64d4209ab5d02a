/**
 * Arrangements of a list, whose values end its CSS class, as in `list--flat`.
 */
export enum ListStyle {
  Default = 'default',
  Commafied = 'commafied',
  flat = 'flat',
  inline = 'inline',
}
