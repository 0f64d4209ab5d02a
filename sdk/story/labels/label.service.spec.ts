/*
 * Checks that labels come back unchanged after being written as pairs of hotspots, and pins down
 * the exact actions of such a pair. `createLabel` fills the studio defaults with an anchor, and
 * `store` writes the label, passes the hotspots through JSON and reads them again against a
 * made-up chapter. The engine's conversion from triangle to world is mocked, so no model has to be
 * loaded. The last three tests hand small records straight to the readers.
 */
import { TestBed } from '@angular/core/testing';
import { EngineService } from '../../engine-bridge/engine.service';
import { EngineHotspot } from './engine-hotspot';
import { LabelService } from './label.service';
import { ErrandType, LabelTheme, PinType, SequentialType, StoryLabel } from './story-label';

const camera = { eye: { x: 1, y: 0, z: 0 }, look: { x: 0, y: 0, z: 0 }, up: { x: 0, y: 1, z: 0 } };
const chapter = { id: 'c' };

describe('labels as stories store them', () => {
  let service: LabelService;

  beforeEach(() => {
    service = TestBed.inject(LabelService);
    vi.spyOn(TestBed.inject(EngineService), 'barycentricToWorld').mockReturnValue([1, 2, 3]);
  });

  // Triangle index 0 is a real anchor, so a plain truthiness test on it in the writer or reader
  // would lose the label's place.
  const createLabel = (fields: Partial<StoryLabel>) =>
    Object.assign(service.makeDefaultStudioLabel(), {
      title: 'Aorta',
      chapterId: chapter.id,
      objectId: 'aorta',
      primitiveIndex: 0,
      barycentric: [1, 0, 0],
      offset: [-30, 5],
      dir: [0, 0, 1],
      ...fields,
    });

  /** Writes the label into a story and reads it again. */
  function store(label: StoryLabel): { label: StoryLabel; hotspots: EngineHotspot[] } {
    // The index 3 is where the first hotspot will stand in the chapter, so the pair refers to
    // itself as `hotspots[3]` and `hotspots[4]`.
    const { data, hotspots } = service.serializeLabel(label, 3);
    // The camera sits under `flyTo` because the service falls back to that name when the engine
    // knows no camera action for the chapter.
    const record = { chapters: [{ flyTo: camera, customData: data }] } as never;
    expect(hotspots.every((hotspot) => service.filterHotspot(record, chapter, hotspot))).toBe(true);
    // JSON drops undefined members and prototypes, so the reader gets the plain data that a stored
    // story would give it.
    const [first, second] = JSON.parse(JSON.stringify(hotspots));
    return { label: service.deserializeHotspots(record, chapter, 0, first, second), hotspots };
  }

  it.each<[string, Partial<StoryLabel>]>([
    ['on the first triangle, folded', { collapseDescription: true, description: 'Great' }],
    ['without a name, wire or object', { title: '', hideWire: true, hideTag: true }],
    [
      'counted by numbers',
      { pinType: PinType.Sequential, sequentialType: SequentialType.Numerical },
    ],
    ['in the look of annotations', { theme: LabelTheme.Annotation, offset: [30, 0] }],
  ])('come back as they were: %s', (_, fields) => {
    const label = createLabel(fields);
    // `createLabel` never sets `flyToTarget`, so the 'flyToObject' expected below has to be
    // derived from this errand.
    label.states[1].errands = [{ type: ErrandType.flyToObject, value: 'aorta' }];
    const { label: read, hotspots } = store(label);
    const { title, description, pinType, theme, hideWire, hideTag, offset, states } = label;
    const { collapseDescription, primitiveIndex, barycentric, objectId } = label;
    expect(read).toMatchObject({
      ...{ title, description, pinType, theme, hideWire, hideTag, offset, states },
      ...{ collapseDescription, primitiveIndex, barycentric, objectId },
      flyTo: true,
      flyToTarget: 'flyToObject',
    });
    // Both hotspots stand at the mocked position, but the second starts hidden until a click on
    // the first swaps them.
    expect(hotspots.map(({ shown, pos }) => [shown, pos])).toEqual([
      [true, [1, 2, 3]],
      [false, [1, 2, 3]],
    ]);
  });

  it('replace one another when they are clicked, and fly to the view of their chapter', () => {
    const label = createLabel({ collapseDescription: true });
    // The errand of the unselected state belongs to the click that closes the label, so its flight
    // is expected on the second hotspot.
    label.states[0].errands = [{ type: ErrandType.flyToChapter, value: null }];
    const { label: read, hotspots } = store(label);
    expect(hotspots.map(({ className, actions }) => [className, actions])).toEqual([
      [
        'circle draggable plus leader-line label collapsible collapsed left',
        [
          'resetHotspots',
          'hideHotspots:currentChapter.hotspots[3]',
          'showHotspots:currentChapter.hotspots[4]',
        ],
      ],
      [
        'circle draggable minus leader-line label collapsible left',
        [
          'flyToAsync:currentChapter.flyTo',
          'hideHotspots:currentChapter.hotspots[4]',
          'showHotspots:currentChapter.hotspots[3]',
        ],
      ],
    ]);
    // The type changes on the way: a flight to the chapter is stored as a path to its camera, and
    // comes back as a flight to that camera's values.
    expect(read.states[0].errands).toEqual([{ type: ErrandType.flyToCamera, value: camera }]);
  });

  it('stand on their structure when they don’t say where', () => {
    const annotation = { title: 'Aorta', objectId: 'aorta' };
    const label = service.deserializeAnnotation(annotation, chapter, LabelTheme.Annotation);
    expect(label).toMatchObject({ objectId: 'aorta', chapterId: chapter.id });
  });

  it('are shown unless they say otherwise', () => {
    const labels = [{}, { shown: true }, { shown: false }].map((hotspot) =>
      service.deserializeHotspots({} as never, chapter, 0, hotspot),
    );
    expect(labels.map(({ shown }) => shown)).toEqual([true, true, false]);
  });

  it('leave alone what they don’t understand', () => {
    const act = (...actions: string[]) => service.filterHotspot({} as never, chapter, { actions });
    // One action that isn't understood is enough to refuse the whole hotspot, even beside a
    // flight.
    expect([act(), act('flyToAsync:x'), act('flyTo', 'openUrl:x')]).toEqual([true, true, false]);
    // Through the prototype, `constructor.name` of a plain object would give 'Object'; a lookup
    // among own members finds nothing.
    const inherited = service.convertActionToErrand({} as never, 0, 'flyTo:constructor.name');
    expect(inherited?.value).toBeUndefined();
  });
});
