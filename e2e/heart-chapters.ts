import { MODEL } from '../backend/anatomy/catalog';
import { heartChapters } from '../backend/anatomy/stories/heart-chapters';

/** What one sees in each chapter of the heart's story. */
export const CHAPTERS = heartChapters.map(({ displayName, hotspots, timelineMap }) => ({
  name: displayName!,
  labels: hotspots!.length,
  /** Chapters without animation rest in one moment of the model, or play none of it. */
  moves: timelineMap!.some(({ data }) => data.timeline === MODEL && data.start !== data.end),
}));
