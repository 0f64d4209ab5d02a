/** What the bar below the model shows. */
export enum ToolbarPanel {
  Main,
  Media,
  Tools,
  Whiteboard,
  VisibilityLayers,
  Empty,
}
