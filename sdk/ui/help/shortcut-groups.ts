/**
 * Lists the keyboard shortcuts as data: groups of labelled actions, each with the keys that
 * trigger it. The lists are written in a short form, which group() expands into uniform objects
 * for display. Nothing here listens to the keyboard, so a changed entry changes the help and not
 * the shortcut.
 */
export enum KeyGlyph {
  Left = '←',
  Right = '→',
  Up = '↑',
  Down = '↓',
  Command = '⌘',
}

interface ShortcutKey {
  shortcut: string;
  /** For those who hear it. */
  pronunciation?: string;
}

export interface ShortcutGroup {
  /**
   * Identifies the group when the list is rendered, so no two groups may share one. The same holds
   * for the labels of the shortcuts within a group.
   */
  label: string;
  shortcuts: { label: string; keys: ShortcutKey[] }[];
}

/**
 * A key is either its bare text or a pair with the words to be spoken in its place.
 */
type Keys = (string | [shortcut: string, pronunciation: string])[];

/**
 * Object.entries keeps the order in which the labels are written, except that labels looking like
 * whole numbers would move to the front.
 */
const group = (label: string, shortcuts: Record<string, Keys>): ShortcutGroup => ({
  label,
  shortcuts: Object.entries(shortcuts).map(([label, keys]) => ({
    label,
    keys: keys.map((key) => {
      // Wrapping and flattening brings both forms to one: 'E' becomes ['E'] and leaves the
      // pronunciation undefined, while [',', 'Comma.'] comes out as it went in.
      const [shortcut, pronunciation] = [key].flat();
      return { shortcut, pronunciation };
    }),
  })),
});

/** What the keyboard can do, in the order of the help. */
export const shortcutGroups: ShortcutGroup[] = [
  group('Navigation', {
    'Previous chapter': [
      [',', 'Comma.'],
      ['Pg-Up', 'page-up'],
    ],
    'Next chapter': [
      ['.', 'Period.'],
      ['Pg-Down', 'Page-down.'],
    ],
    'Open Search': [['/', 'Forward slash.']],
    'Enter Fullscreen': ['Ctrl + Enter'],
    'Toggle Description': [['Ctrl/Cmd + ,', 'Control or command plus comma.']],
    'Open Help': ['Shift + /'],
  }),
  group('Tools', {
    'Use "Select" tool': ['1'],
    'Use "Hide" tool': ['2'],
    'Use "Fade" tool': ['3'],
    'Hide selected structure': [['del', 'Delete.'], 'backspace'],
    'Reset chapter': ['Shift + R'],
    Undo: [['Ctrl/Cmd + Z', 'Control or command plus z.']],
    Redo: [
      ['Ctrl/Cmd + Shift + Z', 'Control or command plus shift pluz z.'],
      ['Ctrl/Cmd + Y', 'Control or command plus y.'],
    ],
  }),
  group('Pan', {
    'Pan up': ['W'],
    'Pan down': ['S'],
    'Pan left': ['A'],
    'Pan right': ['D'],
    'Slow pan up': ['Shift + W'],
    'Slow pan down': ['Shift + S'],
    'Slow pan left': ['Shift + A'],
    'Slow pan right': ['Shift + D'],
  }),
  group('Rotate', {
    'Rotate up': [KeyGlyph.Up],
    'Rotate down': [KeyGlyph.Down],
    'Rotate left': [KeyGlyph.Left],
    'Rotate right': [KeyGlyph.Right],
    'Slow rotate up': [`Shift + ${KeyGlyph.Up}`],
    'Slow rotate down': [`Shift + ${KeyGlyph.Down}`],
    'Slow rotate left': [`Shift + ${KeyGlyph.Left}`],
    'Slow rotate right': [`Shift + ${KeyGlyph.Right}`],
  }),
  group('Zoom', {
    'Zoom in': ['E', ['=', 'Equals.']],
    'Zoom out': ['C', ['-', 'Hyphen.']],
    'Slow zoom in': ['Shift + E', ['Shift + =', 'Shift plus equals.']],
    'Slow zoom out': ['Shift + C', ['Shift + -', 'Shift plus hyphen.']],
  }),
];
