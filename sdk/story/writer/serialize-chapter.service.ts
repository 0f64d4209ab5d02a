import { Injectable } from '@angular/core';
import { TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { StoryChapter } from '../chapters/story-chapter';
import { StoryLabel } from '../labels/story-label';
import { ChapterRecord } from '../load/module-record';

/** Writes chapters as stories store them. */
@Injectable({ providedIn: 'root' })
export class SerializeChapterService {
  serializeChapter(
    _graph: TreeGraph,
    chapter: StoryChapter,
    _idMap: Record<string, string>,
    _labels: StoryLabel[],
    chapterIdMap: Record<string, string>,
  ): ChapterRecord {
    return { id: chapterIdMap[chapter.id] };
  }
}
