/** What is known of a structure, and who says so. */
export interface NodeDescription {
  /** The name that was asked for. */
  label: string;
  latinLabel: string;
  description: string;
  source: string;
  sourceLink: string;
}
