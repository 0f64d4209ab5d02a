/*
 * Turns stored hotspots and annotations into labels and back, adding what the plain reader and
 * writer functions need from the engine. Reading passes straight on, with the chapter reduced to
 * its id. Writing first settles the world position and the name of the chapter's camera member,
 * then leaves the records to the writer. The service also keeps the element of the label layer for
 * whoever asks.
 */
import { inject, Injectable } from '@angular/core';
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryChapter } from '../chapters/story-chapter';
import { ModuleRecord } from '../load/module-record';
import { AnnotationRecord, EngineHotspot } from './engine-hotspot';
import {
  convertActionToErrand,
  convertErrandToAction,
  filterHotspotActions,
  getHotspotAction,
} from './errand-actions';
import { hasContent } from './has-content';
import { createState, isLabel, readAnnotation, readHotspots } from './hotspot-reader';
import { hasTriangle, SerializedLabel, writeHotspots } from './hotspot-writer';
import { Errand, LabelTheme, PinType, StoryLabel } from './story-label';

/** Makes labels, and reads and writes them as stories store them. */
@Injectable({ providedIn: 'root' })
export class LabelService {
  private readonly engineService = inject(EngineService);
  private labelContainer: HTMLElement | null = null;

  readonly convertActionToErrand = convertActionToErrand;
  readonly filterHotspotActions = filterHotspotActions;
  readonly getHotspotAction = getHotspotAction;
  readonly hasContent = hasContent;

  /**
   * The plain function must be told the camera member; here it follows from the label's chapter.
   */
  convertErrandToAction(label: StoryLabel, errand: Errand) {
    return convertErrandToAction(errand, this.getChapterCamera(label));
  }

  /** Can the record become a label? */
  filterHotspot(record: ModuleRecord, _chapter: unknown, hotspot: EngineHotspot): boolean {
    return isLabel(record, hotspot);
  }

  deserializeAnnotation(
    annotation: AnnotationRecord,
    chapter: Pick<StoryChapter, 'id'>,
    theme: LabelTheme,
  ): StoryLabel {
    return readAnnotation(annotation, chapter.id, theme);
  }

  deserializeHotspots(
    record: ModuleRecord,
    chapter: Pick<StoryChapter, 'id'>,
    chapterIndex: number,
    first: EngineHotspot,
    second?: EngineHotspot,
  ): StoryLabel {
    return readHotspots(record, chapter.id, chapterIndex, first, second);
  }

  /** Callers say where it is, of which chapter, and what a click does. */
  makeDefaultStudioLabel(base: StoryLabel = new StoryLabel('')): StoryLabel {
    // Later sources win: `base` overrides the class defaults, and the studio defaults override
    // `base`. A base with the title 'Aorta' and the description 'Great' keeps its title and
    // chapter but ends with an empty description.
    return Object.assign(new StoryLabel(base.title), base, {
      pinType: PinType.PlusMinus,
      theme: LabelTheme.StudioNext,
      expandTag: true,
      showDescription: true,
      collapseDescription: false,
      pinGlow: false,
      hideWire: false,
      hideTag: false,
      occludable: true,
      flyTo: true,
      description: '',
      shown: true,
      states: [createState(), createState()],
    });
  }

  /**
   * A label whose object has gone can't say where it is, and isn't written. `chapterCamera` names the member of the
   * chapter's record that will hold its camera.
   */
  serializeLabel(
    label: StoryLabel,
    firstIndex: number,
    chapterCamera = this.getChapterCamera(label),
  ): SerializedLabel {
    // A label in free space keeps its own `pos`. With a triangle, the position is worked out anew
    // at each write and the stored one is ignored.
    let { pos } = label;
    if (hasTriangle(label)) {
      const { objectId, primitiveIndex, barycentric, renderableIndex } = label;
      try {
        pos = this.engineService.barycentricToWorld(
          objectId!,
          primitiveIndex!,
          barycentric!,
          renderableIndex ?? 0,
        );
      } catch {
        Orvex.log.warn('LabelService.serializeLabel', `Object not found: ${objectId}`);
        // This label takes up no places, so a caller that writes several must count the returned
        // hotspots before choosing the next `firstIndex`; the actions refer to hotspots by index.
        return { data: {}, hotspots: [] };
      }
    }
    return writeHotspots(label, pos, chapterCamera, firstIndex);
  }

  /** The layer that holds all labels on the model. */
  setLabelContainer(element: HTMLElement | null): void {
    this.labelContainer = element;
  }
  getLabelContainer(): HTMLElement | null {
    return this.labelContainer;
  }

  private getChapterCamera({ chapterId }: StoryLabel): string {
    // A chapter that isn't found, has no camera, or has a camera without an action leads to
    // 'flyTo', which ends up in actions such as `flyToAsync:currentChapter.flyTo`.
    return this.engineService.getChapter(chapterId)?.camera?.action ?? 'flyTo';
  }
}
