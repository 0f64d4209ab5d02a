/** A picture by its name, what it shows, and what one can do. */
export interface HelpTopic {
  /**
   * For basics and controls this is the middle part of a file name, so renaming one means renaming
   * its SVG as well. For inApp it names an icon.
   */
  picture: string;
  /**
   * Describes the picture in words for those who can't see it, whereas the text tells what to do.
   */
  alt: string;
  text: string;
}
/** What everybody needs to know, and how those say it who have only fingers. */
interface BasicTopic extends HelpTopic {
  title: string;
  /**
   * Leaves out mouse and keys. For Zoom, the text offers scrolling or pinching, this one only
   * pinching. Whoever changes a gesture has to change both.
   */
  touchText: string;
}

/**
 * All three arguments are strings, so the compiler doesn't notice when two of them are swapped:
 * the name of the picture comes first, its description second, the instruction last.
 */
const topic = (picture: string, alt: string, text: string): HelpTopic => ({ picture, alt, text });

/**
 * Written out as objects, because topic() makes neither a title nor a touchText. The pictures list
 * below takes its first four entries from here.
 */
export const basics: BasicTopic[] = [
  {
    title: 'Rotate',
    picture: 'rotate',
    alt: 'A heart with an arrow wrapped around it, which symbolises objects being rotated withing the 3D viewport.',
    text: 'Click and drag or use one finger to change the viewing angle.',
    touchText: 'Use one finger to change the viewing angle.',
  },
  {
    title: 'Pan',
    picture: 'pan',
    alt: 'A heart with left and right arrows pointing away from it, which symbolises objects being panned within the 3D viewport',
    text: "Hold the shift key and drag or use two fingers to move the model's position.",
    touchText: "Use two fingers to move the model's position.",
  },
  {
    title: 'Zoom',
    picture: 'zoom',
    alt: 'A heart with a magnifying glass over it, which symbolises zooming into and out from an object within the 3D viewport.',
    text: 'Scroll up and down or pinch with two fingers to zoom in or out.',
    touchText: 'Pinch with two fingers to zoom in or out.',
  },
  {
    title: 'Explore the Anatomy',
    picture: 'learn',
    alt: 'A heart with a smaller region colored in blue and a popup window specifying that the Right Ventricle is selected.',
    text: 'Click or tap an anatomic structure or label to learn more.',
    touchText: 'Tap an anatomic structure or label to learn more.',
  },
];

/**
 * Grouped by device, each with a title and its topics in order. A topic added here joins the
 * pictures list by itself, so its SVG has to exist under the matching name.
 */
export const controls: { title: string; topics: HelpTopic[] }[] = [
  {
    title: 'Mouse',
    topics: [
      topic(
        'mouse-hold-left',
        'A mouse with the left button being held in.',
        'Hold left button to rotate',
      ),
      topic(
        'mouse-hold-right',
        'A mouse with the right button being held in.',
        'Hold right button to pan',
      ),
      topic(
        'mouse-single-click-left',
        'A mouse with the left button being clicked.',
        'Single-click left button to select a structure',
      ),
      topic(
        'mouse-double-click-left',
        'A mouse with the left button being double clicked.',
        'Double-click left button to auto-focus on a structure',
      ),
      topic(
        'mouse-long-press-left',
        'A mouse with the left button being held in for a long duration.',
        'Long-click to fly to a structure',
      ),
    ],
  },
  {
    title: 'Keyboard',
    topics: [
      topic('keyboard-rotate', 'The arrow keys.', 'Rotate with arrows'),
      topic('keyboard-pan', 'The W, A, S and D keys.', 'Pan up (W), left (A), down (S), right(D)'),
      topic(
        'keyboard-zoom',
        'The plus and minus keys grouped together or the E and C keys grouped together.',
        'Zoom out (-, C) and zoom in (+, E)',
      ),
      topic(
        'keyboard-slow-motion',
        'The shift key.',
        'Hold with any previous key to slow down motion',
      ),
    ],
  },
  {
    title: 'Trackpad',
    topics: [
      topic(
        'trackpad-single-tap',
        'A finger clicking the trackpad once.',
        'Single-tap to auto-focus a structure',
      ),
      topic(
        'trackpad-double-tap',
        'A finger clicking the trackpad twice.',
        'Double-tap to select a structure',
      ),
      topic(
        'trackpad-long-press',
        'A finger pressing for a long duration on the trackpad.',
        'Long-press to fly to a structure',
      ),
      topic(
        'trackpad-scroll',
        'Two fingers pressing the trackpad while moving vertically.',
        'Scroll up and down to zoom',
      ),
    ],
  },
];

/**
 * The paths of the pictures in basics and controls, four and thirteen of them, derived so that the
 * list can't fall behind the topics. 'rotate' becomes assets/images/widget/help-rotate.svg.
 * flatMap drops the grouping by device, and inApp stays out, as it has no such files.
 */
export const pictures = [...basics, ...controls.flatMap(({ topics }) => topics)].map(
  ({ picture }) => `assets/images/widget/help-${picture}.svg`,
);

/** The pictures of these are icons. */
export const inApp: HelpTopic[] = [
  topic(
    'plus',
    'The plus symbol, which represents zooming in in the camera control menu.',
    'Zoom in',
  ),
  topic(
    'minus',
    'The minus symbol, which represents zooming out in the camera control menu.',
    'Zoom out',
  ),
  topic(
    'location',
    'The map pin symbol, which resets the camera in the camera control menu.',
    'Recenter 3D Model',
  ),
  topic(
    'arrows',
    'Arrows pointing in four directions, which represents panning in the camera control menu.',
    'Pan',
  ),
];
