/** What a written story leaves out. */
export class StoryExportOptions {
  graph = {
    /** What no chapter shows. */
    hidden: false,
    /** What the active clipping planes cut away. */
    clipped: false,
    /** Without effect, as the last one. */
    disabled: false,
    transparent: false,
  };
}
