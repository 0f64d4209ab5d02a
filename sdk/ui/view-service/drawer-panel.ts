/** What the drawer holds. */
export enum DrawerPanel {
  Content,
  Label,
  Tools,
  Search,
  Help,
  NodeInfo,
  LabelInfo,
}
