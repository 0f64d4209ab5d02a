import { LabelTheme, StoryLabel } from '../../story/labels/story-label';
import { LabelElements, LabelFollower } from './label-follower';
import { TagPlaces } from './tag-places';

const makeElement = (size = {}) => ({ style: {} as CSSStyleDeclaration, ...size }) as HTMLElement;

it.each([
  ['on a wide page', 1200, 1, [-30, 40]],
  ['where it was drawn nearer to its spot', 700, 1, [-30, 40]],
  ['out of a narrow page', 700, 1, [200, 0]],
  ['of a large label', 1200, 2, [-30, 40]],
  ['to the other side of its spot', 1200, 1, [-260, 10]],
  ['over its spot', 1200, 1, [-200, 0]],
] as const)('keeps a tag under the pointer %s', (_, width, fixedScale, [x, y]) => {
  const elements: LabelElements = {
    ...{ container: makeElement(), label: makeElement(), wire: makeElement() },
    tag: makeElement({ offsetWidth: 100, offsetHeight: 40 }),
    title: makeElement({ offsetHeight: 22 }),
  };
  const situation = {
    canvas: { width, height: 800 },
    fixedScale,
    isSelected: false,
    objectShown: true,
  };
  const listener = { onMoved: vi.fn(), onDisplayChanged: vi.fn() };
  const follower = new LabelFollower(new TagPlaces(), () => situation, listener);
  follower.attach(elements);
  follower.label = {
    id: 'l1',
    offset: [150, -130],
    theme: LabelTheme.Annotation,
  } as StoryLabel;
  follower.marker = {
    canvasPos: [500, 400],
    viewPos: [0, 0, -5],
  } as unknown as typeof follower.marker;
  const readPlace = () => {
    follower.measure();
    follower.write();
    return elements.tag.style.transform.match(/-?[\d.]+/g)!.map((n) => Number(n) * fixedScale);
  };

  const [left, top] = readPlace();
  follower.dragTag(x / 2, y / 2, false);
  follower.dragTag(x, y, false);
  expect(readPlace()).toEqual([left + x, top + y]);
  follower.dragTag(x, y, true);
  expect(follower.label.offset).not.toEqual([150, -130]);
});
