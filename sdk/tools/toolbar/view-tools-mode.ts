/** What the bar below the model shows. */
export enum ViewToolsMode {
  Main,
  Media,
  Tools,
  Whiteboard,
  VisibilityLayers,
  Empty,
}
